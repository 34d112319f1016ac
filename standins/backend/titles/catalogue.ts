/*
 * Joins the lists of films and series into one catalogue of titles, each with the names it may be
 * found under. Ids come from the position in the lists, films from 1001 and series from 2001, so
 * an entry put in anywhere but at the end shifts those after it. People and collections get theirs
 * from numberOf instead.
 */
import type { Entry } from './entry';
import { freeFilms } from './free-films';
import { oldFilms } from './old-films';
import { series } from './series';
import { type Person, randomOf, type Title } from './title';

const DIRECTOR = '导演 ';

/** The titles that the stand-in knows by heart, with the other names of each. */
export const catalogue: { title: Title; names: string[] }[] = [
  ...[...oldFilms, ...freeFilms].map((film, index) => ({
    title: {
      ...shared(film),
      id: 1001 + index,
      type: 'movie' as const,
      seasons: [],
      ...(film.collection && {
        collection: { id: numberOf(film.collection), name: film.collection },
      }),
    },
    names: [film.name, film.original, ...(film.also ?? [])],
  })),
  ...series.map((show, index) => ({
    title: {
      ...shared(show),
      id: 2001 + index,
      type: 'tv' as const,
      seasons: show.seasons.map(([date, episodes], i) => ({ number: i + 1, date, episodes })),
    },
    names: [show.name, show.original, ...(show.also ?? [])],
  })),
];

function shared(entry: Entry): Omit<Title, 'id' | 'type' | 'seasons'> {
  const { name, original, date, language, country, genres, runtime, rating, overview } = entry;
  const people = entry.people.map(readPerson);
  return { name, original, date, language, country, genres, runtime, rating, overview, people };
}

function readPerson(text: string): Person {
  // The prefix includes its space, so slicing it off leaves the bare name.
  if (text.startsWith(DIRECTOR)) {
    const name = text.slice(DIRECTOR.length);
    return { id: numberOf(name), name, job: 'Director' };
  }
  // The first space ends the name, and whatever follows is the role, which may itself contain
  // spaces.
  const [name = '', ...character] = text.split(' ');
  return { id: numberOf(name), name, character: character.join(' ') };
}

/** An id for a name, above those that are counted through. */
function numberOf(name: string): number {
  return 100_000 + Math.floor(randomOf(name)() * 800_000);
}
