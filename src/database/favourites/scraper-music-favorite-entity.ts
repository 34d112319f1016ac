/*
 * Defines the table of favourite tracks, its row type and the factory for its rows. It shares
 * favoriteColumns with the table for videos, so a changed column changes both; only name and
 * parent differ.
 */
import { type RowOf, Table } from '../file/table';
import { favoriteColumns } from './scraper-media-favorite-entity';

export const scraperMusicFavoriteTable = new Table('scraper_music_favorites', favoriteColumns, {
  key: 'id',
  autoIncrement: true,
  parent: 'scraper_music',
});
export interface ScraperMusicFavoriteEntity extends RowOf<typeof scraperMusicFavoriteTable> {}

export const ScraperMusicFavoriteEntity = {
  /** A row of these values; what is not given is null. */
  create(
    values: Partial<ScraperMusicFavoriteEntity> & { mediaPath: string; createdAt: number },
  ): ScraperMusicFavoriteEntity {
    return scraperMusicFavoriteTable.row(values);
  },
};
