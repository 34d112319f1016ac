/*
 * Reads what the backend tells of films, series, seasons and people, and declares the calls that
 * fetch it. The records at the top check single objects and give the exported types. Most detail
 * calls pass their data through dataOf, which turns anything unreadable into null with a warning,
 * so that a page can go on without it. Ratings and a person's works are read more directly, with
 * lenient values inside a loose envelope.
 */
import type { Operations } from '../base/http/operation';
import { isJsonObject } from '../base/json';
import {
  anything,
  flag,
  from,
  integer,
  kindOf,
  lenientInteger,
  lenientReal,
  list,
  objectOrNothing,
  optional,
  type Reader,
  type RecordOf,
  readableOrNothing,
  real,
  record,
  text,
} from '../base/json-readers';
import { looseEnvelope } from './envelope';
import { episode } from './episodes';

/**
 * A season as it is listed within its series, with a count of episodes only. The episodes
 * themselves come with episodesMediaInfo, from a call of its own.
 */
const seasonInfo = record({
  season_number: integer,
  name: text,
  overview: text,
  poster_path: text,
  air_date: text,
  episode_count: integer,
  id: integer,
});
export type SeasonInfo = RecordOf<typeof seasonInfo>;

/** An object of which nothing is kept. */
const unread = record({});

/** A film or a series; each has some keys that the other lacks. */
export const mediaDetailInfo = record({
  imdb_id: text,
  overview: text,
  original_language: text,
  original_title: text,
  title: text,
  genres: list(record({ name: text, id: integer })),
  poster_path: text,
  backdrop_path: text,
  release_date: text,
  first_air_date: text,
  popularity: real,
  vote_average: real,
  id: integer,
  adult: flag,
  poster_douban: text,
  /** Whole addresses, where the paths above are relative to the picture service. */
  posterSrc: text,
  backdropSrc: text,
  vote_count: integer,
  spoken_languages: list(unread),
  production_companies: list(unread),
  production_countries: list(unread),
  tagline: text,
  homepage: text,
  status: text,
  seasons: list(seasonInfo),
  name: text,
  original_name: text,
  number_of_seasons: integer,
  number_of_episodes: integer,
  episode_run_time: list(anything),
  runtime: integer,
  last_episode_to_air: optional(unread),
  posterDetailSrc: text,
});
export type MediaDetailInfo = RecordOf<typeof mediaDetailInfo>;

/**
 * These are strict texts, the likes too: a number in place of one is a fault, and through
 * mediaDetail it costs the film's description as well as its pictures.
 */
const mediaImage = record({ id: text, lang: text, url: text, likes: text });
export type MediaImage = RecordOf<typeof mediaImage>;

const mediaImageData = record({
  tmdb_id: text,
  imdb_id: text,
  name: text,
  hdmovielogo: list(mediaImage),
  movielogo: list(mediaImage),
  movieposter: list(mediaImage),
  hdtvlogo: list(mediaImage),
  tvlogo: list(mediaImage),
  tvposter: list(mediaImage),
});
export type MediaImageData = RecordOf<typeof mediaImageData>;

/**
 * A half that is no object becomes null without a fault, so {mediaInfo: "x", imgs: {...}} keeps
 * its pictures. A wrong value inside a half is a fault of the whole, which mediaDetail then
 * catches.
 */
const soundMediaDetail = record({
  mediaInfo: objectOrNothing(mediaDetailInfo),
  imgs: objectOrNothing(mediaImageData),
});
/**
 * Both halves can be null independently, so a caller has to check each of them, even when the
 * detail itself is there.
 */
export type MediaDetail = RecordOf<typeof soundMediaDetail>;

/** A fault in one half empties both. */
const mediaDetail: Reader<MediaDetail> = (value) =>
  readableOrNothing(soundMediaDetail, 'MediaDetail')(value) ?? { mediaInfo: null, imgs: null };

/** One season. */
const episodesMediaInfo = record({
  air_date: text,
  overview: text,
  vote_average: real,
  name: text,
  season_number: integer,
  _id: text,
  id: integer,
  episodes: list(episode),
  poster_path: text,
});
export type EpisodesMediaInfo = RecordOf<typeof episodesMediaInfo>;

/**
 * One faulty image gives up the backdrops, posters and logos together, because the fault is only
 * caught around the entire answer in getTMBDMediaImgs.
 */
const tmdbImage = record({
  aspect_ratio: real,
  file_path: text,
  vote_average: real,
  width: integer,
  vote_count: integer,
  height: integer,
  iso_3166_1: text,
  iso_639_1: text,
});
export type TMDBImage = RecordOf<typeof tmdbImage>;

const tmdbMediaImgsData = record({
  backdrops: list(tmdbImage),
  posters: list(tmdbImage),
  logos: list(tmdbImage),
});
export type TMDBMediaImgsData = RecordOf<typeof tmdbMediaImgsData>;

