/*
 * Declares the calls for the user's playlists and the shapes of playlists, tracks and pages. A
 * playlist is created by name, and its id then goes into the other calls, either in the query or
 * inside each track. The POST calls that only read are marked repeatable; those that add, change
 * or remove are not. Most changes answer with the common response alone, so the new state has to
 * be fetched again, but adding a playlist returns it with its id.
 */
import type { Operations } from '../base/http/operation';
import { integer, list, optional, type RecordOf, record, text } from '../base/json-readers';
import { baseResponseInfo, looseEnvelope } from './envelope';

/** One track of a playlist. `musicId` is a text here; a scan names tracks by their path alone. */
export const musicCollectionRelateMediaVo = record({
  collectionId: integer,
  musicId: text,
  path: text,
});
/**
 * A removal sends only these records, without a query, so collectionId has to be filled in on each
 * track.
 */
export type MusicCollectionRelateMediaVo = RecordOf<typeof musicCollectionRelateMediaVo>;

/** A playlist as it is stored: `sort` counts from 0, `status` is 1 when shown and 0 when hidden. */
export const userMusicCollectionVo = record({
  id: integer,
  name: text,
  desc: text,
  imageUrl: text,
  sort: integer,
  status: integer,
});
export type UserMusicCollectionVo = RecordOf<typeof userMusicCollectionVo>;

/**
 * The playlist as the list call returns it, with its tracks. Its id is called collectionId here
 * but id in userMusicCollectionVo, so a playlist taken from the list needs that key renamed before
 * it can be synced.
 */
const userMusicCollectionDetailVo = record({
  collectionId: integer,
  name: text,
  desc: text,
  imageUrl: text,
  sort: integer,
  status: integer,
  count: integer,
  musicList: list(musicCollectionRelateMediaVo),
});
export type UserMusicCollectionDetailVo = RecordOf<typeof userMusicCollectionDetailVo>;

/**
 * One page of tracks. The request fixes the page size at 300 and counts from page 1, so a playlist
 * of 301 tracks needs a second request for its last one.
 */
const musicCollectionPageData = record({
  records: list(musicCollectionRelateMediaVo),
  total: integer,
  current: integer,
  size: integer,
  pages: integer,
});
export type MusicCollectionPageData = RecordOf<typeof musicCollectionPageData>;

const collection = '/mediaplay/musicCollection';

/** The user's playlists. */
export const musicCollectionOperations = {
  getMusicCollectionList: {
    method: 'POST',
    repeatable: true,
    path: `${collection}/list`,
    answer: record({ ...looseEnvelope, data: list(userMusicCollectionDetailVo) }),
  },
  addMusicCollection: {
    method: 'POST',
    path: `${collection}/add`,
    query: ['name', 'desc?', 'imageUrl?'],
    answer: record({ ...looseEnvelope, data: optional(userMusicCollectionVo) }),
  },
  updateMusicCollection: {
    method: 'POST',
    path: `${collection}/update`,
    query: ['collectionId', 'name', 'desc?', 'imageUrl?'],
    answer: baseResponseInfo,
  },
  deleteMusicCollection: {
    method: 'DELETE',
    path: `${collection}/delete`,
    query: ['collectionId'],
    answer: baseResponseInfo,
  },
  syncMusicCollections: {
    method: 'POST',
    path: `${collection}/sync`,
    body: list(userMusicCollectionVo),
    answer: baseResponseInfo,
  },
  getMusicCollectionPage: {
    method: 'POST',
    repeatable: true,
    path: `${collection}/getMusicPage`,
    query: ['collectionId', 'page'],
    fixed: { pageSize: 300 },
    answer: record({ ...looseEnvelope, data: optional(musicCollectionPageData) }),
  },
  addMusicToCollection: {
    method: 'POST',
    path: `${collection}/addMusic`,
    query: ['collectionId'],
    body: list(musicCollectionRelateMediaVo),
    answer: baseResponseInfo,
  },
  removeMusicFromCollection: {
    method: 'POST',
    path: `${collection}/removeMusic`,
    body: list(musicCollectionRelateMediaVo),
    answer: baseResponseInfo,
  },
} as const satisfies Operations;
