/** A film or series with everything that the media API tells about it. */
export interface Title {
  id: number;
  type: MediaType;
  name: string;
  original: string;
  /** "zh", "en" … */
  language: string;
  country: string;
  /** Release or first broadcast, e.g. "2008-04-10". */
  date: string;
  genres: number[];
  /** Minutes; of one episode for a series. */
  runtime: number;
  rating: number;
  overview: string;
  people: Person[];
  collection?: { id: number; name: string };
  /** Episodes of each season; empty for a film. */
  seasons: Season[];
}

export type MediaType = 'movie' | 'tv';

export interface Season {
  number: number;
  date: string;
  episodes: number;
}

export interface Person {
  id: number;
  name: string;
  /** Whom they play; nobody for the crew. */
  character?: string;
  /** "Director" and the like; nothing for the cast. */
  job?: string;
}

/** Numbers from 0 to 1 that look random and are always the same for the same text. */
export function randomOf(text: string): () => number {
  let state = 2166136261;
  for (let i = 0; i < text.length; i++) state = Math.imul(state ^ text.charCodeAt(i), 16777619);
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

export function pick<T>(random: () => number, list: readonly T[]): T {
  return list[Math.floor(random() * list.length)] as T;
}

/**
 * A figure with one digit after the point that is never 0: readers that tell real numbers from whole
 * ones would refuse a whole one.
 */
export function realNumber(value: number): number {
  const tenths = Math.round(value * 10);
  return (tenths % 10 === 0 ? tenths + 1 : tenths) / 10;
}
