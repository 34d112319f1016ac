import { boolean, integer, type NewRow, type RowOf, real, Table, text } from '../file/table';

/** One episode in one of the two lists of a season. */
export const episodeItemTable = new Table(
  'episode_item',
  {
    id: integer,
    /** The `id` of the season's row. */
    cacheId: integer.notNull,
    /** True: in the list of episodes that have a file; false: in the list of all. */
    isAvailable: boolean.notNull,
    episodeNumber: integer,
    seasonNumber: integer,
    episodeType: text,
    productionCode: text,
    overview: text,
    showId: integer,
    runtime: integer,
    stillPath: text,
    stillPathSrc: text,
    airDate: text,
    voteAverage: real,
    name: text,
    episodeId: integer,
    voteCount: integer,
    thirdPartId: text,
    duration: integer,
    crewJson: text,
    guestStarsJson: text,
  },
  { key: 'id', autoIncrement: true },
);
export interface EpisodeItemEntity extends RowOf<typeof episodeItemTable> {}

export const EpisodeItemEntity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<EpisodeItemEntity>): EpisodeItemEntity => episodeItemTable.row(values),
};
