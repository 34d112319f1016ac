/*
 * Turns a stored task into a call of the player, with the library's row or, failing that, one
 * built from the task.
 */
import type { DownloadTaskEntity } from '../database/downloads/download-task-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { isSingleEpisodeTV } from '../episodes/single-files';
import type { VelmoraPlayer } from '../player/velmora-player';

/**
 * Plays a download as the library would, so that its position is kept. The title may have left the
 * library since.
 */
export function playDownload(
  player: Pick<VelmoraPlayer, 'playScraperMedia' | 'playScraperMediaOnEpisode'>,
  { thirdPartId, episodeNumber, ...task }: DownloadTaskEntity,
  known: ScraperMediaEntity | undefined,
): Promise<void> {
  const { mediaPath: path, mediaTitle: title, mediaType, scraperType, connectionId } = task;
  const row =
    known ??
    ScraperMediaEntity.create({
      ...{ path, title, mediaType, scraperType, connectionId, thirdPartId },
      season: task.seasonNumber,
    });
  // An episode number of null or 0, a missing file id or a single-episode title all take the plain
  // way below.
  if (episodeNumber && thirdPartId && !isSingleEpisodeTV(row)) {
    const file = { fileId: thirdPartId, episode: episodeNumber };
    return player.playScraperMediaOnEpisode(row, file);
  }
  // Works on a copy, so the library's row keeps its own file and episode. An episode 0 is still
  // passed on, as ?? replaces just null and undefined.
  return player.playScraperMedia({ ...row, thirdPartId, episode: episodeNumber ?? row.episode });
}
