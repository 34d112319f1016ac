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
/** Ends something that goes on; without an effect when it has ended already. */
export type CallOff = () => void;
type FetchPicture = (address: string, settle: (result: LoadedPicture | Error) => void) => CallOff;

interface Request {
  readonly url: string;
  readonly headers: Headers | undefined;
  readonly done: (picture: LoadedPicture | null) => void;
}

/**
 * Brings pictures of other servers, a few at a time and in the order in which they were asked for.
 * Their bytes stay in the browser's cache; this class remembers which ones are there, so that a card
 * that comes back into view shows its picture at once.
 *
 * A list in motion asks for dozens of pictures in a second and calls most of them off: promises and
 * abort signals would be a good part of its work.
 */
export class PictureLoader {
  readonly #addresses = new Map<string, string>();
  readonly #waiting = new Set<Request>();
  readonly #running = new Map<Request, CallOff>();

  constructor(private readonly fetchPicture: FetchPicture = fetchImage) {}

  /** The picture, when it has been loaded before. */
  known(url: string): LoadedPicture | null {
    const src = this.#addresses.get(url);
    return src ? { src } : null;
  }

  /**
   * Null is no picture: what a browser cannot decode is none, whatever it is called. Who calls it off
   * hears nothing more.
   */
  load(url: string, done: Request['done'], headers?: Headers): CallOff {
    const request = { url, headers, done };
    this.#waiting.add(request);
    this.#next();
    return () => {
      this.#waiting.delete(request);
      this.#leave(request);
    };
  }

  /** A picture that was known and is gone from the browser's cache. */
  forget(url: string): void {
    this.#addresses.delete(url);
  }

  #next(): void {
    for (const request of this.#waiting) {
      if (this.#running.size >= AT_ONCE) return;
      this.#waiting.delete(request);
      // Another view may have asked for it, too.
      const known = this.known(request.url);
      if (known) request.done(known);
      else this.#begin(request);
    }
  }

  #begin(request: Request): void {
    const { url, headers } = request;
    const isDouban = isDoubanAddress(url);
    const settle = (result: LoadedPicture | Error) => {
      if (!this.#running.has(request)) return;
      const picture = result instanceof Error ? null : result;
      if (picture) this.#remember(url, address);
      else if (isDouban) console.warn(`豆瓣图片加载失败: ${errorText(result)}`);
      request.done(picture);
      this.#leave(request);
    };
    const address = host().http.address(url, isDouban ? doubanHeaders() : headers);
    const limit = isDouban ? DOUBAN_TIME_LIMIT : TIME_LIMIT;
    const timer = setTimeout(() => settle(new Error('No answer in time')), limit);
    const callOff = this.fetchPicture(address, settle);
    this.#running.set(request, () => {
      clearTimeout(timer);
      callOff();
    });
  }

  #leave(request: Request): void {
    this.#running.get(request)?.();
    if (this.#running.delete(request)) this.#next();
  }

  #remember(url: string, address: string): void {
    this.#addresses.set(url, address);
    if (this.#addresses.size <= REMEMBERED) return;
    const [oldest] = this.#addresses.keys();
    this.#addresses.delete(oldest!);
  }
}

function fetchImage(address: string, settle: (result: LoadedPicture | Error) => void): CallOff {
  const image = new Image();
  let isOver = false;
  image.onload = () => {
    isOver = true;
    settle(image);
  };
  image.onerror = () => settle(new Error('Invalid image data'));
  image.src = address;
  return () => {
    // Whoever asked for it still shows a picture that has come. (An empty address would be an error.)
    if (!isOver) image.removeAttribute('src');
  };
}

/** The loader that all pages share. */
export const CacheManagerConfig = { instance: new PictureLoader() };
