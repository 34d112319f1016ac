import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { initialsOf, lettersOf, searchIndex } from './search-index';

/** A title that fits what the user typed. */
export interface MediaSearchResult {
  readonly media: ScraperMediaEntity;
  /** Which characters of the title were found, ascending. */
  readonly positions: readonly number[];
}

/** Letters and digits may stand for the first letters of pinyin; anything else is plain text. */
const INITIALS = /^[a-zA-Z0-9]+$/;

/**
 * Finds titles by a part of their text or by the first letters of their pinyin. Those come first
 * that match nearer to their beginning, then within fewer characters, then the better rated.
 */
export async function searchMediaAdvanced(
  library: readonly ScraperMediaEntity[],
  keyword: string,
): Promise<MediaSearchResult[]> {
  const wanted = keyword.trim().toLowerCase();
  if (wanted === '') return [];
  const { rows, titles, letters } = await searchIndex.get(library);
  const isInitials = INITIALS.test(wanted);
  const needed = isInitials ? lettersOf(wanted) : 0;
  const match = isInitials ? matchTitleInitials : matchText;

  const byPlace = new Map<number, MediaSearchResult[]>();
  for (const [row, title] of titles.entries()) {
    if ((letters[row]! & needed) !== needed) continue;
    const positions = match(title, wanted);
    if (!positions) continue;
    const [start = 0] = positions;
    const span = positions.at(-1)! - start;
    const place = start * 10_000 + span;
    const found = byPlace.get(place) ?? [];
    found.push({ media: rows[row]!, positions });
    byPlace.set(place, found);
  }
  const places = [...byPlace.keys()].sort((one, other) => one - other);
  return places.flatMap((place) => byPlace.get(place)!);
}

function matchText(title: string, keyword: string): number[] | null {
  const start = title.indexOf(keyword);
  return start < 0 ? null : Array.from({ length: keyword.length }, (_, i) => start + i);
}

/** Characters that stand together, or else the first ones that come in this order. */
function matchTitleInitials(title: string, letters: string): number[] | null {
  const fits = (at: number, letter: string) => initialsOf(title[at]!).includes(letter);
  for (let start = 0; start + letters.length <= title.length; start++) {
    let length = 0;
    while (length < letters.length && fits(start + length, letters[length]!)) length++;
    if (length === letters.length) return Array.from(letters, (_, i) => start + i);
  }
  const positions: number[] = [];
  for (let at = 0; at < title.length && positions.length < letters.length; at++) {
    if (fits(at, letters[positions.length]!)) positions.push(at);
  }
  return positions.length === letters.length ? positions : null;
}
