/*
 * Turns the chips chosen for a list into tests on the texts of its titles. Three chip choices hold
 * the state, and tests() reads them at each call, giving a test for a kind only when it is not
 * left at "all"; an untouched filter yields an empty array. Each test names the text it wants to
 * see and judges that text alone, so it never handles a whole title.
 */
import { ALL, ChipChoice } from '../../ui/lists/chip-choice';
import { genreDetails, readGenreIds } from '../genres';
import type { TextTest } from './text-columns';

export const typeOptions = [ALL, '电影', '剧集', '其他'];
export const genreOptions = [ALL, ...Array.from(genreDetails.keys(), String)];

/** What the user wants to see of a list. A title must fit all three, and in each any chosen chip. */
export class ListFilters {
  readonly types = new ChipChoice();
  readonly years = new ChipChoice();
  readonly genres: ChipChoice;

  constructor({ genreId, genreIds }: { genreId: number | null; genreIds: number[] | null }) {
    // A filled genreIds wins over genreId: [] with 18 gives ['18'], while 0 or null gives null and
    // leaves ChipChoice without a preset.
    const given = genreIds?.length ? genreIds : genreId && genreId >= 1 ? [genreId] : null;
    this.genres = new ChipChoice(given?.map(String));
  }

  /** A test for each kind in which something was chosen. */
  tests(): TextTest[] {
    const tests: TextTest[] = [];
    if (!this.types.isAll) tests.push(typeTest(this.types.selected));
    if (!this.genres.isAll) tests.push(genreTest(this.genres.selected));
    if (!this.years.isAll) tests.push(yearTest(this.years.selected));
    return tests;
  }
}

function typeTest(selected: readonly string[]): TextTest {
  const names: Record<string, string> = { movie: '电影', tv: '剧集' };
  // Null and unknown types fall to 其他: 'TV' becomes 剧集, null looks up '' and finds no name.
  const fits = (type: string | null) =>
    selected.includes(names[type?.toLowerCase() ?? ''] ?? '其他');
  return { of: 'mediaType', fits };
}

function genreTest(selected: readonly string[]): TextTest {
  const wanted = new Set(selected.map(Number));
  const fits = (genreIds: string | null) => {
    try {
      // Text that makes readGenreIds throw counts as no match, so one bad row does not stop the
      // filtering.
      return readGenreIds(genreIds).some((id) => wanted.has(id));
    } catch {
      return false;
    }
  };
  return { of: 'genreIds', fits };
}

function yearTest(selected: readonly string[]): TextTest {
  // A chip '1990S' is kept as '199', which fits the years 1990 to 1999.
  const decades = selected.filter((year) => year.endsWith('S')).map((year) => year.slice(0, 3));
  const isEarlierWanted = selected.includes('更早');
  const fits = (year: string | null) => {
    // A title without a year fits no chip, 更早 included.
    if (!year) return false;
    return (
      selected.includes(year) ||
      decades.includes(year.slice(0, 3)) ||
      (isEarlierWanted && /^\d+$/.test(year) && Number(year) < 1980)
    );
  };
  return { of: 'year', fits };
}
