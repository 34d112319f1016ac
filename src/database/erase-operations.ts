import { AppUserIdManager } from '../app/app-user-id-manager';
import type { DatabaseContext } from './database-context';
import { FormerConnections } from './former-connections';
import { RemovedFiles } from './removed-files';

/** What belongs to an account leaves the phone with it. */
export function eraseOperations({ database, log }: DatabaseContext) {
  /** Step by step: what is gone stays gone when a later step fails, and the user can try again. */
  async function erase(): Promise<void> {
    await database.scraperMediaDao.deleteAllScraperMedia();
    await database.scraperTaskDao.clearAllTasks();
    await database.scraperMediaFavoriteDao.clearAllFavorites();
    await database.scraperMediaHistoryDao.clearAllHistory();
    await RemovedFiles.forget('video');
    await database.episodeCacheDao.deleteAllEpisodeCache();
    await database.folderSyncTrackerDao.deleteAllFolderSyncTrackers();

    await deleteEach(database.smbConnectionDao);
    await deleteEach(database.nfsConnectionDao);
    await deleteEach(database.embyConnectionDao);
    const webDav = database.webDavConnectionDao;
    await deleteEach({
      getAllConnections: webDav.getAllWebDavConnections,
      deleteConnectionById: webDav.deleteWebDavConnectionById,
    });
    await database.zelMediaDetailInfoDao.deleteAll();

    // Before the login goes: no moment may be left in which another account could take them over.
    await rememberStayingConnections();
    await database.tokenDao.deleteAll();
    await database.refreshToken115Dao.deleteAll();
    await database.refreshTokenBaiduDao.deleteAll();
    await database.refreshTokenAliyunDao.deleteAll();
    await database.refreshToken123Dao.deleteAll();
    await database.refreshTokenGuangyaDao.deleteAll();
  }

  async function rememberStayingConnections(): Promise<void> {
    const jellyfin = await database.jellyfinConnectionDao.getAllConnections();
    const flybull = await database.flybullConnectionDao.getAllConnections();
    await FormerConnections.remember([
      ...jellyfin.map(({ id }) => `jellyfin_${id}`),
      ...flybull.map(({ id }) => `flybull_${id}`),
    ]);
  }

  return {
    /**
     * For log-out. The music library, Jellyfin and Feiniu connections, pick codes and downloads stay.
     */
    async deleteAllDatabaseData(): Promise<void> {
      try {
        await erase();
      } catch (error) {
        log(`Error deleting all database data: ${error}`);
        throw error;
      }
      AppUserIdManager.clearAllAppUserIds().catch((error) =>
        log(`Error clearing the user ids: ${error}`),
      );
      log('Successfully deleted all database data');
    },
  };
}

async function deleteEach(connections: {
  getAllConnections(): Promise<{ id: string | null }[]>;
  deleteConnectionById(id: string): Promise<void>;
}): Promise<void> {
  for (const { id } of await connections.getAllConnections()) {
    if (id !== null) await connections.deleteConnectionById(id);
  }
}
