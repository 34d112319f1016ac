import { isJsonObject } from '../../src/base/json';
import { readText } from './app-answers';
import type { Definition } from './definitions';
import type { Ask, MediaMap } from './playback';
import type { Skip } from './skips';
import type { AddressOf } from './source-subtitles';

/** The qualities of a library file that the app knows of. */
export async function libraryDefinitions(
  media: MediaMap,
  ask: Ask,
  addressOf: AddressOf,
): Promise<Definition[]> {
  const info = readInfo(await ask('getPlayUrlInfo', media));
  // This drive tells only what the settings ask for; the rest is asked for when the film runs.
  if (media.scraperType === '115' && (!info.file || info.streams.length === 0)) {
    const { scraperType, thirdPartId } = media;
    const rest = { scraperType, thirdPartId, initDownloadUrl: !info.file };
    const late = readInfo(await ask('delayInitAllPlayUrlInfo', rest));
    info.file ??= late.file;
    if (info.streams.length === 0) info.streams = late.streams;
  }
  // A drive that plays nothing but streams names the first of them as the file.
  const isStream = info.streams.some(({ url }) => url === info.file);
  const file = info.file && !isStream ? [{ size: 100, url: info.file }] : [];
  const all = [...file, ...info.streams];
  return Promise.all(
    all.map(async ({ size, url }) => ({ size, address: await addressOf(media, url) })),
  );
}

interface StreamInfo {
  file: string | null;
  streams: { size: number; url: string }[];
}

function readInfo(answer: unknown): StreamInfo {
  const info = readText(answer);
  const streams = Array.isArray(info.videoUrl) ? info.videoUrl : [];
  return {
    file: typeof info.downloadUrl === 'string' && info.downloadUrl ? info.downloadUrl : null,
    streams: streams.map(({ url, definition }) => ({ url, size: Number(definition) || 1 })),
  };
}

/** Intro and credits as the app has found them out; -1 stands for a place that nobody knows. */
export async function librarySkips(media: MediaMap, ask: Ask, duration: number): Promise<Skip[]> {
  const found = await ask('getSmartSkipInfo', { ...media, durationMs: Math.round(duration) });
  if (!isJsonObject(found)) return [];
  const [introStart, introEnd, creditsStart, creditsEnd] = [
    found.introStartMs,
    found.introEndMs,
    found.creditsStartMs,
    found.creditsEndMs,
  ].map(Number) as [number, number, number, number];
  const skips: Skip[] = [];
  if (introEnd > 0) skips.push({ name: '片头', from: Math.max(0, introStart), to: introEnd });
  if (creditsStart > 0) {
    const isLast = creditsEnd < 0 || creditsEnd >= duration;
    skips.push({ name: '片尾', from: creditsStart, to: isLast ? null : creditsEnd });
  }
  return skips;
}
