import type { SqlValue } from '../../host/host';
import type { Connection } from '../file/connection';
import { folderRange, IN_FOLDER } from '../file/folder-range';
import { KeptRows } from '../file/kept-rows';
import { newestTitles } from '../file/newest-first';
import { followTitles } from '../history/played-titles';
import {
  type FileSource,
  highestVersion,
  noteTold,
  SAME_SOURCE,
  selectUntold,
} from './file-source';
import { mediaLookup } from './media-lookup';
import { type ScraperMediaEntity, scraperMediaTable } from './scraper-media-entity';

/**
 * The video library. Lists come newest first with one row per title; their limit counts the files
 * before, -1 means all.
 */
export function scraperMediaDao(connection: Connection) {
  const lookup = mediaLookup(connection);
  const rows = new KeptRows(connection, scraperMediaTable);
  const all = (sql: string, params: SqlValue[] = []) =>
    connection.all(scraperMediaTable, sql, params);
  const first = (sql: string, params: SqlValue[]) =>
    connection.first(scraperMediaTable, sql, params);
  const run = async (sql: string, params: SqlValue[] = []) => {
    await connection.run(sql, params);
  };

  const titles = (condition: string, params: SqlValue[]) =>
    rows.read(newestTitles(condition, `?${params.length}`), params);

  return {
    /** The first question by an id takes long in a large library; this asks it ahead of time. */
    prepareLookup: () => lookup(async () => {}),

    getScraperMediaByPath: (path: string) =>
      first('SELECT * FROM scraper_media WHERE path = ?1 LIMIT 1', [path]),

    getScraperMediaByPaths: (paths: readonly string[]) =>
      all('SELECT * FROM scraper_media WHERE path IN (SELECT value FROM json_each(?1))', [
        JSON.stringify(paths),
      ]),

    getScraperMediaByThirdPartId: (thirdPartId: string, source: FileSource) =>
      lookup(() =>
        first(
          `SELECT * FROM scraper_media WHERE ${SAME_SOURCE} AND rowid IN (SELECT media FROM media_lookup WHERE thirdPartId = ?3) LIMIT 1`,
          [source.scraperType, source.connectionId, thirdPartId],
        ),
      ),

    getKnownFileIds: (source: FileSource, ids: readonly string[]) =>
      lookup(async () => {
        const rows = await connection.query<{ thirdPartId: string }>(
          `SELECT thirdPartId FROM scraper_media WHERE ${SAME_SOURCE} AND rowid IN (SELECT media FROM media_lookup WHERE thirdPartId IN (SELECT value FROM json_each(?3)))`,
          [source.scraperType, source.connectionId, JSON.stringify(ids)],
        );
        return rows.map(({ thirdPartId }) => thirdPartId);
      }),

    /** Every file of the film or series, lowest season first. */
    getScraperMediaByMediaId: (mediaId: number, mediaType: string | null) =>
      lookup(() =>
        all(
          'SELECT * FROM scraper_media WHERE rowid IN (SELECT media FROM media_lookup WHERE mediaId = ?1) AND mediaType IS ?2 ORDER BY season ASC',
          [mediaId, mediaType],
        ),
      ),

    getAllScraperMedia: (limit: number) => titles('', [limit]),

    getScraperMediaByType: (mediaType: string, limit: number) =>
      titles('WHERE mediaType = ?1', [mediaType, limit]),

    getScraperMediaByScraperType: (scraperType: string, limit: number) =>
      titles('WHERE scraperType = ?1', [scraperType, limit]),

    getScraperMediaByScraperTypeAndConnectionId: (
      scraperType: string,
      connectionId: string,
      limit: number,
    ) => titles('WHERE scraperType = ?1 AND connectionId = ?2', [scraperType, connectionId, limit]),

    getFavoriteMedia: () =>
      all(
        'SELECT sm.* FROM scraper_media sm INNER JOIN scraper_media_favorites smf ON sm.path = smf.mediaPath ORDER BY smf.createdAt DESC',
      ),

    /** The other files of the same title that have a heart. */
    getOtherFavorites: async (path: string) => {
      const rows = await connection.query<{ path: string }>(
        'SELECT other.path FROM scraper_media_favorites JOIN scraper_media AS other ON other.path = mediaPath JOIN scraper_media AS given ON given.path = ?1 WHERE other.path <> ?1 AND given.mediaId > 0 AND other.mediaId = given.mediaId AND other.mediaType IS given.mediaType',
        [path],
      );
      return rows.map((row) => row.path);
    },

    getDownloadedMedia: () =>
      all('SELECT * FROM scraper_media WHERE path IN (SELECT mediaPath FROM download_task)'),

    hasScraperMediaByPathPattern: async (folder: string) => {
      const sql = `SELECT EXISTS (SELECT 1 FROM scraper_media WHERE ${IN_FOLDER}) AS found`;
      const rows = await connection.query<{ found: number }>(sql, folderRange(folder));
      return rows[0]?.found === 1;
    },

    deleteScraperMediaByPath: (path: string) =>
      run('DELETE FROM scraper_media WHERE path = ?1', [path]),
    /** All of them, or none when it fails. */
    deleteScraperMediaByPaths: (paths: readonly string[]) =>
      run('DELETE FROM scraper_media WHERE path IN (SELECT value FROM json_each(?1))', [
        JSON.stringify(paths),
      ]),
    /** In one transaction: the user may have ticked thousands, and each of its own takes its time. */
    deleteScraperMediaByPathPattern: async (scraperType: string, folders: readonly string[]) => {
      const sql = `DELETE FROM scraper_media WHERE ${IN_FOLDER} AND scraperType = ?4`;
      await connection.batch(
        folders.map((folder) => ({ sql, params: [...folderRange(folder), scraperType] })),
      );
    },
    deleteScraperMediaByConnectionId: (connectionId: string) =>
      run('DELETE FROM scraper_media WHERE connectionId = ?1', [connectionId]),
    deleteScraperMediaByType: (scraperType: string) =>
      run('DELETE FROM scraper_media WHERE scraperType = ?1', [scraperType]),
    deleteAllScraperMedia: () => run('DELETE FROM scraper_media'),

    /** By the series' ids. Those of which no file knows it are missing. */
    getSeasonCounts: (mediaIds: readonly number[]) =>
      lookup(async () => {
        const rows = await connection.query<{ mediaId: number; seasons: number }>(
          "SELECT mediaId, max(totalSeasons) AS seasons FROM scraper_media WHERE rowid IN (SELECT media FROM media_lookup WHERE mediaId IN (SELECT value FROM json_each(?1))) AND mediaType = 'tv' AND totalSeasons IS NOT NULL GROUP BY mediaId",
          [JSON.stringify(mediaIds)],
        );
        return new Map(rows.map(({ mediaId, seasons }) => [mediaId, seasons]));
      }),
    updateTotalSeasonsByMediaId: (mediaId: number, mediaType: string | null, seasons: number) =>
      lookup(() =>
        run(
          'UPDATE scraper_media SET totalSeasons = ?3 WHERE rowid IN (SELECT media FROM media_lookup WHERE mediaId = ?1) AND mediaType IS ?2 AND totalSeasons IS NOT ?3',
          [mediaId, mediaType, seasons],
        ),
      ),
    updateMediaTag: (path: string, tag: string) =>
      run('UPDATE scraper_media SET tag = ?2 WHERE path = ?1', [path, tag]),
    clearMediaTag: (path: string) =>
      run('UPDATE scraper_media SET tag = NULL WHERE path = ?1', [path]),

    /**
     * Takes over rows of the account's server in one transaction. Where the server does not know a
     * title, or not all of it, what the phone knows stays.
     */
    mergeScraperMediaList: async (rows: readonly ScraperMediaEntity[]) => {
      await connection.batch([
        ...rows.map((row) =>
          row.mediaId === null ? scraperMediaTable.insertNew(row) : scraperMediaTable.merge(row),
        ),
        followTitles(rows.map(({ path }) => path)),
      ]);
    },

    /** The highest version that the server gave to a row of this source; 0 without any. */
    getHighestVersion: (source: FileSource) => highestVersion(connection, 'scraper_media', source),

    getUntold: (source: FileSource, since: number) =>
      all(...selectUntold('scraper_media', source, since)),
    noteTold: (paths: readonly string[]) => run(...noteTold('scraper_media', paths)),

    /** Stores the rows in one transaction; a known file keeps its history and its favourite. */
    insertScraperMediaList: async (rows: readonly ScraperMediaEntity[]) => {
      await connection.batch(rows.map((row) => scraperMediaTable.save(row)));
    },
  };
}
