/*
 * Builds the rows with which a file gets another title. titleRow and detailRow turn two kinds of
 * backend answer into a row at the file's place, sharing placeOf and sharedFields for what they
 * have in common. withTitle then lays such a title over a stored row, and the list ofFile decides
 * which side each field comes from.
 */
import type { MediaDetailInfo } from '../../backend/media-details';
import type { MediaResult } from '../../backend/title-lookup';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/** What a row says of its file; everything else belongs to the title. */
const ofFile = [
  'path',
  'season',
  'seasonId',
  'seasonName',
  'seasonsPoster',
  'episode',
  'episodeCount',
  'definition',
  'frameRate',
  'rating',
  'watched',
  'thirdId',
  'thirdPartId',
  'thirdParentId',
  'remotePath',
  'originFileName',
  'posterLocalPath',
  'createdAt',
  'scraperType',
  'tag',
  'connectionId',
  // How far the server's list was read: what other devices have found since is still to come.
  'version',
] as const;

/** The file of one row under the title of another. */
export function withTitle(file: ScraperMediaEntity, title: ScraperMediaEntity): ScraperMediaEntity {
  // Every listed field is copied, even when it is null, so nothing of the title's own season or
  // tag shows through. A file of season 2 under title 9 gets mediaId 9 and the new name but stays
  // season 2.
  const kept = Object.fromEntries(ofFile.map((field) => [field, file[field]]));
  // The order matters, as later spreads win: first the title, then the two fields that are
  // emptied, last those of the file. A field missing from ofFile is taken from the title.
  return { ...title, popularity: null, video: null, ...kept };
}

/** A title that the backend offers for a file. */
export function titleRow(file: ScraperMediaEntity, found: MediaResult): ScraperMediaEntity {
  // definition, frameRate, rating, watched and originFileName come from the answer here, but
  // withTitle puts the file's own values back.
  return ScraperMediaEntity.create({
    ...placeOf(file),
    ...sharedFields(found),
    mediaId: found.id,
    mediaType: found.media_type,
    genreIds: jsonList(found.genre_ids),
    castIds: jsonList(found.cast_ids),
    crewIds: jsonList(found.crew_ids),
    video: found.video,
    definition: found.definition,
    frameRate: found.frameRate,
    rating: found.rating,
    watched: found.watched,
    posterUserPath: found.poster_user_path,
    posterOption: found.poster_option,
    onlineDetailLabel: found.online_detail_label,
    oldId: found.oldId,
    originFileName: found.originFileName,
  });
}

/** The title of an id. */
export function detailRow(
  file: ScraperMediaEntity,
  found: MediaDetailInfo,
  mediaType: 'movie' | 'tv',
): ScraperMediaEntity {
  // The type comes from the caller. Genres, cast and crew are not filled in here, as they are in
  // titleRow.
  return ScraperMediaEntity.create({
    ...placeOf(file),
    ...sharedFields(found),
    mediaId: found.id,
    mediaType,
    totalSeasons: found.number_of_seasons,
  });
}

function placeOf(file: ScraperMediaEntity) {
  const { path, season, episode, thirdId, thirdParentId, thirdPartId } = file;
  const { remotePath, posterLocalPath, scraperType, tag, connectionId } = file;
  // createdAt is the moment at which the row is built and gives way to the file's own in
  // withTitle; sourceType is not in ofFile and therefore stays.
  return {
    ...{ path, season, episode, thirdId, thirdParentId, thirdPartId },
    ...{ remotePath, posterLocalPath, scraperType, tag, connectionId },
    sourceType: 'tmdb',
    createdAt: Date.now(),
  };
}

/** Both kinds of answer have these, under the same names. */
type Shared = Pick<
  MediaResult,
  | 'title'
  | 'name'
  | 'overview'
  | 'original_language'
  | 'original_title'
  | 'first_air_date'
  | 'release_date'
  | 'poster_path'
  | 'backdrop_path'
  | 'posterSrc'
  | 'backdropSrc'
  | 'vote_average'
  | 'adult'
  | 'vote_count'
> &
  Partial<Pick<MediaResult, 'poster_douban'>>;

/**
 * poster_douban is optional in Shared, so posterDouban can come out undefined; the other fields
 * are required of both answers.
 */
function sharedFields(found: Shared): Partial<ScraperMediaEntity> {
  return {
    title: found.title,
    name: found.name,
    overview: found.overview,
    originalLanguage: found.original_language,
    originalTitle: found.original_title,
    firstAirDate: found.first_air_date,
    releaseDate: found.release_date,
    posterPath: found.poster_path,
    backdropPath: found.backdrop_path,
    posterSrc: found.posterSrc,
    backdropSrc: found.backdropSrc,
    voteAverage: found.vote_average,
    adult: found.adult,
    voteCount: found.vote_count,
    posterDouban: found.poster_douban,
  };
}

function jsonList(list: readonly unknown[] | null): string | null {
  // Null stays null, while an empty list is truthy and becomes '[]'; [18, 35] becomes '[18,35]'.
  return list && JSON.stringify(list);
}
