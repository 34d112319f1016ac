import type { SqlValue } from '../../host/host';
import type { Connection } from '../file/connection';

/** Where a file lies: its id and its path are only unique there. */
export interface FileSource {
  scraperType: string | null;
  connectionId: string | null;
}

/** Where to look for a few rows, one step after the other. */
export interface Unlisted {
  readonly source: FileSource;
  readonly since: number;
  readonly after: string;
}

/**
 * The SQL that holds for rows of this source; its parameters are ?1, the source type, and ?2, the
 * connection. Two servers may hold equal paths. The drives are not compared by connection: their rows
 * carry none, or the account's user id.
 */
export const SAME_SOURCE =
  "scraperType IS ?1 AND (?1 NOT IN ('samba', 'nfs', 'webdav') OR connectionId IS ?2)";

/**
 * Recognised rows that no list of the server has held yet, after this path and not older than `since`.
 * `id` is the column that holds the title.
 */
export function unlisted(
  table: 'scraper_media' | 'scraper_music',
  id: 'mediaId' | 'musicId',
  { source, since, after }: Unlisted,
): [sql: string, params: SqlValue[]] {
  const sql = `SELECT * FROM ${table} WHERE ${SAME_SOURCE} AND path > ?3 AND ${id} >= 1 AND version IS NULL AND ifnull(createdAt, 0) >= ?4 ORDER BY path LIMIT 20`;
  return [sql, [source.scraperType, source.connectionId, after, since]];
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
