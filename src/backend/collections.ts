import type { Operations } from '../base/http/operation';
import { integer, list, optional, type RecordOf, record, text } from '../base/json-readers';
import { baseResponseInfo, looseEnvelope } from './envelope';

/** One video of a collection. */
const collectionRelateMediaVo = record({
  collectionId: integer,
  mediaId: integer,
  /** "movie" or "tv". */
  mediaType: text,
  sourceType: text,
  path: text,
});
export type CollectionRelateMediaVo = RecordOf<typeof collectionRelateMediaVo>;

/** A collection as it is stored: `sort` counts from 0, `status` is 1 when shown and 0 when hidden. */
const userCollectionVo = record({ id: integer, name: text, sort: integer, status: integer });
export type UserCollectionVo = RecordOf<typeof userCollectionVo>;

const userCollectionDetailVo = record({
  collectionId: integer,
  name: text,
  sort: integer,
  status: integer,
  /** "favorite" marks the favourites, which pages treat apart. */
  type: text,
  count: integer,
  mediaList: list(collectionRelateMediaVo),
});
export type UserCollectionDetailVo = RecordOf<typeof userCollectionDetailVo>;

const pageNumbers = { total: integer, size: integer, current: integer, pages: integer };

const collectionMediaPage = record({
  records: list(collectionRelateMediaVo),
  ...pageNumbers,
});
export type CollectionMediaPage = RecordOf<typeof collectionMediaPage>;

const collection = '/mediaplay/collection';

/**
 * The user's collections of videos. `syncCollections` applies each element to the collection with
 * its id; this is also how a collection gets another name.
 */
export const collectionOperations = {
  getCollectionList: {
    method: 'POST',
    repeatable: true,
    path: `${collection}/list`,
    answer: record({ ...looseEnvelope, data: list(userCollectionDetailVo) }),
  },
  addCollection: {
    method: 'POST',
    path: `${collection}/add`,
    query: ['name'],
    answer: record({ ...looseEnvelope, data: optional(userCollectionVo) }),
  },
  deleteCollections: {
    method: 'DELETE',
    path: `${collection}/delete`,
    query: ['collectionId'],
    answer: baseResponseInfo,
  },
  syncCollections: {
    method: 'POST',
    path: `${collection}/sync`,
    body: list(userCollectionVo),
    answer: baseResponseInfo,
  },
  getCollectionMediaPage: {
    method: 'POST',
    repeatable: true,
    path: `${collection}/getMediaPage`,
    query: ['collectionId', 'page'],
    fixed: { pageSize: 300 },
    answer: record({ ...looseEnvelope, data: optional(collectionMediaPage) }),
  },
  addCollectionMedia: {
    method: 'POST',
    path: `${collection}/addMedia`,
    query: ['collectionId'],
    body: list(collectionRelateMediaVo),
    answer: baseResponseInfo,
  },
  removeCollectionMedia: {
    method: 'POST',
    path: `${collection}/removeMedia`,
    body: list(collectionRelateMediaVo),
    answer: baseResponseInfo,
  },
} as const satisfies Operations;
