import mediaInfoFactory, { type MediaInfo } from 'mediainfo.js';
import type { MediaSource } from './media-source';

/** Fields of a stream or of the file around them, by the names of the MediaInfo library. */
export type Track = Readonly<Record<string, string | number | undefined>>;

type Format = 'object' | 'text';
const CHUNK = 1024 * 1024;

/** Each analysis needs an instance of its own; making one takes as long as a short analysis. */
const idle: Record<Format, MediaInfo<Format>[]> = { object: [], text: [] };

async function analyse(source: MediaSource, format: Format): Promise<unknown> {
  const reader = idle[format].pop() ?? (await mediaInfoFactory({ format, chunkSize: CHUNK }));
  const result = await reader.analyzeData(source.size, source.read);
  idle[format].push(reader);
  return result;
}

/** "General" describes the file, the others its streams in order. */
export async function readTracks(source: MediaSource): Promise<Track[]> {
  const result = (await analyse(source, 'object')) as { media?: { track: Track[] } };
  return result.media?.track ?? [];
}

/** The same as lines of a key, a colon and a value under headings. */
export async function readMediaText(source: MediaSource): Promise<string> {
  return ((await analyse(source, 'text')) as string).trim();
}

export function tracksOf(tracks: readonly Track[], type: 'Video' | 'Audio' | 'Text'): Track[] {
  return tracks.filter((track) => track['@type'] === type);
}

export function generalOf(tracks: readonly Track[]): Track {
  return tracks.find((track) => track['@type'] === 'General') ?? {};
}
