import type { Connection } from '../file/connection';
import { insertedIds } from '../file/inserted-ids';
import { deleteSynced } from '../file/synced-rows';
import {
  type ScraperMusicHistoryEntity,
  scraperMusicHistoryTable,
} from './scraper-music-history-entity';

export function scraperMusicHistoryDao(connection: Connection) {
  return {
    getAllHistory: () =>
      connection.all(
        scraperMusicHistoryTable,
        'SELECT * FROM scraper_music_history ORDER BY watchedAt DESC',
      ),

    countHistory: async () => {
      const sql = 'SELECT count(*) AS count FROM scraper_music_history';
      return (await connection.query<{ count: number }>(sql))[0]!.count;
    },

    /** Puts the record in the place of the track's last play; answers its id. */
    replaceHistory: async (record: ScraperMusicHistoryEntity) => {
      const results = await connection.batch([
        {
          sql: 'DELETE FROM scraper_music_history WHERE mediaPath = ?1',
          params: [record.mediaPath],
        },
        scraperMusicHistoryTable.insert(record),
      ]);
      return results[1]!.lastInsertRowid;
    },

    /** Leaves out tracks that are not in the library or have a row; answers the new ids. */
    insertHistoryList: async (records: readonly ScraperMusicHistoryEntity[]) =>
      insertedIds(
        await connection.batch(
          records.map((record) => scraperMusicHistoryTable.insertMissing(record)),
        ),
      ),

    /** The server's list takes the place of the one before. */
    replaceSynced: async (records: readonly ScraperMusicHistoryEntity[], askedAt: number) => {
      await connection.batch([
        deleteSynced(scraperMusicHistoryTable, 'watchedAt', askedAt),
        ...records.map((record) => scraperMusicHistoryTable.insertMissing(record)),
      ]);
    },

    deleteHistoryByMediaPath: async (path: string) => {
      await connection.run('DELETE FROM scraper_music_history WHERE mediaPath = ?1', [path]);
    },

    clearAllHistory: async () => {
      await connection.run('DELETE FROM scraper_music_history');
    },
  };
}
