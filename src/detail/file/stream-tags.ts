/*
 * Makes the short tags of a file, either from its ending alone or from its stream details.
 * buildTags takes size and format of each video, then the format of each audio, drops what gave no
 * tag and what repeats, and cuts the rest to MOST.
 */
import type { ZelMediaDetailInfo } from '../../database/library/zel-media-detail-info';

const MOST = 3;

/** What the file's ending tells before anybody has looked into the file. */
export function fileTags(path: string): string[] {
  if (path.endsWith('.iso') || path.endsWith('.ISO')) return ['ISO'];
  if (path.endsWith('.strm') || path.endsWith('.STRM')) return ['STRM'];
  return [];
}

/** Picture size and formats of a file in a few words: "4K", "H.265", "Dolby TrueHD". */
export function buildTags(info: ZelMediaDetailInfo | null): string[] {
  const tags = [
    ...(info?.videos ?? []).flatMap((video) => [
      resolutionTag(video.width, video.height),
      formatTag(video, videoFormats),
    ]),
    ...(info?.audios ?? []).map((audio) => formatTag(audio, audioFormats)),
  ];
  // The set keeps the order of first appearance, so videos go before audios when the cut falls.
  // Repeats go first and take up no place.
  return [...new Set(tags.filter((tag) => tag !== null))].slice(0, MOST);
}

function resolutionTag(width: string | null, height: string | null): string | null {
  const across = wholeNumber(width);
  const down = wholeNumber(height);
  if (across === null || down === null) return null;
  // Largest first, as 7680 would also pass the lower limits.
  if (across >= 7680 || down >= 4320) return '8K';
  if (across >= 3840 || down >= 2160) return '4K';
  if (across >= 1920 || down >= 1080) return '1080P';
  return null;
}

function wholeNumber(text: string | null): number | null {
  // Number alone would turn an empty text into 0; the pattern makes it null.
  return text !== null && /^\s*[+-]?\d+\s*$/.test(text) ? Number(text) : null;
}

/** The first word that a format contains decides. */
type Formats = readonly (readonly [word: string, tag: string])[];

const videoFormats: Formats = [
  ['avc', 'H.264'],
  ['h264', 'H.264'],
  ['hevc', 'H.265'],
  ['h265', 'H.265'],
  ['av1', 'AV1'],
  ['vp9', 'VP9'],
  ['dv', 'Dolby Vision'],
  ['mpeg4', 'MPEG4'],
  ['iso', 'MPEG4'],
];

/**
 * Order matters: "e-ac-3" contains "ac-3" and "dts-hd" contains "dts", so the longer words must
 * stand before the shorter.
 */
const audioFormats: Formats = [
  ['truehd', 'Dolby TrueHD'],
  ['mlp fba', 'Dolby TrueHD'],
  ['e-ac-3', 'Dolby Digital Plus'],
  ['eac3', 'Dolby Digital Plus'],
  ['ac-3', 'Dolby Digital'],
  ['ac3', 'Dolby Digital'],
  ['dts-hd', 'DTS-HD'],
  ['dts-x', 'DTS-X'],
  ['dts', 'DTS'],
  ['aac', 'AAC'],
  ['mp3', 'MP3'],
];

function formatTag(
  stream: { format: string | null; formatString: string | null; codecId: string | null },
  formats: Formats,
): string | null {
  const format = (stream.format ?? stream.formatString ?? stream.codecId ?? '').toLowerCase();
  return formats.find(([word]) => format.includes(word))?.[1] ?? null;
}
