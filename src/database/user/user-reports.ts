import { AppUserIdManager, isDriveType } from '../../app/app-user-id-manager';
import { FewAtATime } from '../../base/few-at-a-time';
import { groupBy } from '../../base/group-by';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseContext } from '../database-context';
import type { ScraperMediaHistoryEntity } from '../history/scraper-media-history-entity';
import { RemovedFiles } from '../library/removed-files';
import type { ScraperMediaEntity } from '../library/scraper-media-entity';
import type { ScraperMusicEntity } from '../music/scraper-music-entity';

/** Where a file lies, as the backend wants to know it. */
interface Placed {
  readonly scraperType: string | null;
  readonly connectionId: string | null;
}

/** Who likes a whole album tells of each song. */
const REPORTS_AT_ONCE = 6;

/** The id under which the backend files a source; null for the phone's own files. */
export async function accountIdOf({ scraperType, connectionId }: Placed): Promise<string | null> {
  const type = scraperType?.toLowerCase();
  return isDriveType(type) ? AppUserIdManager.getAppUserIdByType(type) : connectionId;
}

/**
 * Tells the backend what the user removed, liked and played, for his other devices. Only what he did
 * himself is told: operations that take over the server's own lists do not come here.
 *
 * Nobody waits, unless the answer matters: the change here stands either way.
 */
export function userReports({ mirror, log }: Pick<DatabaseContext, 'mirror' | 'log'>) {
  const line = new FewAtATime(REPORTS_AT_ONCE);

  function tell(report: () => Promise<unknown>): void {
    line
      .run(async () => report())
      .catch((error) => log(`The backend was not told: ${errorText(error)}`));
  }

  /** Files of the phone belong to no account, and nobody else would find them. */
  function tellOf(file: Placed, report: (account: string, type: string) => Promise<unknown>): void {
    tell(async () => {
      const account = await accountIdOf(file);
      if (account && file.scraperType) await report(account, file.scraperType);
    });
  }

  return {
    liked: (media: ScraperMediaEntity) =>
      tellOf(media, (account, type) => mirror.saveOrUpdateMediaFavorite(media.path, type, account)),
    unliked: (path: string) => tell(() => mirror.deleteMediaFavorite(path)),

    played(media: ScraperMediaEntity, history: ScraperMediaHistoryEntity): void {
      tellOf(media, (account, type) =>
        mirror.saveOrUpdateMediaHistory({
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
    /** Null: all of the history. */
    forgotPlayed: (path: string | null) => tell(() => mirror.deleteMediaHistory(path)),

    likedMusic: (track: ScraperMusicEntity) =>
      tellOf(track, (account, type) => mirror.saveOrUpdateMusicFavorite(track.path, type, account)),
    unlikedMusic: (path: string) => tell(() => mirror.deleteMusicFavorite(path)),
    playedMusic: (track: ScraperMusicEntity) =>
      tellOf(track, (appUserId, type) => {
        const { path: mediaPath, musicId } = track;
        return mirror.saveOrUpdateMusicHistory({ mediaPath, musicId, type, appUserId });
      }),
    forgotPlayedMusic: (path: string | null) => tell(() => mirror.deleteMusicHistory(path)),

    /** Whether every account has heard of it: one that was not told may bring its files back. */
    async removed(files: readonly (Placed & { path: string })[]): Promise<boolean> {
      // A share's connection is its account, so two shares of one kind are two groups.
      const groups = groupBy(files, ({ scraperType, connectionId }) =>
        JSON.stringify([scraperType, connectionId]),
      );
      const told = [...groups.values()].map(async (group) => {
        const { scraperType } = group[0]!;
        try {
          const account = await accountIdOf(group[0]!);
          if (!account || !scraperType) return true;
          const paths = group.map(({ path }) => path).filter(Boolean);
          const isTold = await mirror.deleteScraperResults(scraperType, account, paths, 'delete');
          if (isTold) await RemovedFiles.tellEverywhere('video', paths);
          return isTold;
        } catch (error) {
          log(`deleteScraperResults: ${errorText(error)}`);
          return false;
        }
      });
      return !(await Promise.all(told)).includes(false);
    },

    /** Folders of one source, with all that lies in them. Fails when the backend cannot be told. */
    async removedFolders(source: Placed, paths: readonly string[]): Promise<void> {
      const account = await accountIdOf(source);
      const { scraperType } = source;
      if (!account || !scraperType) return;
      const isTold = await mirror.deleteScraperResults(scraperType, account, paths, 'pathDelete');
      if (isTold) await RemovedFiles.tellEverywhere('video', paths);
    },
  };
}
