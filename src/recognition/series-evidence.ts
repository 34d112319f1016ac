import { mapInSteps, type Steps } from '../base/steps';
import { boundedName } from './common-text';
import { filterSingleFileUselessTags } from './name-cleaning';
import { firstMatch, matchesAny } from './pattern-lists';
import {
  DATE_PATTERNS,
  EPISODE_PATTERNS,
  FILM_KEYWORDS,
  SERIES_FOLDER_KEYWORDS,
  SERIES_FOLDER_PATTERNS,
  SERIES_NAMING_PATTERNS,
  STRONG_SERIES_PATTERNS,
} from './series-patterns';

const NUMBER_RANGE = /(\d+)[-~至](\d+)/;
const YEAR = /\b(19\d{2}|20\d{2})\b/;

/** Whether a file that stands by itself is an episode. Both forms of its name go to the log. */
export function isTVSeriesEpisode(name: string, log: (line: string) => void): boolean {
  if (name === '') return false;
  const fileName = boundedName(name);
  log(`检查文件名: ${fileName}`);
  const cleaned = filterSingleFileUselessTags(fileName);
  log(`过滤无用标签后: ${cleaned}`);
  return matchesAny(cleaned, EPISODE_PATTERNS);
}

/** Whether anything in the whole path, not only its last folder, speaks of series. */
export function isTVSeriesFolder(folderPath: string): boolean {
  const path = folderPath.toLowerCase();
  return (
    SERIES_FOLDER_KEYWORDS.some((keyword) => path.includes(keyword)) ||
    matchesAny(path, SERIES_FOLDER_PATTERNS)
  );
}

/** Films of several years, to be asked about the names as they are. */
export function isMovieYearFiles(names: readonly string[]): boolean {
  const years = names.map((name) => YEAR.exec(name)?.[1]).filter((year) => year !== undefined);
  return years.length > 1 && new Set(years).size / years.length > 0.8;
}

export function hasMovieCharacteristics(names: readonly string[]): boolean {
  return names.some((name) => {
    const lower = name.toLowerCase();
    return FILM_KEYWORDS.some((keyword) => lower.includes(keyword));
  });
}

function* shareOf(names: readonly string[], patterns: readonly RegExp[]): Steps<number> {
  if (names.length === 0) return 0;
  const matches = yield* mapInSteps(names, (name) => matchesAny(name, patterns));
  return matches.filter(Boolean).length / names.length;
}

export function dateShare(names: readonly string[]): Steps<number> {
  return shareOf(names, DATE_PATTERNS);
}

export function* hasStrongSeriesPattern(names: readonly string[]): Steps<boolean> {
  return (yield* shareOf(names, STRONG_SERIES_PATTERNS)) >= 0.7;
}

/** Adds the numbers in the first two groups of a match, without leading zeros. */
function addNumbers(match: RegExpExecArray, numbers: Set<string>): void {
  for (const group of match.slice(1, 3)) {
    if (/^\d+$/.test(group)) numbers.add(group.replace(/^0+(?=\d)/, ''));
  }
}

/** Whether the cleaned names are numbered as episodes are, with more than one number. */
export function* isSeriesNaming(names: readonly string[]): Steps<boolean> {
  if ((yield* dateShare(names)) >= 0.6) return true;
  const numbers = new Set<string>();
  const matches = yield* mapInSteps(names, (name) => {
    const match = firstMatch(name, SERIES_NAMING_PATTERNS);
    // A second number settles the question; there is no need to gather thousands.
    if (match && numbers.size < 2) addNumbers(match, numbers);
    return match !== null;
  });
  return matches.filter(Boolean).length / names.length >= 0.8 && numbers.size !== 1;
}

function smallNumbers(texts: readonly string[]): number[] {
  return texts.map(Number).filter((value) => value >= 1 && value <= 999);
}

/** Every number from 1 to 999 in the names, in ascending order. */
export function* allNumbers(names: readonly string[]): Steps<number[]> {
  const found = yield* mapInSteps(names, (name) => smallNumbers(name.match(/\d+/g) ?? []));
  return [...new Set(found.flat())].sort((a, b) => a - b);
}

/** Whether two numbers follow one another. Of a range such as '1-3' only the ends count. */
export function* hasConsecutiveNumbers(names: readonly string[]): Steps<boolean> {
  const found = yield* mapInSteps(names, (name) =>
    smallNumbers(NUMBER_RANGE.exec(name)?.slice(1) ?? name.match(/\d+/g) ?? []),
  );
  const values = new Set(found.flat());
  return [...values].some((value) => values.has(value + 1));
}
