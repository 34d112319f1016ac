/*
 * Declares the calls that recognise music files and those that keep the account's copy of the
 * music library. Files go out as requests and come back as items, each with the known track if
 * there is one; a client then reports them as stored tracks, which other devices fetch page by
 * page. Lookup and fetching are marked repeatable, the calls that change the library are not.
 */
import type { Operations } from '../base/http/operation';
import {
  integer,
  list,
  optional,
  type RecordOf,
  record,
  required,
  text,
  truncated,
} from '../base/json-readers';
import { baseResponseInfo, looseEnvelope } from './envelope';

/** A music file with its tags, for the backend to recognise. */
export const scraperMusicRequest = record({
  path: text,
  title: text,
  artist: text,
  album: text,
  duration: integer,
  thirdPartId: text,
  mediaType: text,
});
export type ScraperMusicRequest = RecordOf<typeof scraperMusicRequest>;

/** The track that the backend knows. */
export const musicResult = record({
  id: integer,
  title: text,
  artist: text,
  album: text,
  artistCover: text,
  albumCover: text,
  lyrics: text,
  lyricsLines: list(text),
});
/**
 * Its id is what a stored track and its report carry as musicId.
 */
export type MusicResult = RecordOf<typeof musicResult>;

/**
 * Repeats the keys of the request, so an answer can be matched to its file by path. The duration
 * may come with a fraction, which is cut off: 245.9 becomes 245. An item without musicResult is a
 * file that was not recognised.
 */
const scraperMusicItem = record({
  path: text,
  title: text,
  artist: text,
  album: text,
  duration: truncated,
  thirdPartId: text,
  mediaType: text,
  musicResult: optional(musicResult),
});
export type ScraperMusicItem = RecordOf<typeof scraperMusicItem>;

/** A track as the account keeps it for all devices. */
export const scraperMusicVo = record({
  path: text,
  musicId: integer,
  title: text,
  artist: text,
  album: text,
  duration: truncated,
  artistCover: text,
  albumCover: text,
  thirdId: text,
  thirdParentId: text,
  thirdPartId: text,
  remotePath: text,
  oldId: integer,
  originFileName: text,
  posterLocalPath: text,
  createdAt: integer,
  scraperType: text,
  tag: text,
  connectionId: text,
  version: integer,
});
/**
 * The musicId is a number here but a text in a playlist's track, so it has to be converted when a
 * stored track is added to a playlist.
 */
export type ScraperMusicVo = RecordOf<typeof scraperMusicVo>;

const media = '/mediaplay/media';

/** Which tracks music files are, and the account's copy of the music library. */
export const musicResultOperations = {
  scraperMusic: {
    method: 'POST',
    repeatable: true,
    path: `${media}/scraperMusic`,
    body: list(scraperMusicRequest),
    answer: record({ ...looseEnvelope, data: list(scraperMusicItem) }),
  },
  reportScraperMusicResults: {
    method: 'POST',
    path: `${media}/reportScraperMusicResults`,
    query: ['scraperType', 'appUserId'],
    body: list(scraperMusicVo),
    answer: baseResponseInfo,
  },
  getScraperMusicResults: {
    method: 'POST',
    repeatable: true,
    path: `${media}/getScraperMusicResults`,
    query: ['page?', 'pageSize?', 'scraperType?', 'appUserId?', 'version?', 'language?'],
    answer: record({ ...looseEnvelope, total: integer, data: list(scraperMusicVo) }),
  },
  updateScraperMusicResults: {
    method: 'POST',
    path: `${media}/updateScraperMusicResults`,
    query: ['scraperType', 'appUserId', 'path'],
    body: scraperMusicVo,
    answer: baseResponseInfo,
  },
  deleteScraperMusicResults: {
    method: 'POST',
    path: `${media}/deleteScraperMusicResults`,
    query: ['scraperType?', 'operateType?', 'appUserId?', 'deviceType?'],
    body: list(required(text)),
    answer: baseResponseInfo,
  },
} as const satisfies Operations;
