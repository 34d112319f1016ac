import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/**
 * Names the file or folder of a row. A source's id of it means something within that source and
 * connection only. Empty when the row has none.
 */
export function fileKey({ thirdPartId, scraperType, connectionId }: ScraperMediaEntity): string {
  return thirdPartId ? `${scraperType}/${connectionId}/${thirdPartId}` : '';
}

/** One row for each file of a film, in order; rows without an id count as the same file. */
export function distinctVersions(rows: readonly ScraperMediaEntity[]): ScraperMediaEntity[] {
  const seen = new Set<string>();
  return rows.filter((row) => !seen.has(fileKey(row)) && seen.add(fileKey(row)));
}
