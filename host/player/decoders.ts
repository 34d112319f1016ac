import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { HostError } from '../../src/host/host';

/** Sound that browsers decode, by the names that the probe gives. */
const SOUNDS = new Set(['AAC', 'MP3', 'Opus', 'Vorbis', 'FLAC', 'PCM']);

/** Why a browser plays a film without its sound; null when it can. */
export function silenceReason({ audios }: ZelMediaDetailInfo): string | null {
  const formats = (audios ?? []).flatMap(({ format }) => format ?? []);
  if (formats.length === 0 || formats.some((format) => SOUNDS.has(format))) return null;
  return `浏览器不能播放 ${formats[0]} 声音`;
}

/** Why a browser does not play a film that can be read. */
export function refusalReason(info: ZelMediaDetailInfo | HostError): string {
  if (info instanceof HostError) return '这个文件无法播放';
  const [video] = info.videos ?? [];
  const [audio] = info.audios ?? [];
  const container = info.general?.format ?? '文件';
  if (video) return `浏览器不能播放 ${container} 里的 ${video.format} 视频`;
  return audio ? `浏览器不能播放 ${audio.format} 声音` : '这不是浏览器认识的视频';
}
