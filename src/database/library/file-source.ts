import type { SqlValue } from '../../host/host';
import type { Connection } from '../file/connection';

/** Where a file lies: its id and its path are only unique there. */
export interface FileSource {
  scraperType: string | null;
  connectionId: string | null;
}

/**
 * The SQL that holds for rows of this source; its parameters are ?1, the source type, and ?2, the
 * connection. Two servers may hold equal paths. The drives are not compared by connection: their rows
 * carry none, or the account's user id.
 */
export const SAME_SOURCE =
  "scraperType IS ?1 AND (?1 NOT IN ('samba', 'nfs', 'webdav') OR connectionId IS ?2)";

type Statement = [sql: string, params: SqlValue[]];
const titleIds = { scraper_media: 'mediaId', scraper_music: 'musicId' } as const;

/** A few recognised rows that no list of the server has held yet, and that are not older than `since`. */
export function selectUntold(
  table: keyof typeof titleIds,
  { scraperType, connectionId }: FileSource,
  since: number,
): Statement {
  const sql = `SELECT * FROM ${table} WHERE ${SAME_SOURCE} AND version IS NULL AND ${titleIds[table]} >= 1 AND ifnull(createdAt, 0) >= ?3 LIMIT 20`;
  return [sql, [scraperType, connectionId, since]];
}

/** The server's next list has the version. Until then 0 says that it knows of them. */
export function noteTold(table: keyof typeof titleIds, paths: readonly string[]): Statement {
  const sql = `UPDATE ${table} SET version = 0 WHERE version IS NULL AND path IN (SELECT value FROM json_each(?1))`;
  return [sql, [JSON.stringify(paths)]];
}

/** How far the server's list of a source was read into one of the libraries. */
export async function highestVersion(
  connection: Connection,
  table: 'scraper_media' | 'scraper_music',
  { scraperType, connectionId }: FileSource,
): Promise<number> {
  const sql = `SELECT max(version) AS version FROM ${table} WHERE ${SAME_SOURCE}`;
  const [found] = await connection.query<{ version: number | null }>(sql, [
    scraperType,
    connectionId,
  ]);
  return found?.version ?? 0;
}
