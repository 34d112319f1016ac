import { integer, type RowOf, Table, text } from '../file/table';

/** The music library: one row for each scanned track. */
export const scraperMusicTable = new Table(
  'scraper_music',
  {
    /** The media path key: source type, "://" and the file's path. */
    path: text.notNull,
    musicId: integer,
    title: text,
    artist: text,
    album: text,
    /**
     * In the unit of the host's probe; 0 when it could not tell. Null as long as nobody has read the
     * song's tags, or the backend has not said what it is.
     */
    duration: integer,
    lyrics: text,
    artistCover: text,
    albumCover: text,
    /** The source's id of the file. */
    thirdPartId: text,
    oldId: integer,
    /** When the row was made, in milliseconds. */
    createdAt: integer,
    scraperType: text,
    /** Playlists: a JSON list of texts, or texts joined by ",", ";" or "|". */
    tag: text,
    connectionId: text,
    version: integer,
  },
  { key: 'path' },
);
export interface ScraperMusicEntity extends RowOf<typeof scraperMusicTable> {}

export const ScraperMusicEntity = {
  /** A row of these values; what is not given is null. */
  create(values: Partial<ScraperMusicEntity> & { path: string }): ScraperMusicEntity {
    return scraperMusicTable.row(values);
  },
};
