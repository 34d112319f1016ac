import { mapInSteps, runSteps, type Steps } from '../base/steps';
import { boundedName, commonPrefixLength, commonSuffixLength } from './common-text';
import { filterEpisodeUselessTags } from './name-cleaning';
import { firstNumber, replaceAll } from './pattern-lists';
import { SeasonRecognitionService } from './season-recognition-service';
import { isOvaOrSpecialName } from './special-name';

/** Episode 0 means that the name tells no episode. */
type SeasonEpisode = { season: number; episode: number };

const SEASON_EPISODE = [
  /[sS](\d{1,4})[eE](\d{1,4})/,
  /[sS](\d{1,4})\.(\d{1,4})/,
  /[sS](\d{1,4})[_-](\d{1,4})/,
];

const SEASON_MARKS = [/[sS](eason)?[ ]?\d{1,4}/g, /第[一-龥A-Za-z0-9]{1,4}季/g];

const EXPLICIT_EPISODE = [
  /[eE][pP](\d{1,4})/g,
  /[eE](\d{1,4})/g,
  /\[Episode(\d{1,2})\]/g,
  /第(\d{1,3})集/g,
  /第(\d{1,3})回/g,
  /第(\d{1,3})章/g,
  /第(\d{1,3})节/g,
  /第(\d{1,3})[话話]/g,
  /第(\d{1,3})篇/g,
  /(\d{1,3})集/g,
  /(\d{1,3})回/g,
  /(\d{1,3})章/g,
  /(\d{1,3})节/g,
  /(\d{1,3})[话話]/g,
  /(\d{1,3})篇/g,
  /^[dD](\d{1,3})$/g,
  /- (\d{3,4}) \[/g,
  /\[(\d{1,2})\]/g,
];

const FALLBACK_EPISODE = [
  /[^0-9](\d{1,2})[^0-9]/g,
  /^(\d{1,2})[^0-9]/g,
  /[^0-9](\d{1,2})$/g,
  /[^0-9](\d{3,4})[^0-9]/g,
];

const MOST_PASSES = 5;

/** Whether a number of three or four digits is an episode, not a resolution or a part of a title. */
function isLikelyEpisodeNumber(digits: string, name: string): boolean {
  if (name.includes(`${digits}P`) || name.includes(`${digits}p`)) return false;
  if (name.includes(`[${digits}]`)) return false;
  const numbers = name.match(/\d+/g) ?? [];
  return !numbers.some((number) => Number(number) >= 1 && Number(number) <= 99);
}

/** The number when it can be an episode, else 0. */
function readEpisode(digits: string): number {
  const value = Number(digits);
  return value <= 9999 ? value : 0;
}

/** The episode that one file name tells, 1 to 9999, or 0. */
function extractEpisodeNumber(name: string): number {
  const cleaned = filterEpisodeUselessTags(name);
  for (const pattern of SEASON_EPISODE) {
    const episode = readEpisode(pattern.exec(cleaned)?.[2] ?? '');
    if (episode > 0) return episode;
  }
  const stripped = replaceAll(cleaned, SEASON_MARKS, '');
  const explicit = firstNumber(stripped, EXPLICIT_EPISODE, readEpisode);
  if (explicit > 0) return explicit;
  if (/^\d+$/.test(stripped) && readEpisode(stripped) > 0) return readEpisode(stripped);
  return firstNumber(stripped, FALLBACK_EPISODE, (digits) => {
    const value = readEpisode(digits);
    return value < 100 || isLikelyEpisodeNumber(digits, stripped) ? value : 0;
  });
}

/** Files that each claim a season of their own were misread: the caller's season holds for all. */
function areSeasonsMisread(seasons: readonly (number | null)[]): boolean {
  return seasons.length >= 2 && !seasons.includes(null) && new Set(seasons).size === seasons.length;
}

/** Cuts the text that all names share at both ends. Null when there is none. */
function withoutSharedText(names: readonly string[]): string[] | null {
  const prefix = commonPrefixLength(names);
  const suffix = commonSuffixLength(names);
  if (prefix === 0 && suffix === 0) return null;
  return names.map((name) => {
    const rest = name.slice(prefix);
    // In a short name the two may overlap; then what is left no longer ends with the suffix.
    return rest.length >= suffix ? rest.slice(0, rest.length - suffix) : rest;
  });
}

/**
 * Season and episode of each file of one series folder, one entry per name in the same order.
 * Names that all read as the same episode share that number with the title ('Show 2 - 01'): the
 * shared text is cut and the rest read again.
 */
function* extractInSteps(all: readonly string[], defaultSeason: number): Steps<SeasonEpisode[]> {
  const names = all.map(boundedName);
  const seasons = yield* mapInSteps(names, SeasonRecognitionService.extractSeasonNumber);
  const misread = areSeasonsMisread(seasons);
  let working = names;
  let episodes = yield* mapInSteps(working, extractEpisodeNumber);
  for (let pass = 0; pass < MOST_PASSES; pass++) {
    const first = episodes[0] ?? 0;
    if (names.length < 2 || first === 0 || episodes.some((episode) => episode !== first)) break;
    const cut = withoutSharedText(working);
    if (!cut) break;
    working = cut;
    yield;
    episodes = yield* mapInSteps(working, extractEpisodeNumber);
  }
  return episodes.map((episode, i) => ({
    season: misread ? defaultSeason : (seasons[i] ?? defaultSeason),
    episode,
  }));
}

function extractSeasonEpisodeFromFileName(
  names: readonly string[],
  defaultSeason: number,
): SeasonEpisode[] {
  return runSteps(extractInSteps(names, defaultSeason));
}

export const EpisodeSeasonParser = {
  extractSeasonEpisodeFromFileName,
  extractInSteps,
  extractEpisodeNumber: (name: string) => extractEpisodeNumber(boundedName(name)),
  isOvaOrSpecialName,
};
