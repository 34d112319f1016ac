import { AppUserIdManager, isDriveType } from '../../app/app-user-id-manager';
import { inBackground } from '../../base/in-background';
import { inTurn } from '../../base/in-turn';
import type { RepositoryContext } from '../database-context';
import type { ScraperMediaHistoryEntity } from '../history/scraper-media-history-entity';
import type { ScraperMediaEntity } from '../library/scraper-media-entity';
import type { ScraperMusicEntity } from '../music/scraper-music-entity';
import type { AccountPlace } from './waiting-changes';

/** Where a file lies, as the backend wants to know it. */
interface Placed {
  readonly scraperType: string | null;
  readonly connectionId: string | null;
}

/** The id under which the backend files a source; null for the phone's own files. */
export async function accountIdOf({ scraperType, connectionId }: Placed): Promise<string | null> {
  const type = scraperType?.toLowerCase();
  return isDriveType(type) ? AppUserIdManager.getAppUserIdByType(type) : connectionId;
}

function isInFolder(key: string, folder: string): boolean {
  return key.startsWith(folder.endsWith('/') ? folder : `${folder}/`);
}

/**
 * Tells the backend what the user removed, liked and played, for his other devices. Only what he did
 * himself is told: operations that take over the server's own lists do not come here.
 *
 * Small changes go into the outbox, and nobody waits for them. Removals are told at once, or not at
 * all: a late one would take along what his other devices have scanned since.
 */
export function userReports({ mirror, outbox }: RepositoryContext) {
  const inOrder = inTurn();

  /** Files of the phone belong to no account, and nobody else would find them. */
  function tellOf(file: Placed, put: (place: AccountPlace) => void): void {
    const done = inOrder(async () => {
      const account = await accountIdOf(file);
      if (account && file.scraperType) put({ type: file.scraperType, account });
    });
    inBackground(done);
  }
  /** Behind what was told of the same file just before. */
  const tellNow = (put: () => void) => inBackground(inOrder(async () => put()));

  return {
    liked: (media: ScraperMediaEntity) =>
      tellOf(media, (place) => outbox.put('heart', media.path, place)),
    unliked: (path: string) => tellNow(() => outbox.put('heart', path, null)),

    played(media: ScraperMediaEntity, history: ScraperMediaHistoryEntity): void {
      tellOf(media, ({ type, account }) =>
        outbox.put('position', media.path, {
          mediaPath: media.path,
          appUserId: account,
          scraperType: type,
          thirdPartId: media.thirdPartId,
          episodeThirdPartId: history.episodeThirdPartId,
          watchedAt: history.watchedAt,
          watchDuration: history.watchDuration,
          totalDuration: history.totalDuration,
          watchProgress: 0,
          deviceInfo: 'phone',
          episode: history.episode,
          allEpisode: 0,
          episodeName: '',
          season: history.season,
          mediaId: history.mediaId,
          episodeUrl: null,
        }),
      );
    },
    forgotPlayed: (path: string) => tellNow(() => outbox.put('position', path, null)),

    likedMusic: (track: ScraperMusicEntity) =>
      tellOf(track, (place) => outbox.put('songHeart', track.path, place)),
    unlikedMusic: (path: string) => tellNow(() => outbox.put('songHeart', path, null)),
    playedMusic: (track: ScraperMusicEntity) =>
      tellOf(track, ({ type, account: appUserId }) => {
        const { path: mediaPath, musicId } = track;
        outbox.put('playedSong', mediaPath, { mediaPath, musicId, type, appUserId });
      }),
    forgotPlayedMusic: (path: string) => tellNow(() => outbox.put('playedSong', path, null)),

    /** The file has the title that the user has picked. */
    corrected: (media: ScraperMediaEntity) =>
      tellOf(media, ({ account }) => outbox.put('title', media.path, { account, media })),

    /** These files leave the library, and a late correction would bring them back. */
    dropCorrections: (paths: readonly string[], { withContents = false } = {}) =>
      outbox.drop('title', (name) =>
        paths.some((path) => name === path || (withContents && isInFolder(name, path))),
      ),

    // Large removals are asked for, not told: these fail when the backend does not do them.

    async clearPlayed(): Promise<void> {
      await mirror.deleteMediaHistory(null);
      await outbox.drop('position');
    },
    async clearPlayedMusic(): Promise<void> {
      await mirror.deleteMusicHistory(null);
      await outbox.drop('playedSong');
    },

    /** Files of one source; "pathDelete": with all that lies below. False: no account has them. */
    async remove(
      source: Placed,
      paths: readonly string[],
      operateType: 'delete' | 'pathDelete',
    ): Promise<boolean> {
      const account = await accountIdOf(source);
      if (!account || !source.scraperType) return false;
      await mirror.deleteScraperResults(source.scraperType, account, paths, operateType);
      return true;
    },
  };
}
