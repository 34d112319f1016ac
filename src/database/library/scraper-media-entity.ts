import * as json from '../../base/json-readers';
import { boolean, type ColumnKind, integer, type RowOf, real, Table, text } from '../file/table';

/** The video library: one row for each scanned file. */
export const scraperMediaTable = new Table(
  'scraper_media',
  {
    /** The media path key: source type, "://" and the file's path. */
    path: text.notNull,
    overview: text,
    originalLanguage: text,
    originalTitle: text,
    video: boolean,
    /** The title of a film. */
    title: text,
    /** The name of a series; for a file without a match its file name. */
    name: text,
    originalName: text,
    /** Year, month and day, joined by "-". */
    firstAirDate: text,
    /** A JSON list of numbers. */
    genreIds: text,
    posterPath: text,
    backdropPath: text,
    /** "movie", "tv", or "unknown" for a file without a match. */
    mediaType: text,
    releaseDate: text,
    popularity: real,
    voteAverage: real,
    /** The backend's id of the film or series; unique only together with `mediaType`. */
    mediaId: integer,
    adult: boolean,
    voteCount: integer,
    season: integer,
    seasonId: integer,
    seasonName: text,
    seasonsPoster: text,
    episode: integer,
    episodeCount: integer,
    totalSeasons: integer,
    definition: integer,
    /** JSON lists, like `crewIds`. */
    castIds: text,
    crewIds: text,
    /** Where the metadata came from, e.g. "tmdb" or "douban". */
    sourceType: text,
    frameRate: text,
    rating: text,
    watched: boolean,
    posterUserPath: text,
    posterOption: text,
    posterDouban: text,
    posterSrc: text,
    backdropSrc: text,
    thirdId: text,
    /** The source's id of the folder that holds the file. */
    thirdParentId: text,
    /** The source's id of the file: unique only within its source and connection. */
    thirdPartId: text,
    onlineDetailLabel: text,
    remotePath: text,
    oldId: integer,
    originFileName: text,
    posterLocalPath: text,
    /** When the row was made, in milliseconds. */
    createdAt: integer,
    /** The source type, e.g. "115" or "samba". */
    scraperType: text,
    /** What the host's player told about the file's streams. */
    tag: text,
    /** The connection of a share; the cloud drives and the phone have none. */
    connectionId: text,
    collectionId: integer,
    collectionName: text,
    collectionBackdrop: text,
    collectionPoster: text,
    collectionBackdropsrc: text,
    collectionPostersrc: text,
    /** The backend's version of a synced row. */
    version: integer,
    country: text,
  },
  {
    key: 'path',
    // A corrected title takes the place of the old one; what is told of the file itself lasts.
    isSame: 'mediaId IS excluded.mediaId AND mediaType IS excluded.mediaType',
    lasting: [
      'thirdParentId',
      'thirdPartId',
      'originFileName',
      'posterLocalPath',
      'createdAt',
      'scraperType',
      'connectionId',
      'tag',
      'definition',
      'frameRate',
      'watched',
      'version',
    ],
  },
);

export interface ScraperMediaEntity extends RowOf<typeof scraperMediaTable> {}

const readers: Record<ColumnKind, json.Reader<unknown>> = {
  text: json.text,
  protected: json.text,
  integer: json.integer,
  real: json.real,
  boolean: json.flag,
};

/** The backend's form of a row has the same keys. */
const jsonForm = json.record({
  ...Object.fromEntries(scraperMediaTable.columns.map(({ field, kind }) => [field, readers[kind]])),
  path: json.required(json.text),
});

/** What the host's player is told of a library file. */
const playerKeys = [
  'path',
  'originalTitle',
  'video',
  'title',
  'name',
  'mediaType',
  'episode',
  'scraperType',
  'thirdParentId',
  'thirdPartId',
  'tag',
  'connectionId',
  'backdropSrc',
  'logoUrl',
  'collectionId',
  'collectionName',
  'collectionBackdrop',
  'collectionPoster',
  'collectionBackdropsrc',
  'collectionPostersrc',
  'mediaId',
  'version',
  'country',
  'season',
] as const;

export const ScraperMediaEntity = {
  /** A row of these values; what is not given is null. */
  create(values: Partial<ScraperMediaEntity> & { path: string }): ScraperMediaEntity {
    return scraperMediaTable.row(values);
  },

  /** Fails when the path is missing or a value is of another type than its column. */
  fromJson(json: unknown): ScraperMediaEntity {
    return jsonForm(json) as unknown as ScraperMediaEntity;
  },

  toJson(row: ScraperMediaEntity): Record<string, unknown> {
    return { ...scraperMediaTable.row(row) };
  },

  /** For the host's player, which shows the title's logo. */
  toMap(
    row: ScraperMediaEntity,
    logoUrl: string | null = null,
  ): Record<(typeof playerKeys)[number], unknown> {
    const values = { ...row, logoUrl };
    return Object.fromEntries(playerKeys.map((key) => [key, values[key]])) as Record<
      (typeof playerKeys)[number],
      unknown
    >;
  },
};
