import { firstMatch, replaceAll } from './pattern-lists';
import { isOvaOrSpecialName } from './special-name';

const CLEAN_PATTERNS = [
  /[[\]【】（）()\-,;:!@#$%^&*+=|{}/<>?~`_]+/gi,
  /\s+/g,
  /4K|1080P|720P|HD|BluRay|WEB-DL/gi,
  /国语|粤语|双语|中字|简繁|内封|外挂|无字/gi,
];

/** Tried in this order; the first that matches decides, even when its group cannot be read. */
const seasonPatterns: readonly RegExp[] = [
  /S(\d{1,2})/i,
  /Season\s*(\d{1,2})/i,
  /Season\.(\d{1,2})/i,
  /第(\d{1,2})季/i,
  /第([一二三四五六七八九十]+)季/i,
  /(\d{1,2})季/i,
  /^(\d{1,2})$/i,
  /Season(\d{1,2})/i,
  /S(\d{1,2})E\d+/i,
];

const NUMERALS = '一二三四五六七八九十';

function cleanFolderName(name: string): string {
  return replaceAll(name, CLEAN_PATTERNS, ' ').trim();
}

/** 一 to 十九; numerals of three and more characters, and 二十, are not read. */
function readNumeral(text: string): number | null {
  const last = NUMERALS.indexOf(text.slice(-1)) + 1;
  if (text.length === 1) return last;
  return text.length === 2 && text.startsWith('十') ? 10 + last : null;
}

/**
 * Answers for most file names without cleaning them; undefined when it takes the long way. Cleaning
 * puts spaces for characters and never joins any, so it makes no mark that was not there. It spoils
 * a mark only where a resolution begins in its digits ('S1080P').
 */
function quickSeason(name: string): number | null | undefined {
  const mark = /S(\d{1,2})\d*([KP]?)/i.exec(name);
  if (mark) return mark[2] === '' ? Number(mark[1]) : undefined;
  // Dots stay, so a name with one is never a bare number.
  return name.includes('.') && !/Season|季/i.test(name) ? null : undefined;
}

/** The season that a file or folder name tells: 0 for specials, null when it tells none. */
function extractSeasonNumber(name: string): number | null {
  if (name === '') return null;
  if (isOvaOrSpecialName(name)) return 0;
  const quick = quickSeason(name);
  if (quick !== undefined) return quick;
  const season = firstMatch(cleanFolderName(name), seasonPatterns)?.[1];
  if (season === undefined) return null;
  return /^\d/.test(season) ? Number(season) : readNumeral(season);
}

export const SeasonRecognitionService = { extractSeasonNumber, seasonPatterns };
