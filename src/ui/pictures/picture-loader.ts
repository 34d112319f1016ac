import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';
import { doubanHeaders, isDoubanAddress } from './picture-services';

/** A browser opens six connections to one address; slow pictures must leave some of them free. */
const AT_ONCE = 3;
/** A server that never answers must not keep its place in the queue. */
const TIME_LIMIT = 30_000;
const DOUBAN_TIME_LIMIT = 10_000;
const REMEMBERED = 20_000;

export type Headers = Record<string, string>;
/** Holds the browser's copy of the picture for as long as somebody holds on to it. */
export interface LoadedPicture {
  readonly src: string;
}
type FetchPicture = (address: string, signal: AbortSignal) => Promise<LoadedPicture>;

interface Waiting {
  readonly signal: AbortSignal;
  begin(): void;
}

/**
 * Brings pictures of other servers, a few at a time and in the order in which they were asked for.
 * Their bytes stay in the browser's cache; this class remembers which ones are there, so that a card
 * that comes back into view shows its picture at once.
 */
export class PictureLoader {
  readonly #addresses = new Map<string, string>();
  #waiting: Waiting[] = [];
  #running = 0;

  constructor(private readonly fetchPicture: FetchPicture = fetchImage) {}

  /** The picture, when it has been loaded before. */
  known(url: string): LoadedPicture | null {
    const src = this.#addresses.get(url);
    return src ? { src } : null;
  }

  /** Fails when there is no picture: what a browser cannot decode is none, whatever it is called. */
  async load(url: string, signal: AbortSignal, headers?: Headers): Promise<LoadedPicture> {
    await this.#turn(signal);
    try {
      // Another view may have asked for it, too.
      const known = this.known(url);
      if (known) return known;
      const douban = isDoubanAddress(url);
      const limit = AbortSignal.timeout(douban ? DOUBAN_TIME_LIMIT : TIME_LIMIT);
      const address = host().http.address(url, douban ? doubanHeaders() : headers);
      const picture = await this.fetchPicture(address, AbortSignal.any([signal, limit]));
      this.#remember(url, address);
      return picture;
    } catch (error) {
      if (!signal.aborted && isDoubanAddress(url))
        console.warn(`豆瓣图片加载失败: ${errorText(error)}`);
      throw error;
    } finally {
      this.#running--;
      this.#next();
    }
  }

  /** A picture that was known and is gone from the browser's cache. */
  forget(url: string): void {
    this.#addresses.delete(url);
  }

  #turn(signal: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      const waiting = { signal, begin: resolve };
      const leave = () => {
        this.#waiting = this.#waiting.filter((other) => other !== waiting);
        reject(signal.reason);
      };
      if (signal.aborted) return leave();
      signal.addEventListener('abort', leave, { once: true });
      this.#waiting.push(waiting);
      this.#next();
    });
  }

  #next(): void {
    if (this.#running >= AT_ONCE) return;
    const waiting = this.#waiting.shift();
    if (!waiting) return;
    this.#running++;
    waiting.begin();
  }

  #remember(url: string, address: string): void {
    this.#addresses.set(url, address);
    if (this.#addresses.size <= REMEMBERED) return;
    const [oldest] = this.#addresses.keys();
    this.#addresses.delete(oldest!);
  }
}

function fetchImage(address: string, signal: AbortSignal): Promise<LoadedPicture> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    const cancel = () => {
      image.src = '';
      reject(signal.reason);
    };
    if (signal.aborted) return cancel();
    signal.addEventListener('abort', cancel, { once: true });
    image.onload = () => {
      signal.removeEventListener('abort', cancel);
      resolve(image);
    };
    image.onerror = () => {
      signal.removeEventListener('abort', cancel);
      reject(new Error('Invalid image data'));
    };
    image.src = address;
  });
}

/** The loader that all pages share. */
export const CacheManagerConfig = { instance: new PictureLoader() };
