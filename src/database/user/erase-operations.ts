import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import type { Belongings } from '../../app/sessions';
import { errorText } from '../../base/mask-secrets';
import { host } from '../../host/current';
import type { RepositoryContext } from '../database-context';
import { DownloadPositions } from '../downloads/download-positions';
import { tables } from '../file/schema';
import { HandMatches, HandNamedSongs } from '../library/hand-matches';
import { RemovedFiles } from '../library/removed-files';
import { accountName } from '../logins/account-operations';
import { tokenTable } from '../logins/token-entities';
import { IncompleteScans } from '../scans/incomplete-scans';
import { MusicTasks } from '../scans/music-tasks';
import { UnansweredFiles } from '../scans/unanswered-files';
import { OwnRemovals } from './own-removals';

/** They have a row for each drive, share and server that the user has connected. */
const sourceTables = tables.filter(({ name }) => /_connections$|^refresh_?token/i.test(name));

/** A film or series counts once, however many files it has. */
const COUNT_BELONGINGS = `SELECT
  (SELECT count(DISTINCT CASE WHEN mediaId > 0 THEN mediaId || ifnull(mediaType, '') ELSE path END)
    FROM scraper_media) AS films,
  (SELECT count(*) FROM scraper_music) AS songs,
  (SELECT count(*) FROM download_task) AS downloads,
  ${sourceTables.map(({ name }) => `(SELECT count(*) FROM ${name})`).join(' + ')} AS sources`;

/** What belongs to a user leaves the phone with him. */
export function eraseOperations({ database, log, outbox }: RepositoryContext) {
  /** Sources whose latest login the account's server does not have: it would be nowhere any more. */
  async function untoldSources(): Promise<Untold> {
    const waiting = await outbox.since('account', Number.POSITIVE_INFINITY);
    const changes = [...waiting.values()].map(({ change }) => change);
    const untold = changes.filter(({ isRemoved }) => !isRemoved);
    return {
      names: new Set(untold.map(({ type, account }) => accountName(type, account))),
      types: new Set(untold.map(({ type }) => type)),
    };
  }

  /** Step by step: what is gone stays gone when a later step fails, and the user can try again. */
  async function erase({ names, types }: Untold): Promise<void> {
    await database.scraperMediaDao.deleteAllScraperMedia();
    await database.scraperTaskDao.clearAllTasks();
    await MusicTasks.forgetAll();
    await IncompleteScans.forgetAll();
    await UnansweredFiles.forget();
    await database.scraperMediaFavoriteDao.clearAllFavorites();
    await database.scraperMediaHistoryDao.clearAllHistory();
    await HandMatches.forget();
    await database.episodeCacheDao.deleteAllEpisodeCache();
    await database.folderSyncTrackerDao.deleteAllFolderSyncTrackers();

    const webDav = database.webDavConnectionDao;
    const connections: Record<string, Connections> = {
      samba: database.smbConnectionDao,
      nfs: database.nfsConnectionDao,
      emby: database.embyConnectionDao,
      webdav: {
        getAllConnections: webDav.getAllWebDavConnections,
        deleteConnectionById: webDav.deleteWebDavConnectionById,
      },
    };
    for (const [type, each] of Object.entries(connections)) {
      await deleteEach(each, (id) => names.has(accountName(type, id)));
    }
    await database.zelMediaDetailInfoDao.deleteAll();

    await database.tokenDao.deleteAll();
    const drives: Record<DriveType, { deleteAll(): Promise<void> }> = {
      115: database.refreshToken115Dao,
      baidu: database.refreshTokenBaiduDao,
      aliyun: database.refreshTokenAliyunDao,
      123: database.refreshToken123Dao,
      guangya: database.refreshTokenGuangyaDao,
    };
    for (const [type, logins] of Object.entries(drives)) {
      if (!types.has(type)) await logins.deleteAll();
    }
  }

  /** Downloads lie in the app's own folder, where nobody else would ever find them. */
  async function removeDownloadedFiles(): Promise<void> {
    for (const { localPath } of await database.downloadTaskDao.getAllDownloadTasks()) {
      if (!localPath) continue;
      await host()
        .downloads.remove(localPath)
        .catch((error) => log(`A download stays: ${errorText(error)}`));
    }
  }

  return {
    /**
     * For log-out. The music library, Jellyfin and Feiniu connections, pick codes and downloads stay,
     * and the logins of sources that the account's server does not have yet. What he took out of his
     * library stays out when he is back: its folders are still tracked.
     */
    async deleteAllDatabaseData(): Promise<void> {
      let untold: Untold;
      try {
        untold = await untoldSources();
        await erase(untold);
      } catch (error) {
        log(`Error deleting all database data: ${error}`);
        throw error;
      }
      AppUserIdManager.clearAllAppUserIds(untold.types).catch((error) =>
        log(`Error clearing the user ids: ${error}`),
      );
      log('Successfully deleted all database data');
    },

    /** What `eraseForNextOwner` would take from the user. */
    async countBelongings(): Promise<Belongings> {
      const [counts] = await database.connection.query<Belongings>(COUNT_BELONGINGS);
      return counts!;
    },

    /** Somebody else has logged in: of the last user nothing stays, all or nothing. */
    async eraseForNextOwner(): Promise<void> {
      await removeDownloadedFiles();
      const others = tables.filter((table) => table !== tokenTable);
      await database.connection.batch(others.map(({ name }) => ({ sql: `DELETE FROM ${name}` })));
      await Promise.all([
        AppUserIdManager.forgetAccounts(),
        RemovedFiles.forget('video'),
        RemovedFiles.forget('music'),
        HandMatches.forget(),
        HandNamedSongs.forget(),
        outbox.clear(),
        MusicTasks.forgetAll(),
        IncompleteScans.forgetAll(),
        UnansweredFiles.forget(),
        OwnRemovals.forgetAll(),
        DownloadPositions.forgetAll(),
      ]);
    },
  };
}

interface Untold {
  readonly names: ReadonlySet<string>;
  readonly types: ReadonlySet<string>;
}

interface Connections {
  getAllConnections(): Promise<{ id: string | null }[]>;
  deleteConnectionById(id: string): Promise<void>;
}

async function deleteEach(
  connections: Connections,
  isKept: (id: string) => boolean,
): Promise<void> {
  for (const { id } of await connections.getAllConnections()) {
    if (id !== null && !isKept(id)) await connections.deleteConnectionById(id);
  }
}
