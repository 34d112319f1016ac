import type { Statement, Table } from './table';

/**
 * Removes the rows that a list of the server is about to replace. The server knows nothing of files
 * on the phone itself, so what belongs to those stays.
 */
// biome-ignore lint/suspicious/noExplicitAny: a table of any columns
export function deleteSynced({ name, options }: Table<any>): Statement {
  return {
    sql: `DELETE FROM ${name} WHERE (
      SELECT scraperType FROM ${options.parent} WHERE path = ${name}.mediaPath
    ) IS NOT 'local'`,
  };
}
