import { useEffect, useState } from 'react';
import { CacheManagerConfig, type Headers, type LoadedPicture } from './picture-loader';

/** Cards of a list in quick motion fly past sooner than this and load nothing. */
const SETTLED = 50;
/** A list in motion scrolls in every frame, even on a slow phone. */
const AT_REST = 100;

let lastScroll = Number.NEGATIVE_INFINITY;
const noteScroll = () => {
  lastScroll = performance.now();
};

interface PictureState {
  /** For which addresses this holds: a view that gets others begins anew. */
  key: string;
  picture: LoadedPicture | null;
  failed: boolean;
  /** It was not there at once. */
  late: boolean;
  /** A picture that fades is a layer of its own: too much for a list in motion. */
  fadesIn: boolean;
}

/** Loads a picture and, when that fails, its fallback. */
export function usePicture(
  url: string | null | undefined,
  fallbackUrl: string | null | undefined,
  headers?: Headers,
) {
  const loader = CacheManagerConfig.instance;
  const key = `${url ?? ''}\n${fallbackUrl ?? ''}`;
  const [stored, setState] = useState<PictureState>(() => begin(key, url));
  const state = stored.key === key ? stored : begin(key, url);
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: headers belong to the address; a new attempt loads again
  useEffect(() => {
    if (!url || loader.known(url)) return;
    // Added again, it is still one listener.
    document.addEventListener('scroll', noteScroll, { capture: true, passive: true });
    const abort = new AbortController();
    const finish = (picture: LoadedPicture | null) => {
      if (abort.signal.aborted) return;
      const fadesIn = performance.now() - lastScroll > AT_REST;
      setState({ key, picture, failed: !picture, late: true, fadesIn });
    };
    const load = () =>
      loader
        .load(url, abort.signal, headers)
        .catch((error) => {
          if (!fallbackUrl || abort.signal.aborted) throw error;
          return loader.known(fallbackUrl) ?? loader.load(fallbackUrl, abort.signal, headers);
        })
        .then(finish, () => finish(null));
    const timer = setTimeout(load, SETTLED);
    return () => {
      clearTimeout(timer);
      abort.abort();
    };
  }, [key, attempt]);

  /** The browser has dropped a picture that was there before. A fresh one that fails is broken. */
  const lost = () => {
    if (url) loader.forget(url);
    setState({ key, picture: null, failed: state.late, late: true, fadesIn: false });
    if (!state.late) setAttempt(attempt + 1);
  };
  return { ...state, failed: state.failed || !url, lost };
}

function begin(key: string, url: string | null | undefined): PictureState {
  const picture = url ? CacheManagerConfig.instance.known(url) : null;
  return { key, picture, failed: false, late: !picture, fadesIn: false };
}
