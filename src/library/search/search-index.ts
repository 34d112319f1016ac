import { type Pause, runGivingWay } from '../../base/give-way';
import { errorText } from '../../base/mask-secrets';
import { oncePerList } from '../../base/once-per-list';
import { findInitials } from '../../base/pinyin/pinyin';
import { sortInSteps } from '../../base/sort-in-steps';
import { mapInSteps, type Steps } from '../../base/steps';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { searchedTitle } from '../../database/library/title-names';

type Rows = readonly ScraperMediaEntity[];

/** A library made ready to be searched: a search then looks closely at few titles only. */
interface SearchIndex {
  /** The best rated first, so that what a search finds needs no sorting by it. */
  readonly rows: Rows;
  /** In small letters. */
  readonly titles: readonly string[];
  /** Which first letters occur in each title, a bit for each. */
  readonly letters: Int32Array;
}

/** Made once for each state of the library. */
export const searchIndex = oncePerList<Rows, SearchIndex>(makeIndex);

async function makeIndex(library: Rows, pause: Pause): Promise<SearchIndex> {
  const named = library.filter((row) => row.mediaType !== 'unkown' && searchedTitle(row) !== null);
  const rows = await runGivingWay(sortInSteps(named, rankOf), pause);
  const titles = await runGivingWay(
    mapInSteps(rows, (row) => searchedTitle(row)!.toLowerCase()),
    pause,
  );
  await learnInitials(await runGivingWay(charactersOf(titles), pause));
  const letters = new Int32Array(rows.length);
  await runGivingWay(
    mapInSteps(titles, (title, place) => {
      letters[place] = lettersOf(title);
    }),
    pause,
  );
  return { rows, titles, letters };
}

/** Sorts by the score, the highest first, then by the path. */
function rankOf({ voteAverage, path }: ScraperMediaEntity): string {
  return `${String(Math.round(99_999 - (voteAverage ?? 0) * 1000)).padStart(6, '0')} ${path}`;
}

export function lettersOf(title: string): number {
  let letters = 0;
  for (const character of title) {
    for (const initial of initialsOf(character)) letters |= bitOf(initial);
  }
  return letters;
}

function bitOf(letter: string): number {
  const code = letter.charCodeAt(0);
  const isLetter = code >= 97 && code <= 122;
  return 1 << (isLetter ? code - 97 : 26 + (code % 6));
}

const initialsByCharacter = new Map<string, string>();

/** The first letters of all readings: 重 is both z and c. Other characters stand for themselves. */
export function initialsOf(character: string): string {
  return initialsByCharacter.get(character) || character.toLowerCase();
}

/** Without the dictionary titles are still found by their text. */
async function learnInitials(characters: readonly string[]): Promise<void> {
  if (characters.length === 0) return;
  try {
    const initials = await findInitials(characters);
    characters.forEach((character, index) => initialsByCharacter.set(character, initials[index]!));
  } catch (error) {
    console.error(errorText(error));
  }
}

/** Those that were never met before. */
function* charactersOf(titles: readonly string[]): Steps<string[]> {
  const fresh = new Set<string>();
  yield* mapInSteps(titles, (title) => {
    for (const character of title) if (!initialsByCharacter.has(character)) fresh.add(character);
  });
  return [...fresh];
}
