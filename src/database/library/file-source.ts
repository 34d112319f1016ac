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
