import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

/** In the order in which a tap goes through them. */
export const playModes = ['sequential', 'shuffle', 'singleLoop'] as const;
export type MusicPlayMode = (typeof playModes)[number];

/** What the player does; replaced as a whole whenever anything changes. */
export interface MusicPlaybackState {
  /** The player has been used. */
  readonly initialized: boolean;
  readonly playing: boolean;
  /** A song is on its way: its address and its tags are being asked for. */
  readonly preparing: boolean;
  readonly buffering: boolean;
  /** Of the current song in `playlist`; -1 when there is none. */
  readonly currentIndex: number;
  readonly positionMs: number;
  /** 0 while not yet known. */
  readonly durationMs: number;
  /** The queue, in the order of the sequential mode. */
  readonly playlist: readonly ScraperMusicEntity[];
  readonly playlistName: string;
  readonly playUrl: string | null;
  readonly title: string | null;
  readonly artist: string | null;
  readonly album: string | null;
  /** A web address, or the name of one of the app's pictures. */
  readonly coverUrl: string | null;
  /** The probe's report: lines of a key, a colon and a value, under headings. */
  readonly rawInform: string | null;
  readonly rawLyrics: string | null;
  readonly lyricsLines: readonly string[];
  readonly error: string | null;
  readonly playMode: MusicPlayMode;
  /** Whether the current song is among the favourites. */
  readonly isFavorite: boolean;
}

export const silence: MusicPlaybackState = {
  initialized: false,
  playing: false,
  preparing: false,
  buffering: false,
  currentIndex: -1,
  positionMs: 0,
  durationMs: 0,
  playlist: [],
  playlistName: '',
  playUrl: null,
  title: null,
  artist: null,
  album: null,
  coverUrl: null,
  rawInform: null,
  rawLyrics: null,
  lyricsLines: [],
  error: null,
  playMode: 'sequential',
  isFavorite: false,
};

export function currentTrackOf({
  playlist,
  currentIndex,
}: Pick<MusicPlaybackState, 'playlist' | 'currentIndex'>): ScraperMusicEntity | null {
  return playlist[currentIndex] ?? null;
}

/** How loud the two channels are, in decibels: the meters show −20 to +3. */
export interface VuLevels {
  readonly left: number;
  readonly right: number;
}

/** How high the frequency bands stand, from 0 to 1, the lowest first. */
export interface SpectrumData {
  readonly bands: readonly number[];
}
