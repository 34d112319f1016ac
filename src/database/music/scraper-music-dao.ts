/*
 * Reads and writes the rows of scraper_music, keyed by media path. Reads go one of two ways: whole
 * rows through the table definition, or a query for ids alone that KeptRows turns into tracks.
 * Writes of several tracks become one statement each and go out as a single batch. Methods that
 * work on folders, or on what the server has been told, take their SQL and parameters from shared
 * helpers.
 */
import type { SqlValue } from '../../host/host';
import type { Connection } from '../file/connection';
import { folderRange, IN_FOLDER } from '../file/folder-range';
import { KeptRows } from '../file/kept-rows';
import { newestFirst } from '../file/newest-first';
import { type FileSource, highestVersion, noteTold, selectUntold } from '../library/file-source';
import { type ScraperMusicEntity, scraperMusicTable } from './scraper-music-entity';

/** The music library. A limit of -1 means all rows; several rows come newest first. */
export function scraperMusicDao(connection: Connection) {
  const all = (sql: string, params: SqlValue[] = []) =>
    connection.all(scraperMusicTable, sql, params);
  // Queries for it select only the rowid under the name id, in the order the tracks shall have.
  const rows = new KeptRows(connection, scraperMusicTable);

  return {
    getAllScraperMusic: (limit: number) =>
      rows.read('SELECT rowid AS id FROM scraper_music ORDER BY createdAt DESC LIMIT ?1', [limit]),

    // The limit is passed as the text of its placeholder, so its number must fit the position in
    // the parameter list: the type is ?1, the limit ?2.
    getScraperMusicByScraperType: (scraperType: string, limit: number) =>
      all(newestFirst('scraper_music', 'WHERE scraperType = ?1', '?2'), [scraperType, limit]),

    getScraperMusicByScraperTypeAndConnectionId: (
      scraperType: string,
      connectionId: string,
      limit: number,
    ) =>
      all(newestFirst('scraper_music', 'WHERE scraperType = ?1 AND connectionId = ?2', '?3'), [
        scraperType,
        connectionId,
        limit,
      ]),

    getScraperMusicByPath: (path: string) =>
      connection.first(scraperMusicTable, 'SELECT * FROM scraper_music WHERE path = ?1 LIMIT 1', [
        path,
      ]),

    // IN_FOLDER and folderRange belong together: the one holds the placeholders, the other their
    // values. Selecting a constant with LIMIT 1 lets SQLite stop at the first hit.
    hasMusicIn: async (folder: string) => {
      const sql = `SELECT 1 FROM scraper_music WHERE ${IN_FOLDER} LIMIT 1`;
      return (await connection.query(sql, folderRange(folder))).length > 0;
    },

    // Adds no wildcards of its own, so the caller has to bring them. A track is found when one of
    // the three names matches; a missing name does not count.
    searchScraperMusic: (pattern: string) =>
      all(
        'SELECT * FROM scraper_music WHERE title LIKE ?1 OR artist LIKE ?1 OR album LIKE ?1 ORDER BY createdAt DESC',
        [pattern],
      ),

    /** Names with rows of accents, or with what is no text. */
    getOddlyNamedMusic: () => {
      // Joining with a null gives null in SQLite, so without ifnull a track lacking an album would
      // never be found. The spaces keep the last letter of one name and the first of the next from
      // counting as neighbours.
      const names = "ifnull(title, '') || ' ' || ifnull(artist, '') || ' ' || ifnull(album, '')";
      // The first pattern needs two neighbouring characters from U+0080 to U+00FF: "ÖÐ" matches,
      // the single accent in "Beyoncé" does not. For the second, one control character or one
      // U+FFFD is enough.
      return all(
        `SELECT * FROM scraper_music WHERE ${names} GLOB ?1 OR ${names} GLOB ?2 ORDER BY createdAt DESC`,
        ['*[\x80-\xff][\x80-\xff]*', '*[\x01-\x1f\x7f-\x9f\uFFFD]*'],
      );
    },

    // Sorted by when a track was played, not by when it was added. The inner join leaves out
    // tracks without history.
    getHistoryMusic: () =>
      rows.read(
        'SELECT sm.rowid AS id FROM scraper_music sm INNER JOIN scraper_music_history smh ON sm.path = smh.mediaPath ORDER BY smh.watchedAt DESC',
      ),

    // Here createdAt is the moment the track became a favourite, not that of the track's own row.
    getFavoriteMusic: () =>
      rows.read(
        'SELECT sm.rowid AS id FROM scraper_music sm INNER JOIN scraper_music_favorites smf ON sm.path = smf.mediaPath ORDER BY smf.createdAt DESC',
      ),

    /** Stores the rows in one transaction; a known track keeps its history and its favourite. */
    insertScraperMusicList: async (rows: readonly ScraperMusicEntity[]) => {
      await connection.batch(rows.map((row) => scraperMusicTable.save(row)));
    },
    /** Takes over rows of the account's server: what they leave open, lyrics for one, stays. */
    mergeScraperMusicList: async (rows: readonly ScraperMusicEntity[]) => {
      await connection.batch(rows.map((row) => scraperMusicTable.merge(row)));
    },
    getHighestVersion: (source: FileSource) => highestVersion(connection, 'scraper_music', source),
    // The helper returns the SQL and its parameters together, which the spread passes on as two
    // arguments.
    getUntold: (source: FileSource, since: number) =>
      all(...selectUntold('scraper_music', source, since)),
    noteTold: async (paths: readonly string[]) => {
      await connection.run(...noteTold('scraper_music', paths));
    },
    /** What the library has stays as it is. */
    insertNewMusic: async (rows: readonly ScraperMusicEntity[]) => {
      await connection.batch(rows.map((row) => scraperMusicTable.insertNew(row)));
    },
    updateScraperMusic: async (row: ScraperMusicEntity) => {
      await connection.run(scraperMusicTable.update(row));
    },

    deleteScraperMusicByPath: async (path: string) => {
      await connection.run('DELETE FROM scraper_music WHERE path = ?1', [path]);
    },
    /** All of them, or none when it fails. */
    deleteScraperMusicByPaths: async (paths: readonly string[]) => {
      // The list travels as one JSON parameter, so its length does not run into SQLite's limit on
      // bound values. An empty list becomes "[]" and deletes nothing.
      await connection.run(
        'DELETE FROM scraper_music WHERE path IN (SELECT value FROM json_each(?1))',
        [JSON.stringify(paths)],
      );
    },
    /** In one transaction: the user may have ticked thousands. */
    deleteMusicIn: async (folders: readonly string[]) => {
      const sql = `DELETE FROM scraper_music WHERE ${IN_FOLDER}`;
      await connection.batch(folders.map((folder) => ({ sql, params: folderRange(folder) })));
    },
    // Tracks whose connectionId is null stay, since "=" is never true for null.
    deleteScraperMusicByConnectionId: async (connectionId: string) => {
      await connection.run('DELETE FROM scraper_music WHERE connectionId = ?1', [connectionId]);
    },
    deleteScraperMusicByType: async (scraperType: string) => {
      await connection.run('DELETE FROM scraper_music WHERE scraperType = ?1', [scraperType]);
    },
    deleteAllScraperMusic: async () => {
      await connection.run('DELETE FROM scraper_music');
    },
  };
}
