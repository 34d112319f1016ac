/*
 * Builds the row that another phone's library would hold for a file that one phone reported. The
 * title is looked up by media type and id, its search record is translated into the phone's column
 * names, and the file's own fields are laid beside it. A file whose title is not found still gets
 * a row, just without the title's columns.
 */
import { readFileTitle } from './file-title';
import { searchRecord } from './records';
import type { Titles } from './titles';

/** A file of a user's library as a phone reports it. Absent texts come as empty ones. */
export interface Report {
  path: string;
  mediaId: string | null;
  mediaType: string | null;
  thirdId: string | null;
  thirdParentId: string | null;
  thirdPartId: string | null;
  originFileName: string | null;
  posterLocalPath: string | null;
  scraperType: string | null;
  sourceType: string | null;
  tag: string | null;
  connectionId: string | null;
  createdAt: number | null;
  /**
   * 0 stands for the specials and reaches the row as 0, so this must not be emptied to null the
   * way the texts are.
   */
  season: number | null;
  seasonId: number | null;
  seasonName: string | null;
  seasonsPoster: string | null;
}

/** The row of another phone's library for a report: the file's own fields and its title's. */
export function libraryRow(
  report: Report,
  version: number,
  titles: Titles,
  site: string,
): Record<string, unknown> {
  // A null id becomes 0 and an unreadable one NaN; neither throws.
  const title = titles.byId(report.mediaType ?? '', Number(report.mediaId));
  // searchRecord gets no file here, so its season and episode are null: the season comes from the
  // report and the episode from the path. `||` turns empty texts and a zero time into null.
  return {
    path: report.path,
    ...(title && metadata(searchRecord(title, site) as Record<string, unknown>)),
    ...(title?.type === 'tv' && { totalSeasons: title.seasons.length }),
    mediaType: report.mediaType || 'unknown',
    mediaId: Number(report.mediaId) || null,
    season: report.season,
    seasonId: report.seasonId,
    seasonName: report.seasonName,
    seasonsPoster: report.seasonsPoster,
    episode: readFileTitle(report.path, report.mediaType)?.episode ?? null,
    sourceType: report.sourceType || null,
    thirdId: report.thirdId || null,
    thirdParentId: report.thirdParentId || null,
    thirdPartId: report.thirdPartId || null,
    originFileName: report.originFileName || null,
    posterLocalPath: report.posterLocalPath || null,
    createdAt: report.createdAt || null,
    scraperType: report.scraperType || null,
    tag: report.tag || null,
    connectionId: report.connectionId || null,
    version,
  };
}

/** The names of the metadata service as the phone's table calls them. */
function metadata(record: Record<string, unknown>): Record<string, unknown> {
  // Null for a title outside any collection; the six collection columns are then undefined.
  const collection = record.belongs_to_collection as Record<string, unknown> | null;
  // Lists of ids become JSON text: genres 18 and 35 are kept as "[18,35]".
  return {
    overview: record.overview,
    originalLanguage: record.original_language,
    originalTitle: record.original_title,
    video: record.video,
    title: record.title,
    name: record.name,
    originalName: record.original_name,
    firstAirDate: record.first_air_date,
    releaseDate: record.release_date,
    genreIds: JSON.stringify(record.genre_ids),
    castIds: JSON.stringify(record.cast_ids),
    crewIds: JSON.stringify(record.crew_ids),
    posterPath: record.poster_path,
    backdropPath: record.backdrop_path,
    posterSrc: record.posterSrc,
    backdropSrc: record.backdropSrc,
    popularity: record.popularity,
    voteAverage: record.vote_average,
    voteCount: record.vote_count,
    adult: record.adult,
    country: record.country,
    collectionId: collection?.id,
    collectionName: collection?.name,
    collectionPoster: collection?.poster_path,
    collectionBackdrop: collection?.backdrop_path,
    collectionPostersrc: collection?.collectionPosterSrc,
    collectionBackdropsrc: collection?.collectionBackdropSrc,
  };
}
