import { integer, type RowOf, real, Table, text } from '../file/table';

/** Where the user stopped in each video. */
export const scraperMediaHistoryTable = new Table(
  'scraper_media_history',
  {
    id: integer,
    mediaPath: text.notNull,
    /** When it was played, in milliseconds. */
    watchedAt: integer.notNull,
    /** The position and the length, in milliseconds. */
    watchDuration: integer,
    totalDuration: integer,
    watchProgress: real,
    deviceInfo: text,
    episode: integer,
    episodeName: text,
    allEpisode: integer,
    thirdPartId: text,
    episodeThirdPartId: text,
    season: integer,
    mediaId: integer,
    episodeUrl: text,
  },
  { key: 'id', autoIncrement: true, parent: 'scraper_media' },
);
export interface ScraperMediaHistoryEntity extends RowOf<typeof scraperMediaHistoryTable> {}

export const ScraperMediaHistoryEntity = {
  /** A row of these values; what is not given is null. */
  create(
    values: Partial<ScraperMediaHistoryEntity> & { mediaPath: string; watchedAt: number },
  ): ScraperMediaHistoryEntity {
    return scraperMediaHistoryTable.row(values);
  },
};
