import { EpisodeSeasonParser } from '../../../src/recognition/episode-season-parser';
import { SeasonRecognitionService } from '../../../src/recognition/season-recognition-service';
import type { MediaType } from './title';

/** What the path of a film, an episode or a series folder tells. */
export interface FileTitle {
  type: MediaType;
  name: string;
  year: number | null;
  season: number | null;
  episode: number | null;
}

const VIDEO =
  /\.(mp4|avi|mkv|mov|wmv|flv|webm|m4v|ts|mpe?g|3gp|3g2|f4v|rm|rmvb|strm|iso|m2ts|dat|vob|asf|m2v|trp|tp)$/i;

/** Extras stand beside the seasons, in folders with such names. */
const SPECIALS = /^(specials?|ova|oad|sp|extras?|特别篇|番外篇?)$/i;

/** Where a name stops being a title: at the episode, or at words about the file. */
const EPISODE =
  /\bS\d{1,3}[ ._-]?E\d|(?<![\p{L}\d·])E(P|pisode)?[ ._-]?(?!(?:19|20)\d\d\b)\d{1,4}\b|第\s*[\d一二三四五六七八九十百]+\s*[集话話回]| - \d{1,4}\b/iu;
const SEASON = /\bS\d{1,2}\b|\bSeason[ ._-]*\d+|第\s*[\d一二三四五六七八九十]+\s*季/i;
const ABOUT_FILE =
  /\b(\d{3,4}[pi]|[48]k|uhd|hdr(10)?|blu-?ray|bd(rip|remux)?|web-?(dl|rip)?|hdtv|dvd(rip)?|remux|[xh][ .]?26[45]|hevc|avc|aac|ac3|dts|flac|atmos|truehd|proper|extended|unrated|complete)\b|国语|粤语|中字|双语|简繁|内封|蓝光|高清|完整版|全集|全\d+集|共\d+集/i;
const YEAR = /\b(?:19|20)\d{2}\b/g;

/** Reads a path; undefined when it holds no title, or says itself that nobody knows it. */
export function readFileTitle(path: string, mediaType: string | null): FileTitle | undefined {
  const title = readParts(path, mediaType);
  return title && /[\p{L}\p{N}]/u.test(title.name) ? title : undefined;
}

function readParts(path: string, mediaType: string | null): FileTitle | undefined {
  const parts = path
    .replace(/^\w+:\/\//, '')
    .split('/')
    .filter(Boolean);
  const last = parts.at(-1) ?? '';
  if (/unknown/i.test(last)) return undefined;
  const isFile = VIDEO.test(last);
  const bare = last.replace(VIDEO, '');
  const isSeries = !isFile || mediaType === 'tv' || EPISODE.test(spaced(bare));
  const own = cutTitle(bare, isSeries);
  if (!isSeries) {
    return { type: 'movie', ...own, name: own.name || bare, season: null, episode: null };
  }

  // "Show/Season 2/03.mkv": the first folder above that is more than a number names the series.
  const above = parts.slice(0, -1).reverse().slice(0, 2);
  const named = [own, ...above.map((folder) => cutTitle(folder, true))].find(
    ({ name }) => name && !/^\d{1,4}$/.test(name) && !SPECIALS.test(name),
  );
  // In a file that is called "03" the number is the episode.
  const tellSeason = [/^\d+$/.test(bare) && isFile ? '' : bare, above[0] ?? ''];
  const seasons = tellSeason.map((name) =>
    SPECIALS.test(name) ? 0 : SeasonRecognitionService.extractSeasonNumber(name),
  );
  return {
    type: 'tv',
    name: named?.name ?? bare,
    year: named?.year ?? null,
    season: seasons.find((season) => season !== null) ?? 1,
    episode: isFile ? EpisodeSeasonParser.extractEpisodeNumber(last) || null : null,
  };
}

/** The title and year at the beginning of a name. */
function cutTitle(name: string, isSeries: boolean): { name: string; year: number | null } {
  let title = spaced(name);
  // A group's name in brackets in front, unless there is nothing else.
  title = title.replace(/^\s*(\[[^\]]*\]|【[^】]*】)\s*(?=[^\s[【])/, '');
  for (const end of isSeries ? [EPISODE, SEASON, ABOUT_FILE] : [ABOUT_FILE]) {
    title = title.slice(0, end.exec(title)?.index ?? title.length);
  }
  // A year at the very beginning is a title: "2012 2009".
  const year = [...title.matchAll(YEAR)].filter(({ index }) =>
    /[^\s([]/.test(title.slice(0, index)),
  );
  const found = year.at(-1);
  if (found) title = title.slice(0, found.index);
  return {
    name: title
      .replace(/[[\]【】()（）{}]+/g, ' ')
      .replace(/\s+/g, ' ')
      .replace(/^[\s\-–,;:·]+|[\s\-–,;:·]+$/g, ''),
    year: found ? Number(found[0]) : null,
  };
}

/** Dots and underlines that stand for blanks, but "S01.E02" and "5.1" keep theirs. */
function spaced(name: string): string {
  return name
    .replace(/_/g, ' ')
    .replace(/(?<!\d)\.|\.(?!\d)/g, ' ')
    .replace(/(\d)\.(?=\d{3,4}(\D|$))/g, '$1 ');
}
