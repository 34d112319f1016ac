import type { Operations } from '../base/http/operation';
import { isJsonObject, parseJson } from '../base/json';
import {
  from,
  integer,
  kindOf,
  lenientFlag,
  lenientInteger,
  lenientList,
  lenientReal,
  lenientText,
  list,
  nothing,
  objectOrNothing,
  type RecordOf,
  readableOrNothing,
  record,
  required,
  text,
} from '../base/json-readers';
import { strictEnvelope } from './envelope';

/** The series to which a film belongs. */
const belongsCollection = record({
  id: integer,
  name: text,
  poster_path: text,
  backdrop_path: text,
  /** Whole addresses, where the paths above are relative to the picture service. */
  collectionPosterSrc: text,
  collectionBackdropSrc: text,
});
export type BelongsCollection = RecordOf<typeof belongsCollection>;

/**
 * A film or series that fits a file or a name. Its sources write numbers as texts and the other way
 * round, so everything is taken as well as it can be; only a collection must be sound.
 */
export const mediaResult = record({
  overview: lenientText,
  original_language: lenientText,
  original_title: lenientText,
  video: lenientFlag,
  title: lenientText,
  name: lenientText,
  original_name: lenientText,
  first_air_date: lenientText,
  genre_ids: integers,
  poster_path: lenientText,
  backdrop_path: lenientText,
  /** "movie" or "tv". */
  media_type: lenientText,
  release_date: lenientText,
  popularity: lenientReal,
  vote_average: lenientReal,
  id: lenientInteger,
  adult: lenientFlag,
  vote_count: lenientInteger,
  season: lenientInteger,
  seasonId: lenientInteger,
  seasonName: lenientText,
  seasons_poster: lenientText,
  episode: lenientInteger,
  definition: lenientInteger,
  cast_ids: anyList,
  crew_ids: anyList,
  source_type: lenientText,
  frameRate: lenientText,
  rating: lenientText,
  watched: lenientFlag,
  poster_user_path: lenientText,
  poster_option: lenientText,
  poster_douban: lenientText,
  posterSrc: lenientText,
  backdropSrc: lenientText,
  third_id: lenientText,
  third_parent_id: lenientText,
  online_detail_label: lenientText,
  remote_path: lenientText,
  oldId: lenientInteger,
  originFileName: lenientText,
  poster_local_path: lenientText,
  belongs_to_collection: objectOrNothing(belongsCollection),
  country: lenientText,
});
export type MediaResult = RecordOf<typeof mediaResult>;

function anyList(value: unknown): unknown[] | null {
  return Array.isArray(value) ? value : null;
}

function integers(value: unknown): number[] | null {
  return (
    anyList(value)
      ?.map(lenientInteger)
      .filter((number) => number !== null) ?? null
  );
}

/** A file or a series folder that the backend is asked about. The last five keys are never set. */
export const scraperMedia = record({
  thirdPartId: text,
  path: text,
  /** "tv" when the name is an episode's; else the backend decides. */
  mediaType: text,
  connectionId: text,
  seasonNumber: integer,
  episodeNumber: integer,
  seasonName: text,
  episodeCount: integer,
  totalSeasons: integer,
});
export type ScraperMedia = RecordOf<typeof scraperMedia>;

/** What the backend found out about one file. A file stays in the answer without a readable title. */
const scraperMediaItem = record({
  mediaResult: titleOfFile,
  path: text,
  thirdPartId: text,
  /** Not part of the answer: the scan sets it. */
  scraperType: nothing as () => string | null,
  connectionId: text,
});
export type ScraperMediaItem = RecordOf<typeof scraperMediaItem>;

const readableTitle = readableOrNothing(mediaResult, 'MediaResult');

function titleOfFile(value: unknown): MediaResult | null {
  if (value === null || value === undefined) return null;
  if (typeof value === 'string') return titleInText(value);
  if (isJsonObject(value)) return readableTitle(value);
  console.warn(`Warning: Unexpected mediaResult type: ${kindOf(value)}`);
  return null;
}

function titleInText(json: string): MediaResult | null {
  try {
    const value = parseJson(json);
    if (isJsonObject(value)) return mediaResult(value);
    console.warn(`Warning: Decoded JSON is not a Map: ${kindOf(value)}`);
  } catch (error) {
    console.warn(`Warning: Failed to parse mediaResult JSON string: ${json}, error: ${error}`);
  }
  return null;
}

const searchMediaBody = record({ path: text, name: text, language: text });
export type SearchMediaBody = RecordOf<typeof searchMediaBody>;

export const mediaList = record({
  mediaInfo: required(record({ results: required(list(mediaResult)) })),
  name: required(text),
});
export type MediaList = RecordOf<typeof mediaList>;

const media = '/mediaplay/media';

/** Which films and series fit these files, or this name. Here alone, code 0 is success for files. */
export const titleLookupOperations = {
  scraperMedia: {
    method: 'POST',
    repeatable: true,
    path: `${media}/scraperMedia`,
    body: list(scraperMedia),
    answer: record({ ...strictEnvelope, data: lenientList(scraperMediaItem, 'ScraperMediaItem') }),
  },
  searchByPage: {
    method: 'POST',
    repeatable: true,
    path: `${media}/searchByPage`,
    query: ['page', 'pageSize'],
    body: searchMediaBody,
    answer: record({
      ...strictEnvelope,
      msg: from('message', required(text)),
      resultList: lenientList(mediaList, 'MediaList'),
    }),
  },
} as const satisfies Operations;
