import { integer, orElse, record, text } from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { accountIdOf } from '../database/account-report';
import type { ScraperMediaEntity } from '../database/entities/scraper-media-entity';
import { ScraperMediaHistoryEntity } from '../database/entities/scraper-media-history-entity';
import { logcate } from '../host/log';
import { type MediaMap, parseScraperMedia } from './media-map';
import type { PlayerServices } from './player-services';

/** Where the player stands; times are in milliseconds. */
const playedPosition = record({
  position: orElse(integer, 0),
  duration: orElse(integer, 0),
  episode: orElse(integer, 1),
  thirdPartId: text,
});

/** Where the user stopped in a video: kept on the phone, and told to the backend. */
export function watchHistory({ repository, api }: PlayerServices) {
  /** Where to go on; a series goes on only with the episode that was watched last. */
  async function getHistory(map: MediaMap): Promise<number> {
    const media = parseScraperMedia(map);
    const last = await repository.getScraperMediaHistoryWithPath(media.path);
    if (!last) return 0;
    if (media.mediaType === 'tv' && last.history.episode !== media.episode) return 0;
    return last.history.watchDuration ?? 0;
  }

  /** Never fails: the host has long been answered. */
  async function saveHistory(map: MediaMap): Promise<void> {
    try {
      const media = parseScraperMedia(map);
      if (!('position' in map)) return;
      const stored = await repository.getScraperMediaByPath(media.path);
      await Promise.all([saveHere(media, stored, map), report(media, stored, map)].map(logFailure));
    } catch (error) {
      logcate(`saveHistory error: ${errorText(error)}`);
    }
  }

  async function saveHere(
    media: ScraperMediaEntity,
    stored: ScraperMediaEntity | null,
    map: MediaMap,
  ): Promise<void> {
    const { position, duration, episode, thirdPartId } = playedPosition(map);
    await repository.saveScraperMediaHistory(
      ScraperMediaHistoryEntity.create({
        mediaPath: media.path,
        watchedAt: Date.now(),
        watchDuration: position,
        totalDuration: duration,
        episode,
        thirdPartId: stored ? stored.thirdPartId : thirdPartId,
        episodeThirdPartId: thirdPartId ?? '',
        season: media.season,
        mediaId: media.mediaId,
      }),
    );
  }

  /** The backend files positions under the account of their source; the phone's files have none. */
  async function report(
    media: ScraperMediaEntity,
    stored: ScraperMediaEntity | null,
    map: MediaMap,
  ): Promise<void> {
    const appUserId = stored && (await accountIdOf(stored));
    if (!appUserId) return;
    const { position, duration, episode, thirdPartId } = playedPosition(map);
    await api.saveOrUpdateMediaHistory({
      mediaPath: media.path,
      appUserId,
      scraperType: stored.scraperType,
      thirdPartId: stored.thirdPartId,
      episodeThirdPartId: thirdPartId,
      watchedAt: Date.now(),
      watchDuration: position,
      totalDuration: duration,
      watchProgress: 0,
      deviceInfo: 'phone',
      episode,
      allEpisode: 0,
      episodeName: '',
      season: media.season,
      mediaId: media.mediaId,
      episodeUrl: null,
    });
  }

  return { getHistory, saveHistory };
}

export type WatchHistory = ReturnType<typeof watchHistory>;

function logFailure(work: Promise<void>): Promise<void> {
  return work.catch((error) => logcate(`saveHistory error: ${errorText(error)}`));
}
