/*
 * Filters that strip from a file name what is neither title nor episode. The patterns hold no word
 * boundaries unless written, so a tag inside a longer word goes too: 'David' becomes 'Dd'. The
 * results decide what is a series in the libraries that exist, so they must stay to the letter.
 */

import { replaceAll } from './pattern-lists';

const SIZES = [
  /\[?【?(共\d+(\.\d+)?GB?)】?\]?|\(?(共\d+(\.\d+)?GB?)\)?/g,
  /共\s*\d+(\.\d+)?GB?/g,
  /\[?【?\d+(\.\d+)?GB?】?\]?|\(?(\d+(\.\d+)?GB?)\)?/g,
  /\s*\(\d+\.\d+[tT]\)/g,
];

const EPISODE_TOTALS = [/\[?【?(全\d+集|共\d+集)】?\]?|\(?(全\d+集|共\d+集)\)?/g];

const COMMON_TAGS = [
  /(3840x2160|1920X1080|1280X720|CCTV9?|CHDTV|翡翠台|MYTVSUPER|FLAC|LPCM|DTS-?HDMA?|2160P|1080[PI]|720[PI]|4K|UHD|HDR10?|BluRay|WEB-?DL|H\.?26[45]|x26[45]|HEVC|AVC|国语|粤语|双语|中字|简繁|内封|外挂|无字|台配|原盘|蓝光|AI修复|合成版|无台标|无水印|MKV|MP4|AVI|TS|完美|收藏|版本|DIY|特效|字幕|杜比|全景声|Atmos|TrueHD|DTS|AAC|STRM|ISO)/gi,
  /\d+(?:\.\d+)?\s*fps/gi,
  /\{(tmdb|imdb|tvdb|tmdbid|imdbid)[-_]?\d*\}/gi,
  /\b(CD|DVD|DISC|Part|Pt|Vol|Volume)\d*\b/gi,
  // Audio layouts and versions such as 5.1 or 2.0
  /(?<![a-zA-Z])[1-9]\.[0-9](?![a-zA-Z0-9])/g,
  // Years
  /\b(19\d{2}|20\d{2})\b/g,
  // Brackets that the patterns above have emptied
  /\[\]|【】|\(\)|［］|〔〕|\[\s*\]|【\s*】|\(\s*\)/g,
];

const USELESS_START = /^[\s[\]【】（）()\-,;:!@#$%^&*+=|{}/<>?~`_]+/;
const USELESS_END = /[\s[\]【】（）()\-,;:!@#$%^&*+=|{}/<>?~`_]+$/;

const BARE_NUMBERS = [
  /^\d+\.[a-zA-Z0-9]+$/,
  /^\d+[-~至]\d+(\.\w+)?$/,
  /^\d+[-~至]\d+\.(mp4|mkv|avi|mov|wmv|flv|webm|m4v)$/i,
];
const START_NUMBER = /^(\d+)(\. | |\.|-|_)(.*)/;
const IDEOGRAPH = /[\u4e00-\u9fff]/;
const EPISODE_WORD = /(第|集|话|episode|ep)/i;
const RESOLUTION = /^(4K|1080[PI]|720[PI]|2160P|UHD|HDR)$/i;
const CAPITALS_OR_NUMBER = /[A-Z]{2,}|[0-9]{3,}/;

function filterCapacity(name: string): string {
  return replaceAll(name, SIZES, '');
}

function filterTotalEpisodes(name: string): string {
  return replaceAll(name, EPISODE_TOTALS, '');
}

function filterCommonTags(name: string): string {
  return replaceAll(name, COMMON_TAGS, '');
}

function removeStartAndEndUselessChar(name: string): string {
  return name.replace(USELESS_START, '').replace(USELESS_END, '');
}

function removeFileExtension(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(0, dot) : name;
}

/** Removes a leading running number, unless it is the whole name or part of a title. */
export function filterStartNumber(name: string): string {
  if (!/^\d/.test(name)) return name;
  if (BARE_NUMBERS.some((pattern) => pattern.test(name))) return name;
  const match = START_NUMBER.exec(name);
  if (!match) return name;
  const number = match[1]!;
  const rest = match[3]!;
  if (number.length < 4 && (IDEOGRAPH.test(rest) || EPISODE_WORD.test(rest))) return name;
  if (RESOLUTION.test(rest.replace(/\.[a-zA-Z0-9]+$/, ''))) return name;
  // The extension counts: '01 Friends.MKV' keeps its number.
  return CAPITALS_OR_NUMBER.test(rest) ? name : rest;
}

function finish(name: string): string {
  const bare = removeFileExtension(removeStartAndEndUselessChar(filterCommonTags(name)));
  return bare.replace(/[-_.]+$/, '').trim();
}

/*
 * The names of a folder are cleaned for one question after the other, nearly always to the same
 * text. Remembering the last few thousand saves a scan much of its time.
 */
const MOST_REMEMBERED = 4000;
const remembered = new Map<string, string>();

/** For reading the episode number. */
export function filterEpisodeUselessTags(name: string): string {
  const known = remembered.get(name);
  if (known !== undefined) return known;
  const cleaned = finish(filterTotalEpisodes(filterCapacity(name)));
  if (remembered.size >= MOST_REMEMBERED) remembered.clear();
  remembered.set(name, cleaned);
  return cleaned;
}

/** For deciding whether a folder holds a series. */
export function filterUselessTags(name: string): string {
  return filterEpisodeUselessTags(filterStartNumber(name));
}

/** For a file that stands by itself; episode totals stay. */
export function filterSingleFileUselessTags(name: string): string {
  return name.includes('集') ? finish(filterCapacity(name)) : filterEpisodeUselessTags(name);
}
