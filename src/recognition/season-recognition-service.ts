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
  return CLEAN_PATTERNS.reduce((text, pattern) => text.replace(pattern, ' '), name).trim();
}

/** 一 to 十九; numerals of three and more characters, and 二十, are not read. */
function readNumeral(text: string): number | null {
  const last = NUMERALS.indexOf(text.slice(-1)) + 1;
  if (text.length === 1) return last;
  return text.length === 2 && text.startsWith('十') ? 10 + last : null;
}

/** The season that a file or folder name tells: 0 for specials, null when it tells none. */
function extractSeasonNumber(name: string): number | null {
  if (name === '') return null;
  if (isOvaOrSpecialName(name)) return 0;
  const cleaned = cleanFolderName(name);
  for (const pattern of seasonPatterns) {
    const season = pattern.exec(cleaned)?.[1];
    if (season === undefined) continue;
    return /^\d/.test(season) ? Number(season) : readNumeral(season);
  }
  return null;
}

export const SeasonRecognitionService = { extractSeasonNumber, seasonPatterns };
