/*
 * Picks and orders items for the answers that are lists: searches, newest arrivals, similar titles
 * and the genres of a library. The functions work on the children of a library or on all items,
 * and return new arrays, so the order in which items were made stays as it was. Several of them
 * read item.title, which invents a title on first use, and so they check types or cut the list
 * before they do.
 */
import { genreNames } from '../backend/titles/records';
import type { ServedItem } from './served-items';

/**
 * What a search needs from the server around it: ids as that kind writes them, and the user's
 * marks. Genre ids are texts here because they are compared with pieces of the query.
 */
interface Lookups {
  genreId(genre: number): string;
  isFavorite(item: ServedItem): boolean;
}

/**
 * Values for SortBy. A name that is not among them, or none, sorts by name. The full date orders
 * films within one year too, and a higher number means an item added later.
 */
const orders: Record<string, (item: ServedItem) => string | number> = {
  ProductionYear: (item) => item.title.date,
  CommunityRating: (item) => item.title.rating,
  DateCreated: (item) => item.number,
};

/** What a query asks for, in its order. Keys without a value count as not given. */
export function findItems(
  items: readonly ServedItem[],
  query: URLSearchParams,
  { genreId, isFavorite }: Lookups,
): ServedItem[] {
  // An absent type becomes null, which equals no item's type, so a query without IncludeItemTypes
  // finds nothing.
  const wanted = (name: string) => query.get(name) || null;
  const genres = wanted('GenreIds')?.split(',');
  const years = wanted('Years')?.split(',');
  const term = wanted('SearchTerm')?.toLowerCase();
  const prefix = wanted('NameStartsWith')?.toLowerCase();
  // The type is compared first, which spares items of other types from having a title invented.
  // Within GenreIds or Years one match is enough, but all the given filters must hold together.
  const found = items.filter(
    (item) =>
      item.type === wanted('IncludeItemTypes') &&
      (!genres || item.title.genres.some((genre) => genres.includes(genreId(genre)))) &&
      (!years || years.includes(item.title.date.slice(0, 4))) &&
      (!term || item.name.toLowerCase().includes(term)) &&
      (!prefix || item.name.toLowerCase().startsWith(prefix)) &&
      (wanted('Filters') !== 'IsFavorite' || isFavorite(item)),
  );
  const order = orders[wanted('SortBy') ?? ''];
  // Both ways sort in place, which is harmless because filter made a new array.
  const sorted = order ? sortedBy(found, order) : found.sort(byName);
  return wanted('SortOrder') === 'Descending' ? sorted.reverse() : sorted;
}

/**
 * Chinese names need the collation rules of their language; comparing code units would give an
 * order no reader expects.
 */
const collator = new Intl.Collator('zh');
const byName = (one: ServedItem, other: ServedItem) => collator.compare(one.name, other.name);

function sortedBy(items: ServedItem[], order: (item: ServedItem) => string | number) {
  return items.sort((one, other) => (order(one) < order(other) ? -1 : 1));
}

/** The newest films or series of a library. */
export function latestOf(library: ServedItem | undefined, query: URLSearchParams): ServedItem[] {
  // Children stand in the order they were added, so the end of the list is the newest. With 250
  // films and a Limit of 16, films 235 to 250 are kept and 250 comes first. Without a Limit the
  // slice starts at 0 and keeps them all.
  return (library?.children ?? [])
    .filter(({ type }) => type === query.get('IncludeItemTypes'))
    .slice(-Number(query.get('Limit')))
    .reverse();
}

export function similarTo(item: ServedItem): ServedItem[] {
  if (item.type !== 'Movie' && item.type !== 'Series') return [];
  const siblings = item.given.parent?.children ?? [];
  // Only the first genre counts. A title without genres has nothing similar.
  const [genre] = item.title.genres;
  // Looking at 200 siblings at most bounds how many titles are invented for one answer.
  return siblings
    .slice(0, 200)
    .filter((other) => other !== item && other.title.genres.includes(genre!))
    .slice(0, 12);
}

export function genresOf(library: ServedItem | undefined): { id: number; name: string }[] {
  // The Set keeps each genre once, in the order of first meeting. Only the first 500 children are
  // looked at, so a genre found solely beyond them is not listed.
  const ids = new Set((library?.children ?? []).slice(0, 500).flatMap(({ title }) => title.genres));
  return [...ids].map((id) => ({ id, name: genreNames[id] ?? `${id}` }));
}
