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
