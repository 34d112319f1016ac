import { useEffect, useState } from 'react';
import { onceSettled } from './once-settled';
import {
  CacheManagerConfig,
  type CallOff,
  type Headers,
  type LoadedPicture,
} from './picture-loader';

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
    let callOff: CallOff = () => {};
    const leave = onceSettled(() => {
      // Added again, it is still one listener.
      document.addEventListener('scroll', noteScroll, { capture: true, passive: true });
      const finish = (picture: LoadedPicture | null) => {
        const fadesIn = performance.now() - lastScroll > AT_REST;
        setState({ key, picture, failed: !picture, late: true, fadesIn });
      };
      const goOn = (picture: LoadedPicture | null) => {
        if (picture || !fallbackUrl) finish(picture);
        else callOff = loader.load(fallbackUrl, finish, headers);
      };
      callOff = loader.load(url, goOn, headers);
    });
    return () => {
      leave();
      callOff();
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
