import { integer, orElse, record, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { DownloadPositions } from '../database/downloads/download-positions';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import { logcate } from '../host/log';
import { finishedDownload } from './finished-download';
import { type MediaMap, parseScraperMedia } from './media-map';
import type { PlayerServices } from './player-services';

/** Where the player stands; times are in milliseconds. */
const playedPosition = record({
  position: orElse(integer, 0),
  duration: orElse(integer, 0),
  episode: orElse(integer, 1),
  thirdPartId: text,
});

/** Where the user stopped in a video. */
export function watchHistory({ repository }: Pick<PlayerServices, 'repository'>) {
  /**
   * Where to go on; a series goes on only with the episode that was watched last. Several seasons may
   * lie in one folder. The history of a film goes with its place in the library, a download stays.
   */
  async function getHistory(map: MediaMap): Promise<number> {
    const media = parseScraperMedia(map);
    const last = await repository.getScraperMediaHistoryWithPath(media.path);
    if (!last) {
      const download = await finishedDownload(map, repository);
      return download ? DownloadPositions.get(download) : 0;
    }
    const { episode, season, watchDuration } = last.history;
    const isSameEpisode = episode === media.episode && (season ?? media.season) === media.season;
    return media.mediaType !== 'tv' || isSameEpisode ? (watchDuration ?? 0) : 0;
  }

  /** Never fails: the host has long been answered. */
  async function saveHistory(map: MediaMap): Promise<void> {
    try {
      const media = parseScraperMedia(map);
      if (!('position' in map)) return;
      const { position, duration, episode, thirdPartId } = playedPosition(map);
      const download = await finishedDownload(map, repository);
      if (download) await DownloadPositions.set(download, position);
      const stored = await repository.getScraperMediaByPath(media.path);
      if (!stored) return;
      await repository.saveScraperMediaHistory(
        ScraperMediaHistoryEntity.create({
          mediaPath: media.path,
          watchedAt: Date.now(),
          watchDuration: position,
          totalDuration: duration,
          episode,
          thirdPartId: stored.thirdPartId,
          episodeThirdPartId: thirdPartId ?? '',
          season: media.season,
          mediaId: media.mediaId,
        }),
      );
    } catch (error) {
      logcate(`saveHistory error: ${errorText(error)}`);
    }
  }

  return { getHistory, saveHistory };
}
