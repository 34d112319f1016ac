/*
 * Sorts the library's rows into the lists that the home sections and the carousel draw from.
 * groupLibrary goes over the rows once, as a generator, so whoever drives it can pause between
 * steps. A row can land in several groups, such as the films, a genre and a series, and the groups
 * share the row objects instead of copying them.
 */
import type { BelongsCollection } from '../../backend/title-lookup';
import { mapInSteps, type Steps } from '../../base/steps';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { genreDetails, readGenreIds } from '../genres';

type Rows = readonly ScraperMediaEntity[];

/** The library as the home tab's sections need it. Every part keeps the library's order. */
export interface LibraryGroups {
  /** How many rows were matched with a title. */
  recognised: number;
  movies: Rows;
  tvShows: Rows;
  others: Rows;
  /** Films and series that the carousel can show, films first. */
  withBackdrop: Rows;
  /** By the genre's name, in the order in which the library brings them. */
  genres: ReadonlyMap<string, Rows>;
  series: readonly BelongsCollection[];
  /**
   * Keyed by the same ids as the entries of series; a key exists once its first member has been
   * added, so no list is empty.
   */
  seriesMembers: ReadonlyMap<number, ScraperMediaEntity[]>;
}

/**
 * Also serves as a marker: HomeTabState compares with this very object to tell that nothing has
 * been grouped yet, so an equal copy would not do.
 */
export const noGroups: LibraryGroups = {
  recognised: 0,
  movies: [],
  tvShows: [],
  others: [],
  withBackdrop: [],
  genres: new Map(),
  series: [],
  seriesMembers: new Map(),
};

export function* groupLibrary(library: Rows): Steps<LibraryGroups> {
  const movies: ScraperMediaEntity[] = [];
  const tvShows: ScraperMediaEntity[] = [];
  const others: ScraperMediaEntity[] = [];
  const filmsWithBackdrop: ScraperMediaEntity[] = [];
  const seriesWithBackdrop: ScraperMediaEntity[] = [];
  const genres = new Map<string, ScraperMediaEntity[]>();
  const series: BelongsCollection[] = [];
  const seriesMembers = new Map<number, ScraperMediaEntity[]>();
  let recognised = 0;

  yield* mapInSteps(library, (media) => {
    const { mediaType, mediaId, collectionId } = media;
    // Counts by type alone, while the film and series lists also want a mediaId. A film with an
    // id, a film without one, an 'unknown' row and a row with type null give recognised 2, movies
    // 1 and others 1.
    if (mediaType !== null && mediaType !== 'unknown') recognised++;
    if (mediaType === 'movie' && mediaId !== null) {
      movies.push(media);
      if (hasSlide(media)) filmsWithBackdrop.push(media);
    }
    if (mediaType === 'tv' && mediaId !== null) {
      tvShows.push(media);
      if (hasSlide(media)) seriesWithBackdrop.push(media);
    }
    if (mediaType === 'unknown') others.push(media);
    for (const id of genreIdsOf(media)) {
      const genre = genreDetails.get(id);
      if (genre) append(genres, genre.name, media);
    }
    if (collectionId !== null && collectionId >= 1) {
      // Has to come before append, which creates the key; the other way round no series would ever
      // be listed. The first row of a collection supplies its name and pictures, and later rows
      // just join the members.
      if (!seriesMembers.has(collectionId)) series.push(seriesOf(media, collectionId));
      append(seriesMembers, collectionId, media);
    }
  });
  const withBackdrop = filmsWithBackdrop.concat(seriesWithBackdrop);
  return { recognised, movies, tvShows, others, withBackdrop, genres, series, seriesMembers };
}

/** Can the carousel show it? */
export function hasSlide({ mediaType, mediaId, backdropSrc }: ScraperMediaEntity): boolean {
  // An empty backdropSrc counts as none, the same as null.
  return (mediaType === 'movie' || mediaType === 'tv') && mediaId !== null && !!backdropSrc;
}

function append<Key>(groups: Map<Key, ScraperMediaEntity[]>, key: Key, media: ScraperMediaEntity) {
  const group = groups.get(key);
  if (group) group.push(media);
  else groups.set(key, [media]);
}

/**
 * A value that cannot be decoded costs the row its genres and nothing else. Let through, the error
 * would end the grouping of the whole library.
 */
function genreIdsOf({ genreIds, path }: ScraperMediaEntity): readonly number[] {
  try {
    return readGenreIds(genreIds);
  } catch (error) {
    console.warn(`Error decoding genreIds for ${path}: ${error}`);
    return [];
  }
}

function seriesOf(media: ScraperMediaEntity, id: number): BelongsCollection {
  return {
    id,
    name: media.collectionName ?? '',
    poster_path: media.collectionPoster ?? '',
    backdrop_path: media.collectionBackdrop ?? '',
    collectionPosterSrc: media.collectionPostersrc ?? '',
    collectionBackdropSrc: media.collectionBackdropsrc ?? '',
  };
}

/** The titles of several genres, each once. */
export function mediaOfGenres({ genres }: LibraryGroups, names: readonly string[]): Rows {
  // The result follows the order of names, then the library's order within a genre. If A holds x
  // and y and B holds y and z, asking for A and B gives x, y, z. A name without a group adds
  // nothing.
  return [...new Set(names.flatMap((name) => genres.get(name) ?? []))];
}
