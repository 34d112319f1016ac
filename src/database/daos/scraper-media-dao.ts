/*
 * Reads and changes the rows of scraper_media, one SQL statement per operation. Three small
 * helpers bind the connection and, for reads, the table that turns results into entities. Values
 * always travel as numbered parameters. Writing a list is the exception to single statements: it
 * goes out as one batch.
 */
import type { Connection } from '../connection';
import { type ScraperMediaEntity, scraperMediaTable } from '../entities/scraper-media-entity';

export type ScraperMediaDao = ReturnType<typeof scraperMediaDao>;

/** A limit of -1 means all rows. */
export function scraperMediaDao(connection: Connection) {
  const all = (sql: string, params: (string | number)[]) =>
    connection.all(scraperMediaTable, sql, params);
  const first = (sql: string, params: (string | number)[]) =>
    connection.first(scraperMediaTable, sql, params);
  // Drops the result of the statement, so callers cannot tell whether a row was affected.
  const run = async (sql: string, params: (string | number)[] = []) => {
    await connection.run(sql, params);
  };

  return {
    getScraperMediaByPath: (path: string) =>
      first('SELECT * FROM scraper_media WHERE path = ?1 LIMIT 1', [path]),

    // IS instead of = lets a null media type match rows where the column is NULL; with = such a
    // call would find nothing. SQLite sorts rows without a season first.
    getScraperMediaByMediaId: (mediaId: number, mediaType: string | null) =>
      connection.all(
        scraperMediaTable,
        'SELECT * FROM scraper_media WHERE mediaId = ?1 AND mediaType IS ?2 ORDER BY season ASC',
        [mediaId, mediaType],
      ),

    getAllScraperMedia: (limit: number) =>
      all('SELECT * FROM scraper_media ORDER BY createdAt DESC LIMIT ?1', [limit]),

    getScraperMediaByType: (mediaType: string, limit: number) =>
      all('SELECT * FROM scraper_media WHERE mediaType = ?1 ORDER BY createdAt DESC LIMIT ?2', [
        mediaType,
        limit,
      ]),

    getScraperMediaByScraperType: (scraperType: string, limit: number) =>
      all('SELECT * FROM scraper_media WHERE scraperType = ?1 ORDER BY createdAt DESC LIMIT ?2', [
        scraperType,
        limit,
      ]),

    getScraperMediaByScraperTypeAndConnectionId: (
      scraperType: string,
      connectionId: string,
      limit: number,
    ) =>
      all(
        'SELECT * FROM scraper_media WHERE scraperType = ?1 AND connectionId = ?2 ORDER BY createdAt DESC LIMIT ?3',
        [scraperType, connectionId, limit],
      ),

    deleteScraperMediaByPath: (path: string) =>
      run('DELETE FROM scraper_media WHERE path = ?1', [path]),
    // Rows whose connectionId is NULL never equal a parameter and so survive this.
    deleteScraperMediaByConnectionId: (connectionId: string) =>
      run('DELETE FROM scraper_media WHERE connectionId = ?1', [connectionId]),
    deleteScraperMediaByType: (scraperType: string) =>
      run('DELETE FROM scraper_media WHERE scraperType = ?1', [scraperType]),
    deleteAllScraperMedia: () => run('DELETE FROM scraper_media'),

    // A path that is not stored changes nothing; no row is created for the tag.
    updateMediaTag: (path: string, tag: string) =>
      run('UPDATE scraper_media SET tag = ?2 WHERE path = ?1', [path, tag]),
    // Sets NULL, which differs from updating the tag to an empty text.
    clearMediaTag: (path: string) =>
      run('UPDATE scraper_media SET tag = NULL WHERE path = ?1', [path]),

    /** Stores the rows in one transaction; a known path keeps its history and favourites. */
    insertScraperMediaList: async (rows: readonly ScraperMediaEntity[]) => {
      // One save statement per row, in the order given.
      await connection.batch(rows.map((row) => scraperMediaTable.save(row)));
    },
  };
}
