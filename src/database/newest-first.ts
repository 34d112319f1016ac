/**
 * Selects a library's rows newest first. Only the ids are sorted, each row is then fetched in their
 * order: sorting the wide rows themselves takes twice as long for a large library.
 */
export function newestFirst(table: string, condition: string, limit: string): string {
  const ids = `SELECT rowid AS id FROM ${table} ${condition} ORDER BY createdAt DESC LIMIT ${limit}`;
  return `SELECT library.* FROM (${ids}) AS newest CROSS JOIN ${table} AS library ON library.rowid = newest.id`;
}
