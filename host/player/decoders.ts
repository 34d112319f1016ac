import type { ZelMediaDetailInfo } from '../../src/database/zel-media-detail-info';

/** Sound that browsers decode, by the names that the probe gives. */
const SOUNDS = new Set(['AAC', 'MP3', 'Opus', 'Vorbis', 'FLAC', 'PCM']);

/** Why a browser plays a film without its sound; null when it can. */
export function silenceReason({ audios }: ZelMediaDetailInfo): string | null {
  const formats = (audios ?? []).flatMap(({ format }) => format ?? []);
  if (formats.length === 0 || formats.some((format) => SOUNDS.has(format))) return null;
  return `浏览器不能播放 ${formats[0]} 声音`;
}

/** Why a browser does not play a film at all. */
export function refusalReason(info: ZelMediaDetailInfo | null): string {
  const streams = [info?.videos?.[0]?.format, info?.audios?.[0]?.format].filter(Boolean);
  const container = info?.general?.format;
  if (streams.length === 0) return '无法播放：这不是浏览器认识的视频';
  return `浏览器不能播放这种视频（${[container, ...streams].filter(Boolean).join('，')}）`;
}
