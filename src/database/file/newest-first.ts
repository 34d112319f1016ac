/**
 * Selects a library's rows newest first. Only the ids are sorted, each row is then fetched in their
 * order: sorting the wide rows themselves takes twice as long for a large library.
 */
export function newestFirst(table: string, condition: string, limit: string): string {
  return fetchInOrder(
    table,
    `SELECT rowid AS id FROM ${table} ${condition} ORDER BY createdAt DESC LIMIT ${limit}`,
  );
}

/**
 * Selects the ids of videos newest first, with one for each film or series: its newest file. Files
 * without a match have no title in common, so each of them stays. The limit counts files.
 */
export function newestTitles(condition: string, limit: string): string {
  const files = `SELECT rowid AS id, createdAt, mediaId, mediaType FROM scraper_media ${condition} ORDER BY createdAt DESC LIMIT ${limit}`;
  const ranked = `SELECT *, row_number() OVER (PARTITION BY mediaId, ifnull(mediaType, '') ORDER BY createdAt DESC) AS place FROM (${files})`;
  return `SELECT id FROM (${ranked}) WHERE place = 1 OR mediaId IS NULL OR mediaId <= 0 ORDER BY createdAt DESC LIMIT -1`;
}

/** SQLite keeps the order of a sorted inner query that has a limit. */
function fetchInOrder(table: string, ids: string): string {
  return `SELECT library.* FROM (${ids}) AS newest CROSS JOIN ${table} AS library ON library.rowid = newest.id`;
}
