import { integer, type RowOf, Table, text } from '../file/table';

/** The same for videos and music. */
export const favoriteColumns = {
  id: integer,
  mediaPath: text.notNull,
  /** When it became a favourite, in milliseconds. */
  createdAt: integer.notNull,
  tags: text,
  notes: text,
  priority: integer,
};

export const scraperMediaFavoriteTable = new Table('scraper_media_favorites', favoriteColumns, {
  key: 'id',
  autoIncrement: true,
  parent: 'scraper_media',
});
export interface ScraperMediaFavoriteEntity extends RowOf<typeof scraperMediaFavoriteTable> {}

export const ScraperMediaFavoriteEntity = {
  /** A row of these values; what is not given is null. */
  create(
    values: Partial<ScraperMediaFavoriteEntity> & { mediaPath: string; createdAt: number },
  ): ScraperMediaFavoriteEntity {
    return scraperMediaFavoriteTable.row(values);
  },
};
