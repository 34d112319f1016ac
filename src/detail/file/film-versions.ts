import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/**
 * One row for each file of a film, in order. A source's id of a file means something within that
 * source and connection only; rows without one count as the same file.
 */
export function distinctVersions(rows: readonly ScraperMediaEntity[]): ScraperMediaEntity[] {
  const seen = new Set<string>();
  return rows.filter(({ thirdPartId, scraperType, connectionId }) => {
    const file = thirdPartId ? `${scraperType}/${connectionId}/${thirdPartId}` : '';
    return !seen.has(file) && seen.add(file);
  });
}
