import type { Connection } from '../file/connection';
import { scraperMediaTable } from '../library/scraper-media-entity';
import { followTitles } from './played-titles';
import {
  type ScraperMediaHistoryEntity,
  scraperMediaHistoryTable,
} from './scraper-media-history-entity';

/**
 * Finds the history row and the library row of each title, the latest first. A file without a match
 * has no title in common with others and stands for itself. Rows without a library file are left out.
 * Beside `max`, SQLite takes the columns of the row that has it.
 */
const LATEST_OF_TITLES = `
  SELECT played.id AS id, sm.rowid AS media, max(played.watchedAt) AS watchedAt
  FROM (
    SELECT id, mediaPath, mediaId, watchedAt FROM scraper_media_history
    ORDER BY watchedAt DESC LIMIT ?1
  ) AS played
  INNER JOIN scraper_media AS sm ON sm.path = played.mediaPath
  GROUP BY
    CASE WHEN played.mediaId > 0 THEN played.mediaId ELSE -played.id END,
    CASE WHEN played.mediaId > 0 THEN sm.mediaType END
  ORDER BY watchedAt DESC LIMIT ?2`;

const LATEST_OF_TITLE = `
  FROM scraper_media_history smh
  INNER JOIN scraper_media sm ON sm.path = smh.mediaPath
  WHERE smh.mediaId = ?1 AND sm.mediaType IS ?2
  ORDER BY smh.watchedAt DESC LIMIT 1`;

export function scraperMediaHistoryDao(connection: Connection) {
  const all = (sql: string, params: (string | number | null)[] = []) =>
    connection.all(scraperMediaHistoryTable, sql, params);

  return {
    getAllHistory: () => all('SELECT * FROM scraper_media_history ORDER BY watchedAt DESC'),

    getHistoryByMediaPath: (path: string) =>
      all('SELECT * FROM scraper_media_history WHERE mediaPath = ?1 ORDER BY watchedAt DESC', [
        path,
      ]),

    /** The latest row of each film or series, among the `rows` played last (-1: all). */
    getLatestOfTitles: (rows: number, limit: number) =>
      all(
        `SELECT history.* FROM (${LATEST_OF_TITLES}) AS latest
         CROSS JOIN scraper_media_history AS history ON history.id = latest.id`,
        [rows, limit],
      ),

    /** The library rows of the same titles. */
    getMediaOfLatestTitles: (rows: number, limit: number) =>
      connection.all(
        scraperMediaTable,
        `SELECT media.* FROM (${LATEST_OF_TITLES}) AS latest
         CROSS JOIN scraper_media AS media ON media.rowid = latest.media`,
        [rows, limit],
      ),

    /** How many films and series were ever played. */
    countTitles: async () => {
      const sql = `SELECT count(*) AS count FROM (${LATEST_OF_TITLES})`;
      const [found] = await connection.query<{ count: number }>(sql, [-1, -1]);
      return found?.count ?? 0;
    },

    getLatestByMediaId: (mediaId: number, mediaType: string | null) =>
      connection.first(scraperMediaHistoryTable, `SELECT smh.* ${LATEST_OF_TITLE}`, [
        mediaId,
        mediaType,
      ]),

    /** The library row of the same file. */
    getLatestFileByMediaId: (mediaId: number, mediaType: string | null) =>
      connection.first(scraperMediaTable, `SELECT sm.* ${LATEST_OF_TITLE}`, [mediaId, mediaType]),

    /** Puts the record in the place of whatever its file had before. */
    replaceHistory: async (record: ScraperMediaHistoryEntity) => {
      await connection.batch([
        {
          sql: 'DELETE FROM scraper_media_history WHERE mediaPath = ?1',
          params: [record.mediaPath],
        },
        scraperMediaHistoryTable.insert(record),
      ]);
    },

    /**
     * Takes over records from elsewhere. The first of each path counts; one without a library file
     * is left out, and a row that was played later than its record stays as it is.
     */
    mergeHistory: async (records: readonly ScraperMediaHistoryEntity[]) => {
      const byPath = new Map<string, ScraperMediaHistoryEntity>();
      for (const record of records) {
        if (!byPath.has(record.mediaPath)) byPath.set(record.mediaPath, record);
      }
      await connection.batch([
        ...[...byPath.values()].flatMap((record) => [
          scraperMediaHistoryTable.insertMissing(record),
          updateOlder(record),
        ]),
        followTitles([...byPath.keys()]),
      ]);
    },

    deleteHistoryByMediaPath: async (path: string) => {
      await connection.run('DELETE FROM scraper_media_history WHERE mediaPath = ?1', [path]);
    },

    clearAllHistory: async () => {
      await connection.run('DELETE FROM scraper_media_history');
    },
  };
}

/** Writes the record over the latest row of its file, unless that was played after it. */
function updateOlder(record: ScraperMediaHistoryEntity) {
  const columns = scraperMediaHistoryTable.columns.filter(({ field }) => field !== 'id');
  const path = columns.findIndex(({ field }) => field === 'mediaPath') + 1;
  const watchedAt = columns.findIndex(({ field }) => field === 'watchedAt') + 1;
  return {
    sql: `UPDATE scraper_media_history
      SET ${columns.map(({ name }, index) => `${name} = ?${index + 1}`).join(', ')}
      WHERE watchedAt < ?${watchedAt} AND id = (
        SELECT id FROM scraper_media_history WHERE mediaPath = ?${path}
        ORDER BY watchedAt DESC LIMIT 1
      )`,
    params: columns.map(({ field }) => record[field as keyof ScraperMediaHistoryEntity]),
  };
}
