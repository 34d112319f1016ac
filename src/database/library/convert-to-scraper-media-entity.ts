/*
 * Turns one scanned file and the backend's metadata for it into a row for the video library. The
 * conversion first settles the path, because the row is stored under it and the fallback name is
 * cut from it. It then copies the metadata from the backend's keys to the row's fields, with lists
 * packed as JSON text and the nested collection spread over flat columns. Nothing is written to
 * the database here: the caller gets the row and passes in the clock and the log.
 */
import { ScraperMediaEntity } from './scraper-media-entity';

/** A file with what the backend found out about it. */
export interface ScrapedFile {
  path: string | null;
  thirdPartId: string | null;
  scraperType: string | null;
  /**
   * For samba, nfs and webdav files, `SAME_SOURCE` compares this as well as the source type, since
   * two servers may hold equal paths.
   */
  connectionId: string | null;
  /** Null when the backend knows no film or series for the file. */
  mediaResult: ScrapedMetadata | null;
}

/** The parts of the backend's metadata that the library keeps, under the backend's own keys. */
export interface ScrapedMetadata {
  overview?: string | null;
  original_language?: string | null;
  original_title?: string | null;
  video?: boolean | null;
  title?: string | null;
  name?: string | null;
  original_name?: string | null;
  first_air_date?: string | null;
  genre_ids?: readonly number[] | null;
  poster_path?: string | null;
  backdrop_path?: string | null;
  media_type?: string | null;
  release_date?: string | null;
  popularity?: number | null;
  vote_average?: number | null;
  /**
   * Becomes the row's `mediaId`. Together with `media_type` it makes the title, as in `mediaKey`.
   */
  id?: number | null;
  adult?: boolean | null;
  vote_count?: number | null;
  season?: number | null;
  seasonId?: number | null;
  seasonName?: string | null;
  seasons_poster?: string | null;
  episode?: number | null;
  definition?: number | null;
  cast_ids?: readonly unknown[] | null;
  crew_ids?: readonly unknown[] | null;
  source_type?: string | null;
  frameRate?: string | null;
  rating?: string | null;
  watched?: boolean | null;
  poster_user_path?: string | null;
  poster_option?: string | null;
  poster_douban?: string | null;
  posterSrc?: string | null;
  backdropSrc?: string | null;
  third_id?: string | null;
  third_parent_id?: string | null;
  online_detail_label?: string | null;
  remote_path?: string | null;
  oldId?: number | null;
  originFileName?: string | null;
  poster_local_path?: string | null;
  belongs_to_collection?: ScrapedCollection | null;
  country?: string | null;
}

interface ScrapedCollection {
  id?: number | null;
  name?: string | null;
  poster_path?: string | null;
  backdrop_path?: string | null;
  collectionPosterSrc?: string | null;
  collectionBackdropSrc?: string | null;
}

/** Makes a new library row of a scanned file. Fails when the file does not say its source type. */
export function convertToScraperMediaEntity(
  file: ScrapedFile,
  now: number,
  log: (line: string) => void,
): ScraperMediaEntity {
  // Must come first: it rejects a file without a source type, and the name below is cut from its
  // result.
  const path = withSourceType(file, log);
  // A file without a match still gets a row: each metadata field is then undefined, the media type
  // becomes "unknown" and the name comes from the path.
  const found = file.mediaResult ?? {};
  const collection = found.belongs_to_collection ?? {};
  return ScraperMediaEntity.create({
    path,
    overview: found.overview,
    originalLanguage: found.original_language,
    originalTitle: found.original_title,
    video: found.video,
    title: found.title,
    name: found.name ?? path.slice(path.lastIndexOf('/') + 1),
    originalName: found.original_name,
    firstAirDate: found.first_air_date,
    genreIds: jsonList(found.genre_ids),
    posterPath: found.poster_path,
    backdropPath: found.backdrop_path,
    mediaType: found.media_type ?? 'unknown',
    releaseDate: found.release_date,
    popularity: found.popularity,
    voteAverage: found.vote_average,
    mediaId: found.id,
    adult: found.adult,
    voteCount: found.vote_count,
    season: found.season,
    seasonId: found.seasonId,
    seasonName: found.seasonName,
    seasonsPoster: found.seasons_poster,
    episode: found.episode,
    definition: found.definition,
    castIds: jsonList(found.cast_ids),
    crewIds: jsonList(found.crew_ids),
    sourceType: found.source_type,
    frameRate: found.frameRate,
    rating: found.rating,
    watched: found.watched,
    posterUserPath: found.poster_user_path,
    posterOption: found.poster_option,
    posterDouban: found.poster_douban,
    posterSrc: found.posterSrc,
    backdropSrc: found.backdropSrc,
    thirdId: found.third_id,
    thirdParentId: found.third_parent_id,
    thirdPartId: file.thirdPartId,
    onlineDetailLabel: found.online_detail_label,
    remotePath: found.remote_path,
    oldId: found.oldId,
    originFileName: found.originFileName,
    posterLocalPath: found.poster_local_path,
    createdAt: now,
    scraperType: file.scraperType,
    connectionId: file.connectionId,
    collectionId: collection.id,
    collectionName: collection.name,
    collectionBackdrop: collection.backdrop_path,
    collectionPoster: collection.poster_path,
    collectionBackdropsrc: collection.collectionBackdropSrc,
    collectionPostersrc: collection.collectionPosterSrc,
    country: found.country,
  });
}

function withSourceType(file: ScrapedFile, log: (line: string) => void): string {
  // Checked before the path is looked at, so even a path that already has a prefix needs a source
  // type.
  if (file.scraperType === null) throw new Error('A scanned file has no source type');
  const path = file.path ?? '';
  // Keeps a prefixed path from getting a second prefix. The prefix found is not compared with
  // `scraperType`.
  if (path.includes('://')) {
    log(`Path already has protocol prefix: ${path}`);
    return path;
  }
  const key = `${file.scraperType}://${path}`;
  log(`Adding protocol prefix: ${key}`);
  return key;
}

function jsonList(list: readonly unknown[] | null | undefined): string | null {
  // An empty list is kept as "[]", apart from null for a list that was not given; [18, 80] becomes
  // "[18,80]".
  return list ? JSON.stringify(list) : null;
}
