import { AppUserIdManager, isDriveType } from '../../app/app-user-id-manager';
import { FewAtATime } from '../../base/few-at-a-time';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseContext } from '../database-context';
import type { ScraperMediaHistoryEntity } from '../history/scraper-media-history-entity';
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
    forgotPlayed: (path: string) => tell(() => mirror.deleteMediaHistory(path)),

    likedMusic: (track: ScraperMusicEntity) =>
      tellOf(track, (account, type) => mirror.saveOrUpdateMusicFavorite(track.path, type, account)),
    unlikedMusic: (path: string) => tell(() => mirror.deleteMusicFavorite(path)),
    playedMusic: (track: ScraperMusicEntity) =>
      tellOf(track, (appUserId, type) => {
        const { path: mediaPath, musicId } = track;
        return mirror.saveOrUpdateMusicHistory({ mediaPath, musicId, type, appUserId });
      }),
    forgotPlayedMusic: (path: string) => tell(() => mirror.deleteMusicHistory(path)),

    // Large removals are asked for, not told: these fail when the backend does not do them.

    clearPlayed: () => mirror.deleteMediaHistory(null),
    clearPlayedMusic: () => mirror.deleteMusicHistory(null),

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
