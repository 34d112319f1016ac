import { pinyin } from 'pinyin-pro';
import { runGivingWay } from '../../base/give-way';
import { mapInSteps } from '../../base/steps';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/** A title that fits what the user typed. */
export interface MediaSearchResult {
  readonly media: ScraperMediaEntity;
  /** Which characters of the title were found, ascending. */
  readonly positions: readonly number[];
  readonly matchStart: number;
  /** From the first to the last of them. */
  readonly matchSpan: number;
}

/** Letters and digits may stand for the first letters of pinyin; anything else is plain text. */
const INITIALS = /^[a-zA-Z0-9]+$/;

/** Finds titles by a part of their text or by the first letters of their pinyin, the best first. */
export async function searchMediaAdvanced(
  rows: readonly ScraperMediaEntity[],
  keyword: string,
): Promise<MediaSearchResult[]> {
  const wanted = keyword.trim().toLowerCase();
  if (wanted === '') return [];
  const match = INITIALS.test(wanted) ? matchTitleInitials : matchText;
  const find = (media: ScraperMediaEntity) => resultOf(media, match(titleOf(media), wanted));
  const found = await runGivingWay(mapInSteps(rows, find));
  return found.filter((result) => result !== null).sort(compareSearchResults);
}

function titleOf({ name, title }: ScraperMediaEntity): string {
  return name || title || '';
}

function resultOf(
  media: ScraperMediaEntity,
  positions: readonly number[] | null,
): MediaSearchResult | null {
  const matchStart = positions?.[0];
  if (!positions || matchStart === undefined) return null;
  return { media, positions, matchStart, matchSpan: positions.at(-1)! - matchStart + 1 };
}

function matchText(text: string, keyword: string): number[] | null {
  const start = text.toLowerCase().indexOf(keyword);
  return start < 0 ? null : Array.from(keyword, (_, i) => start + i);
}

/** Characters that stand together, or else the first ones that come in this order. */
function matchTitleInitials(text: string, keyword: string): number[] | null {
  const initials = Array.from({ length: text.length }, (_, i) => initialsOf(text[i]!));
  const letters = keyword.split('');
  for (let start = 0; start + letters.length <= initials.length; start++) {
    if (letters.every((letter, i) => initials[start + i]!.includes(letter))) {
      return letters.map((_, i) => start + i);
    }
  }
  const positions: number[] = [];
  for (let i = 0; i < initials.length && positions.length < letters.length; i++) {
    if (initials[i]!.includes(letters[positions.length]!)) positions.push(i);
  }
  return positions.length === letters.length ? positions : null;
}

const initialsByCharacter = new Map<string, string>();

/** The first letters of all readings: 重 is both z and c. Other characters stand for themselves. */
function initialsOf(character: string): string {
  let initials = initialsByCharacter.get(character);
  if (initials === undefined) {
    const options = { multiple: true, pattern: 'first', toneType: 'none', type: 'array' } as const;
    initials = pinyin(character, options).join('').toLowerCase() || character.toLowerCase();
    initialsByCharacter.set(character, initials);
  }
  return initials;
}

function compareSearchResults(one: MediaSearchResult, other: MediaSearchResult): number {
  return (
    one.matchStart - other.matchStart ||
    one.matchSpan - other.matchSpan ||
    (other.media.voteAverage ?? 0) - (one.media.voteAverage ?? 0) ||
    (one.media.path < other.media.path ? -1 : 1)
  );
}
