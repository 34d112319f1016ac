/*
 * Gives access to the tables through one object that holds the open connection. Each getter passes
 * its table's creating function to `#dao`, which calls it with the connection on first use and
 * hands out the same object afterwards. `during` makes a second such object over a connection
 * bound to a session, with data-access objects of its own.
 */
import {
  embyConnectionDao,
  flybullConnectionDao,
  jellyfinConnectionDao,
  nfsConnectionDao,
  smbConnectionDao,
  webDavConnectionDao,
} from './connections/connection-daos';
import { downloadTaskDao } from './downloads/download-task-dao';
import { pickCode115Dao } from './downloads/pick-code-115-dao';
import { episodeCacheDao, episodeItemDao } from './episodes/episode-daos';
import { scraperMediaFavoriteDao, scraperMusicFavoriteDao } from './favourites/favorite-daos';
import type { Connection } from './file/connection';
import { scraperMediaHistoryDao } from './history/scraper-media-history-dao';
import { scraperMusicHistoryDao } from './history/scraper-music-history-dao';
import { scraperMediaDao } from './library/scraper-media-dao';
import { zelMediaDetailInfoDao } from './library/zel-media-detail-info-dao';
import {
  refreshToken115Dao,
  refreshToken123Dao,
  refreshTokenAliyunDao,
  refreshTokenBaiduDao,
  refreshTokenGuangyaDao,
  tokenDao,
} from './logins/token-daos';
import { scraperMusicDao } from './music/scraper-music-dao';
import { folderSyncTrackerDao } from './scans/folder-sync-tracker-dao';
import { scraperTaskDao } from './scans/scraper-task-dao';

/** The open database with one data-access object for each table, made when first asked for. */
export class AppDatabase {
  /**
   * Keyed by the creating function itself, so no names have to be kept in step. The values are of
   * different types, hence `unknown`; `#dao` gives the type back.
   */
  readonly #daos = new Map<unknown, unknown>();

  constructor(readonly connection: Connection) {}

  /** The same for one session: once it has ended, nothing is read or written any more. */
  during(session: AbortSignal): AppDatabase {
    // A new object and not a changed one: its map starts empty, so its data-access objects are
    // made with the session's connection. Sharing the ones already made here would let them go on
    // using the connection that knows nothing of the session. This object itself stays as it was.
    return new AppDatabase(this.connection.during(session));
  }

  /**
   * The return type follows from the creating function, here and in the getters below. A further
   * table needs its function imported and a getter of the same form.
   */
  get scraperMediaDao() {
    return this.#dao(scraperMediaDao);
  }
  get zelMediaDetailInfoDao() {
    return this.#dao(zelMediaDetailInfoDao);
  }
  get scraperMusicDao() {
    return this.#dao(scraperMusicDao);
  }
  get tokenDao() {
    return this.#dao(tokenDao);
  }
  get refreshToken115Dao() {
    return this.#dao(refreshToken115Dao);
  }
  get refreshTokenBaiduDao() {
    return this.#dao(refreshTokenBaiduDao);
  }
  get refreshTokenAliyunDao() {
    return this.#dao(refreshTokenAliyunDao);
  }
  get refreshToken123Dao() {
    return this.#dao(refreshToken123Dao);
  }
  get refreshTokenGuangyaDao() {
    return this.#dao(refreshTokenGuangyaDao);
  }
  get scraperMediaHistoryDao() {
    return this.#dao(scraperMediaHistoryDao);
  }
  get scraperMediaFavoriteDao() {
    return this.#dao(scraperMediaFavoriteDao);
  }
  get scraperTaskDao() {
    return this.#dao(scraperTaskDao);
  }
  get smbConnectionDao() {
    return this.#dao(smbConnectionDao);
  }
  get nfsConnectionDao() {
    return this.#dao(nfsConnectionDao);
  }
  get embyConnectionDao() {
    return this.#dao(embyConnectionDao);
  }
  get jellyfinConnectionDao() {
    return this.#dao(jellyfinConnectionDao);
  }
  get flybullConnectionDao() {
    return this.#dao(flybullConnectionDao);
  }
  get webDavConnectionDao() {
    return this.#dao(webDavConnectionDao);
  }
  get episodeCacheDao() {
    return this.#dao(episodeCacheDao);
  }
  get episodeItemDao() {
    return this.#dao(episodeItemDao);
  }
  get folderSyncTrackerDao() {
    return this.#dao(folderSyncTrackerDao);
  }
  get pickCode115Dao() {
    return this.#dao(pickCode115Dao);
  }
  get downloadTaskDao() {
    return this.#dao(downloadTaskDao);
  }
  get scraperMusicFavoriteDao() {
    return this.#dao(scraperMusicFavoriteDao);
  }
  get scraperMusicHistoryDao() {
    return this.#dao(scraperMusicHistoryDao);
  }

  /**
   * The first `tokenDao` on a database calls the creating function and stores the result; the
   * second finds it in the map. This works because the getters pass imported functions, which stay
   * the same value. A function written inline in a getter would be a new key at each access, so
   * its object would be made anew each time and the map would grow.
   */
  #dao<T>(create: (connection: Connection) => T): T {
    // The cast holds because the one place that fills the map stores under `create` what that same
    // `create` returned.
    const known = this.#daos.get(create) as T | undefined;
    if (known) return known;
    const dao = create(this.connection);
    this.#daos.set(create, dao);
    return dao;
  }
}