export const mediaActor = record({
  id: integer,
  name: text,
  original_name: text,
  gender: integer,
  adult: flag,
  profile_path: text,
  /** The whole address of the portrait. */
  profilepathSrc: text,
  /** Of the crew. */
  job: text,
  /** Of the cast. */
  character: text,
});
export type MediaActor = RecordOf<typeof mediaActor>;

/**
 * One reader serves both lists, so cast and crew can be joined and handled as a single list of
 * people.
 */
const mediaActorData = record({ cast: list(mediaActor), crew: list(mediaActor) });
export type MediaActorData = RecordOf<typeof mediaActorData>;

/** Ratings, each on its site's own scale. Also the form in which pages keep them. */
export const mediaRatingData = record({
  douban: lenientReal,
  fanqie: lenientReal,
  imdb: lenientReal,
  tmbd: from(['tmbd', 'tmdb'], lenientReal),
});
export type MediaRatingData = RecordOf<typeof mediaRatingData>;

/** The ids of a person's films and series. */
const personRelateMediasData = record({ movie: mediaIds, tv: mediaIds });
export type PersonRelateMediasData = RecordOf<typeof personRelateMediasData>;

/**
 * A function declaration on purpose of order: personRelateMediasData above uses it while the
 * module loads, when a const defined down here could not yet be read.
 */
function mediaIds(value: unknown): number[] {
  // Anything but a list counts as no works, so callers get an empty list and never null.
  const ids = Array.isArray(value) ? value.map(lenientInteger) : [];
  // Drops what could not be read and what is not positive, and keeps order and duplicates: [12,
  // "34", 0, "x", 7.9, 12] gives [12, 34, 7, 12]. The null test has to come before the comparison,
  // and the cast tells the type checker what the filter has ensured.
  return ids.filter((id) => id !== null && id > 0) as number[];
}

/** Details are extras of a page that already shows something: what is faulty counts as absent. */
function dataOf<T>(read: Reader<T>, name: string, answerName: string) {
  // The two names serve different warnings: answerName for a fault inside an object, name for data
  // that is no object at all. With mediaDetail the first hardly matters, since that reader reports
  // its own faults as "MediaDetail" and returns empty halves.
  const readSafely = readableOrNothing(read, answerName);
  const reader = (value: unknown): T | null => {
    // Only objects reach the reader, so the branches below deal purely with the wrong kind of data
    // and all end in null.
    if (isJsonObject(value)) return readSafely(value);
    if (typeof value === 'string') {
      console.warn(`Warning: ${name} data is a String, not a Map. Value: ${value}`);
    } else if (value !== null && value !== undefined) {
      // A list gives "unexpected type: list". Null and undefined pass without a warning, because
      // having no details is a normal answer.
      console.warn(`Warning: ${name} data is of unexpected type: ${kindOf(value)}`);
    }
    return null;
  };
  // Only data is read. The code and message of the answer are not kept, so a caller sees a refusal
  // merely as absent details.
  return record({ data: reader });
}

/**
 * The common start of the paths below.
 */
const media = '/mediaplay/media';

/** What the backend tells of one film, series, season or person. `type` is "movie" or "tv". */
export const mediaDetailOperations = {
  getMediaDetail: {
    method: 'GET',
    path: `${media}/getMediaDetail`,
    query: ['type', 'id'],
    fixed: { language: 'zh-CN' },
    answer: dataOf(mediaDetail, 'MediaDetail', 'MediaDetailResp'),
  },
  getSeriesMediaInfo: {
    method: 'GET',
    path: `${media}/getMediaInfos`,
    query: ['id', 'seasonNumber'],
    fixed: { language: 'zh-CN' },
    answer: dataOf(episodesMediaInfo, 'EpisodesMediaInfo', 'EpisodesMediaInfoResp'),
  },
  getMediaRating: {
    method: 'GET',
    path: `${media}/getMediaRating`,
    query: ['mediaType', 'mediaId'],
    fixed: { language: 'zh' },
    answer: record({ ...looseEnvelope, data: objectOrNothing(mediaRatingData) }),
  },
  getTMBDMediaImgs: {
    method: 'GET',
    path: `${media}/getTMBDMediaImgs`,
    query: ['type', 'id'],
    // The server's own spelling.
    fixed: { lancguage: 'zh' },
    answer: record({
      data: readableOrNothing(optional(tmdbMediaImgsData), 'TMDBMediaImgsResp'),
    }),
  },
  getMediaActor: {
    method: 'GET',
    path: `${media}/getCredits`,
    query: ['type', 'id'],
    fixed: { language: 'zh-CN' },
    answer: dataOf(mediaActorData, 'MediaActorData', 'MediaActorResp'),
  },
  getPersonRelateMedias: {
    method: 'GET',
    path: `${media}/getPersonRelateMedias`,
    query: ['personId'],
    answer: record({ ...looseEnvelope, data: objectOrNothing(personRelateMediasData) }),
  },
} as const satisfies Operations;
