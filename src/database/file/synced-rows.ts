import type { Statement, Table } from './table';

/**
 * Removes the rows that a list of the server is about to replace. The server knows nothing of files
 * on the phone itself, so what belongs to those stays, and nothing of what the user has done since
 * it was asked (`askedAt`).
 */
export function deleteSynced(
  // biome-ignore lint/suspicious/noExplicitAny: a table of any columns
  { name, options }: Table<any>,
  column: 'createdAt' | 'watchedAt',
  askedAt: number,
): Statement {
  return {
    sql: `DELETE FROM ${name} WHERE (
      SELECT scraperType FROM ${options.parent} WHERE path = ${name}.mediaPath
    ) IS NOT 'local' AND ${column} < ?1`,
    params: [askedAt],
  };
}
