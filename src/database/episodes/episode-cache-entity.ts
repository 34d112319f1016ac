import { integer, type NewRow, type RowOf, Table, text } from '../file/table';

/** A season whose episodes are kept in `episode_item`. */
export const episodeCacheTable = new Table(
  'episode_cache',
  {
    id: integer,
    /** The media path key of the series. */
    path: text.notNull,
    mediaId: integer,
    seasonNumber: integer.notNull,
    createdAt: integer.notNull,
    updatedAt: integer,
    scraperType: text,
    connectionId: text,
  },
  { key: 'id', autoIncrement: true },
);
export interface EpisodeCacheEntity extends RowOf<typeof episodeCacheTable> {}

export const EpisodeCacheEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<EpisodeCacheEntity>): EpisodeCacheEntity => episodeCacheTable.row(values),

  toJson: (cache: EpisodeCacheEntity) => episodeCacheTable.row(cache),
};
