/*
 * Hands single reads by media path and saves of whole lists of scraped media on to the media DAO,
 * so that callers need no access to the database itself.
 */
import type { DatabaseContext } from './database-context';
import type { ScraperMediaEntity } from './entities/scraper-media-entity';

/** The video library. */
export function mediaOperations({ database }: DatabaseContext) {
  return {
    async getScraperMediaByPath(path: string): Promise<ScraperMediaEntity | null> {
      return database.scraperMediaDao.getScraperMediaByPath(path);
    },

    async saveScraperMediaEntityList(rows: readonly ScraperMediaEntity[]): Promise<void> {
      await database.scraperMediaDao.insertScraperMediaList(rows);
    },
  };
}
