import { secretsAmong } from '../../src/host/secret-headers';
import type { Definition } from './definitions';
import type { MediaAddress } from './media-source';
import type { Skip } from './skips';
import type { SubtitleOffer } from './subtitles';

/** Calls the app's handler for the player's questions. */
export type Ask = (method: string, args: unknown) => Promise<unknown>;

/** What the app tells of a library file. */
export type MediaMap = Readonly<Record<string, unknown>>;

/** An episode that can be played in place of the running one. */
export interface EpisodeChoice {
  readonly label: string;
  readonly note?: string;
  readonly isPlaying: boolean;
  play(): Playback;
}

/** The film begins, stands, goes on after that, and is left. */
export type FilmState = 'begun' | 'paused' | 'resumed' | 'left';

/**
 * What the player knows of the thing that it plays; some of it only after asking the app. What is
 * left out is not offered.
 */
export interface Playback {
  readonly title: string;
  readonly subtitle: string;
  /** Null: there is none, and the app has told the user why. */
  readonly address: Promise<MediaAddress | null>;
  /** Asks for it once more: what servers hand out ends after some hours. */
  renew(): Promise<MediaAddress | null>;
  /** Where to go on, in milliseconds. */
  readonly position: Promise<number>;
  /** The media path key of a library file. */
  readonly path: string | null;
  /** What follows by itself: the next episode of a series, or nothing. */
  next(): Promise<Playback | null>;
  /** Keeps where the user is; times are in milliseconds. */
  save(position: number, duration: number): void;
  /** For those who want to follow it more closely. */
  changed?(state: FilmState, position: number, duration: number): void;
  /** The film in all its qualities, the file itself among them. */
  definitions?(): Promise<readonly Definition[]>;
  episodes?(): Promise<readonly EpisodeChoice[]>;
  /** Where intro and credits lie in a film of this length. */
  skips?(duration: number): Promise<readonly Skip[]>;
  /** Somebody on the net is asked for them, which the user must have switched on. */
  readonly skipsNeedConsent?: true;
  readonly subtitles?: SubtitleOffer;
}

/** An address as the app gives it, with its headers as JSON text. */
export function addressOf(url: string, header = ''): MediaAddress {
  const headers = header ? JSON.parse(header) : {};
  return { url, headers, secretHeaders: secretsAmong(headers) };
}

/** A ready address; the app is asked nothing. */
export function plainPlayback({ url, header }: { url: string; header?: string }): Playback {
  const address = addressOf(url, header);
  return {
    title: fileName(url),
    subtitle: '',
    address: Promise.resolve(address),
    renew: async () => address,
    position: Promise.resolve(0),
    path: null,
    next: async () => null,
    save: () => {},
  };
}

/** The last part of a path or address, without what may be secret behind it. */
export function fileName(url: string): string {
  const isWeb = /^https?:/i.test(url);
  const path = isWeb ? url.replace(/[?#].*$/s, '') : url;
  const name = path.slice(path.lastIndexOf('/') + 1);
  try {
    return isWeb ? decodeURIComponent(name) : name;
  } catch {
    return name;
  }
}
