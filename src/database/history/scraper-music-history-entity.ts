import { integer, type RowOf, real, Table, text } from '../file/table';

/** The last play of each track. */
export const scraperMusicHistoryTable = new Table(
  'scraper_music_history',
  {
    id: integer,
    mediaPath: text.notNull,
    /** When it was played, in milliseconds. */
    watchedAt: integer.notNull,
    musicId: integer,
    watchDuration: integer,
    totalDuration: integer,
    watchProgress: real,
  },
  { key: 'id', autoIncrement: true, parent: 'scraper_music' },
);
export interface ScraperMusicHistoryEntity extends RowOf<typeof scraperMusicHistoryTable> {}

export const ScraperMusicHistoryEntity = {
  /** A row of these values; what is not given is null. */
  create(
    values: Partial<ScraperMusicHistoryEntity> & { mediaPath: string; watchedAt: number },
  ): ScraperMusicHistoryEntity {
    return scraperMusicHistoryTable.row(values);
  },
};
