/*
 * Describes as data the requests for the server's copy of played and liked videos and music, along
 * with the records they carry. Each of the four kinds has an operation to read a page, one to save
 * and one to delete. A played item is saved as a request body, a favourite through query
 * parameters alone. The database mirror calls the saving and deleting operations, and reads the
 * video history to learn when something was last watched.
 */
import type { Operations } from '../base/http/operation';
import {
  integer,
  lenientReal,
  list,
  type RecordOf,
  real,
  record,
  text,
} from '../base/json-readers';
import { baseResponseInfo, looseEnvelope } from './envelope';

/**
 * What the phone sends about a watched video. `appUserId` and `scraperType` exist only here: the
 * item read back lacks them, so a history entry from the server does not tell which account or
 * source it was saved with.
 */
const mediaHistoryRequest = record({
  mediaPath: text,
  appUserId: text,
  scraperType: text,
  thirdPartId: text,
  episodeThirdPartId: text,
  watchedAt: integer,
  watchDuration: integer,
  totalDuration: integer,
  watchProgress: real,
  deviceInfo: text,
  episode: integer,
  allEpisode: integer,
  episodeName: text,
  season: integer,
  mediaId: integer,
  episodeUrl: text,
});
export type MediaHistoryRequest = RecordOf<typeof mediaHistoryRequest>;

/**
 * Nearly the request's fields, with the server's `createdAt` and `updatedAt` added.
 * `watchProgress` is read with `lenientReal` here but `real` in the request, so sharing one field
 * list between the two would change how one of them treats that value.
 */
const mediaHistoryItem = record({
  mediaPath: text,
  thirdPartId: text,
  episodeThirdPartId: text,
  watchedAt: integer,
  watchDuration: integer,
  totalDuration: integer,
  watchProgress: lenientReal,
  deviceInfo: text,
  episode: integer,
  allEpisode: integer,
  episodeName: text,
  season: integer,
  mediaId: integer,
  episodeUrl: text,
  createdAt: integer,
  updatedAt: integer,
});
export type MediaHistoryItem = RecordOf<typeof mediaHistoryItem>;

/**
 * Carries just the path and a time; the account and source sent along when saving do not come
 * back.
 */
const mediaFavoriteItem = record({ mediaPath: text, createdAt: integer });
export type MediaFavoriteItem = RecordOf<typeof mediaFavoriteItem>;

/**
 * Has no time of playing, unlike the video history, so nothing in an entry tells when the track
 * was played.
 */
const userMusicHistoryVo = record({ mediaPath: text, musicId: integer });
export type UserMusicHistoryVo = RecordOf<typeof userMusicHistoryVo>;

/**
 * Has the same fields as `mediaFavoriteItem` but is a separate record, so a field added to one
 * does not reach the other.
 */
const musicFavoriteVo = record({ mediaPath: text, createdAt: integer });
export type MusicFavoriteVo = RecordOf<typeof musicFavoriteVo>;

/** A played track. The server fills in what the phone leaves out. */
const userMusicHistory = record({
  id: integer,
  mediaPath: text,
  musicId: integer,
  type: text,
  appUserId: text,
  userId: text,
  createTime: text,
  updateTime: text,
});
/**
 * The order of the record's fields is also their order in the JSON sent, which a test compares as
 * text; moving a field makes that test fail.
 */
export type UserMusicHistory = RecordOf<typeof userMusicHistory>;

/**
 * Shared by the four page answers. `total` stands beside `data` here, whereas a page of a
 * collection keeps its numbers inside `data`.
 */
const page = { ...looseEnvelope, total: integer };
const media = '/mediaplay/media';

/** The account's copy of what was played and liked. `deleteFlag`: 1 for one entry, 2 for all. */
export const historyAndFavouriteOperations = {
  getMediaHistoryPage: {
    method: 'GET',
    path: `${media}/getMediaHistoryPage`,
    query: ['page', 'pageSize'],
    answer: record({ ...page, data: list(mediaHistoryItem) }),
  },
  saveOrUpdateMediaHistory: {
    method: 'POST',
    path: `${media}/saveOrUpdateMediaHistory`,
    body: mediaHistoryRequest,
    answer: baseResponseInfo,
  },
  deleteMediaHistory: {
    method: 'DELETE',
    path: `${media}/deleteMediaHistory`,
    query: ['mediaPath', 'deleteFlag'],
    answer: baseResponseInfo,
  },
  getMusicHistoryPage: {
    method: 'GET',
    path: `${media}/getMusicHistoryPage`,
    query: ['page', 'pageSize'],
    answer: record({ ...page, data: list(userMusicHistoryVo) }),
  },
  saveOrUpdateMusicHistory: {
    method: 'POST',
    path: `${media}/saveOrUpdateMusicHistory`,
    body: userMusicHistory,
    answer: baseResponseInfo,
  },
  deleteMusicHistory: {
    method: 'DELETE',
    path: `${media}/deleteMusicHistory`,
    query: ['mediaPath?', 'deleteFlag'],
    answer: baseResponseInfo,
  },
  getMediaFavoritePage: {
    method: 'GET',
    path: `${media}/getMediaFavoritePage`,
    query: ['page', 'pageSize'],
    answer: record({ ...page, data: list(mediaFavoriteItem) }),
  },
  saveOrUpdateMediaFavorite: {
    method: 'POST',
    path: `${media}/saveOrUpdateMediaFavorite`,
    query: ['mediaPath', 'appUserId', 'scraperType'],
    answer: baseResponseInfo,
  },
  deleteMediaFavorite: {
    method: 'DELETE',
    path: `${media}/deleteMediaFavorite`,
    query: ['mediaPath', 'deleteFlag'],
    answer: baseResponseInfo,
  },
  getMusicFavoritePage: {
    method: 'GET',
    path: `${media}/getMusicFavoritePage`,
    query: ['page', 'pageSize'],
    answer: record({ ...page, data: list(musicFavoriteVo) }),
  },
  saveOrUpdateMusicFavorite: {
    method: 'POST',
    path: `${media}/saveOrUpdateMusicFavorite`,
    query: ['mediaPath', 'scraperType', 'appUserId'],
    answer: baseResponseInfo,
  },
  deleteMusicFavorite: {
    method: 'DELETE',
    path: `${media}/deleteMusicFavorite`,
    query: ['mediaPath?', 'deleteFlag'],
    answer: baseResponseInfo,
  },
} as const satisfies Operations;
