/*
 * Makes an Episode out of a library row whose path is one video file, with no folder listing
 * behind it. The season code first tests a row with isSingleEpisodeTV and only then maps such rows
 * with createSingleEpisodeFromPath.
 */
import { createEpisode, type Episode } from '../backend/episodes';
import { FileUtils } from '../base/file-utils';
import { lastSegment } from '../base/paths';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { EpisodeSeasonParser } from '../recognition/episode-season-parser';

/** A series may have come into the library by one of its files, without a folder. */
export function isSingleEpisodeTV({ mediaType, path }: ScraperMediaEntity): boolean {
  return mediaType === 'tv' && path.includes('.') && FileUtils.isVideoFile(path);
}

export function createSingleEpisodeFromPath(row: ScraperMediaEntity): Episode {
  const fileName = lastSegment(row.path);
  // Zero and negatives count as unknown: a row with episode 0 whose file name yields 7 becomes
  // episode 7, or 1 when the name yields nothing.
  const positive = (number: number | null) => (number !== null && number > 0 ? number : null);
  return createEpisode({
    episodeType: 'standard',
    seasonNumber: row.season ?? 1,
    episodeNumber:
      positive(row.episode) ?? positive(EpisodeSeasonParser.extractEpisodeNumber(fileName)) ?? 1,
    name: row.title || fileName,
    overview: row.overview,
    showId: row.mediaId,
    id: row.mediaId,
    stillPath: row.posterPath,
    stillPathSrc: row.posterPath,
    airDate: row.firstAirDate,
    voteAverage: row.voteAverage,
    voteCount: row.voteCount,
    thirdPartId: row.thirdPartId,
  });
}
