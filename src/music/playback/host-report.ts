import { isJsonObject } from '../../base/json';
import { resolveMusicTrackCover } from '../songs/song-cover';
import {
  currentTrackOf,
  type MusicPlaybackState,
  type SpectrumData,
  type VuLevels,
} from './music-playback-state';

/** What the host's audio player tells; every key may be missing. */
export type HostReport = Readonly<Record<string, unknown>>;

/** A report comes as a map, or as its JSON text. Anything else is null. */
export function readHostReport(event: unknown): HostReport | null {
  const report = typeof event === 'string' && event !== '' ? parse(event) : event;
  return isJsonObject(report) ? report : null;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function isStateReport({ event }: HostReport): boolean {
  return ['progress', 'state', 'prepared', 'buffering', 'paused', 'resumed'].includes(
    String(event),
  );
}

/** The song that the report speaks of; null when it does not say. */
export function reportedIndex({ currentIndex }: HostReport): number | null {
  return typeof currentIndex === 'number' ? Math.trunc(currentIndex) : null;
}

/** The song sounds: it has moved on. */
export function isHeard(report: HostReport, { positionMs }: MusicPlaybackState): boolean {
  return report.playing === true && (wholeOf(report.positionMs) ?? 0) > positionMs;
}

/** What the host only repeats tells nothing: the app may know better by now. */
export function withoutEcho(report: HostReport, told: HostReport): HostReport {
  return Object.fromEntries(
    Object.entries(report).filter(
      ([key, value]) => typeof value !== 'string' || value !== told[key],
    ),
  );
}

/** The player as the host sees it now. Where the report is silent, what was known stays. */
export function mergeReport(state: MusicPlaybackState, report: HostReport): MusicPlaybackState {
  const currentIndex = reportedIndex(report) ?? state.currentIndex;
  const track = currentTrackOf({ ...state, currentIndex }) ?? currentTrackOf(state);
  return {
    ...mergeProgress(state, report),
    currentIndex,
    title: textOf(report.title) ?? track?.title ?? state.title,
    artist: textOf(report.artist) ?? track?.artist ?? state.artist,
    album: textOf(report.album) ?? track?.album ?? state.album,
    rawInform: textOf(report.rawInform) ?? state.rawInform,
    rawLyrics: textOf(report.rawLyrics) ?? state.rawLyrics,
    coverUrl: coverOf(report) || (track ? resolveMusicTrackCover(track) : ''),
  };
}

/** What a report tells of a song that is still being prepared: all but its texts. */
export function mergeProgress(state: MusicPlaybackState, report: HostReport): MusicPlaybackState {
  return {
    ...state,
    initialized: flagOf(report.initialized) ?? true,
    playing: flagOf(report.playing) ?? state.playing,
    preparing: flagOf(report.preparing) ?? false,
    buffering: flagOf(report.buffering) ?? false,
    positionMs: wholeOf(report.positionMs) ?? state.positionMs,
    durationMs: wholeOf(report.durationMs) ?? state.durationMs,
    playUrl: textOf(report.url) ?? state.playUrl,
    error: null,
  };
}

export function levelsOf({ left, right }: HostReport): VuLevels | null {
  return typeof left === 'number' && typeof right === 'number' ? { left, right } : null;
}

export function spectrumOf({ bands }: HostReport): SpectrumData | null {
  return Array.isArray(bands) ? { bands: bands.map(Number) } : null;
}

export function textOf(value: unknown): string | null {
  return value === null || value === undefined ? null : String(value);
}

function coverOf({ coverUrl }: HostReport): string {
  const cover = textOf(coverUrl)?.trim() ?? '';
  return cover === 'null' ? '' : cover;
}

function flagOf(value: unknown): boolean | null {
  return typeof value === 'boolean' ? value : null;
}

function wholeOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? Math.trunc(value) : null;
}
