/*
 * Turns the row of a series into a list of playable episodes by joining the video files of its
 * folder with what the backend knows of the season. The folder is listed and the backend asked at
 * the same time; then the file names are parsed for numbers and matched. The files decide which
 * episodes exist, and the backend adds names and details. A row that is itself a video file skips
 * all this and becomes one episode.
 */
import { createEpisode, type Episode, episodeOfFile } from '../../backend/episodes';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { FileSortingUtils } from '../../base/file-sorting-utils';
import { FileUtils } from '../../base/file-utils';
import { runGivingWay } from '../../base/give-way';
import { errorText } from '../../base/mask-secrets';
import { lastSegment } from '../../base/paths';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { titleKeyOf } from '../../database/library/title-key';
import { logcatd } from '../../host/log';
import { EpisodeSeasonParser } from '../../recognition/episode-season-parser';
import type { SourceDriver, SourceEntry } from '../../sources/source-driver';
import { readWholeFolder } from '../../sources/whole-folder';
import { isSeries } from '../detail-texts';

interface EpisodeSources {
  api: Pick<VelmoraApiService, 'getSeriesMediaInfo'>;
  findSource: (type: string | null) => SourceDriver | null;
}

/** Finds the files of a series in the order of its episodes; none when anything fails. */
export type FindEpisodes = (row: ScraperMediaEntity, season: number) => Promise<Episode[]>;

export function episodeFinder({ api, findSource }: EpisodeSources): FindEpisodes {
  /** What the backend tells of the season; the files can do without it. */
  async function askBackend(row: ScraperMediaEntity, seasonNumber: number): Promise<Episode[]> {
    const title = titleKeyOf(row);
    // Rows without a title key, and those from douban, are never looked up; their episodes come
    // from the file names alone.
    if (!title || row.sourceType === 'douban') return [];
    const answer = await api.getSeriesMediaInfo({ id: title.mediaId, seasonNumber });
    return answer.data.data?.episodes ?? [];
  }

  return async (row, season) => {
    if (isSingleEpisodeTV(row)) return [createSingleEpisodeFromPath(row)];
    const source = findSource(row.scraperType);
    if (!source || row.thirdPartId === null) return [];
    try {
      // Only the backend call has its own catch, so its failure costs the details but not the
      // files. A failed folder listing rejects the whole and ends in the empty list below.
      const [known, videos] = await Promise.all([
        askBackend(row, season).catch(() => []),
        listVideos(source, row),
      ]);
      return inOrder(await matchEpisodes(videos, known, season));
    } catch (error) {
      logcatd(`findEpisodes: ${errorText(error)}`);
      return [];
    }
  };
}

/** A series may have come into the library by one of its files, without a folder. */
export function isSingleEpisodeTV(row: ScraperMediaEntity): boolean {
  return isSeries(row) && row.path.includes('.') && FileUtils.isVideoFile(row.path);
}

function createSingleEpisodeFromPath(row: ScraperMediaEntity): Episode {
  const fileName = lastSegment(row.path);
  // Zero and negative numbers count as missing. A row with episode 0 and a file name that yields 5
  // becomes episode 5; if neither is usable it becomes 1.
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

async function listVideos(source: SourceDriver, row: ScraperMediaEntity): Promise<SourceEntry[]> {
  const folder = { connectionId: row.connectionId ?? '', thirdPartId: row.thirdPartId };
  const entries = await readWholeFolder(source, folder, { isForEpisodes: true });
  const videos = entries.filter(({ isVideo }) => isVideo);
  // Sorting matters beyond looks: files without numbers are paired with episodes by their position
  // in this list.
  return videos.sort((one, other) => FileSortingUtils.naturalCompare(one.name, other.name));
}

/** The names of the files tell which episode each one is. */
async function matchEpisodes(
  videos: readonly SourceEntry[],
  known: readonly Episode[],
  season: number,
): Promise<Episode[]> {
  const names = videos.map(({ name }) => name);
  const numbers = await runGivingWay(EpisodeSeasonParser.extractInSteps(names, season));
  const found = videos.flatMap(({ thirdPartId }, index) => {
    // The parser's results are read by position, so `numbers` must have one entry for each name,
    // in the same order.
    const { season: seasonNumber, episode: episodeNumber } = numbers[index]!;
    if (seasonNumber !== season || episodeNumber <= 0) return [];
    const same = known.find((episode) => episode.episodeNumber === episodeNumber);
    // Spread last, so the file's season and id replace those of the backend, and the backend's
    // duration is cleared. Two files with the same number both stay in the list.
    const file = { seasonNumber, thirdPartId, duration: null };
    return [same ? { ...same, ...file } : episodeOfFile({ ...file, episodeNumber })];
  });
  // Names without usable numbers: then the files stand in the order of the episodes.
  const isUnnumbered = season > 0 && found.length <= 1 && videos.length > 1 && known.length > 0;
  // Two files of which at most one gave a number, with three known episodes, become episodes 1 and
  // 2 by position, and the single match is dropped. Files beyond the known episodes are left out.
  if (!isUnnumbered) return found;
  return known.slice(0, videos.length).map((episode, index) => ({
    ...episode,
    seasonNumber: season,
    thirdPartId: videos[index]!.thirdPartId,
    duration: null,
  }));
}

function inOrder(episodes: Episode[]): Episode[] {
  // Episodes without a number go to the end. The sort is stable, so files with equal numbers keep
  // their order by name.
  const place = ({ episodeNumber }: Episode) => episodeNumber ?? Number.MAX_SAFE_INTEGER;
  return episodes.sort((one, other) => place(one) - place(other));
}
