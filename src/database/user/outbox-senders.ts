import { ScraperMediaUpdatedEvent } from '../../app/events';
import type { DatabaseContext } from '../database-context';
import { scraperMediaTable } from '../library/scraper-media-entity';
import type { Senders } from './outbox';

/** How the account's server hears of what waits. What has gone meanwhile needs no telling. */
export function outboxSenders({
  database,
  mirror,
  fire,
}: Pick<DatabaseContext, 'database' | 'mirror' | 'fire'>): Senders {
  return {
    heart: ({ name, change }) =>
      change
        ? mirror.saveOrUpdateMediaFavorite(name, change.type, change.account)
        : mirror.deleteMediaFavorite(name),
    songHeart: ({ name, change }) =>
      change
        ? mirror.saveOrUpdateMusicFavorite(name, change.type, change.account)
        : mirror.deleteMusicFavorite(name),
    position: ({ name, change }) =>
      change ? mirror.saveOrUpdateMediaHistory(change) : mirror.deleteMediaHistory(name),
    playedSong: ({ name, change }) =>
      change ? mirror.saveOrUpdateMusicHistory(change) : mirror.deleteMusicHistory(name),
    folders: ({ change }) => mirror.reportChosenFolders(change),

    async title({ name, change: { account, media } }) {
      const answer = await mirror.updateScraperResults(media, account);
      // The backend may know more of the title than the search has told.
      const known = answer?.data.code === 200 ? answer.data.data : null;
      if (known?.path === name && known.mediaId === media.mediaId) {
        const { version, createdAt } = media;
        // No new row: the file may have been removed while the answer was on its way.
        await database.connection.run(scraperMediaTable.update({ ...known, version, createdAt }));
        fire(new ScraperMediaUpdatedEvent('video'));
      }
      return answer ?? true;
    },
  };
}
