import type { Operations } from '../base/http/operation';
import {
  anything,
  flag,
  integer,
  lenientList,
  list,
  optional,
  orElse,
  type RecordOf,
  record,
  required,
  text,
} from '../base/json-readers';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { baseResponseInfo, looseEnvelope, strictEnvelope } from './envelope';

/** A video of the library as this phone reports it, also after an edit by hand. */
export const reportScraperResultsRequest = record({
  mediaId: text,
  mediaType: text,
  thirdId: text,
  thirdParentId: text,
  thirdPartId: text,
  originFileName: text,
  posterLocalPath: text,
  scraperType: text,
  sourceType: text,
  tag: text,
  connectionId: text,
  path: text,
  createdAt: integer,
  season: integer,
  seasonId: integer,
  seasonName: text,
  seasonsPoster: text,
});
export type ReportScraperResultsRequest = RecordOf<typeof reportScraperResultsRequest>;

export const ReportScraperResultsRequest = {
  /** The backend wants empty texts where the row has nothing, except for the season. */
  fromScraperMediaEntity(
    row: ScraperMediaEntity,
    { connectionId }: { connectionId: string | null },
  ): ReportScraperResultsRequest {
    return {
      mediaId: row.mediaId === null ? '' : String(row.mediaId),
      mediaType: row.mediaType ?? '',
      thirdId: row.thirdId ?? '',
      thirdParentId: row.thirdParentId ?? '',
      thirdPartId: row.thirdPartId ?? '',
      originFileName: row.originFileName ?? '',
      posterLocalPath: row.posterLocalPath ?? '',
      scraperType: row.scraperType ?? '',
      sourceType: row.sourceType ?? '',
      tag: row.tag ?? '',
      connectionId: connectionId ?? '',
      path: row.path,
      createdAt: row.createdAt ?? 0,
      season: row.season,
      seasonId: row.seasonId,
      seasonName: row.seasonName,
      seasonsPoster: row.seasonsPoster,
    };
  },
};

const reportScraperResultsResponse = record({
  success: orElse(flag, false),
  msg: text,
  code: integer,
  data: anything,
});
export type ReportScraperResultsResponse = RecordOf<typeof reportScraperResultsResponse>;

/**
 * Something that a device of the user removed: "pathDelete" for everything below the paths, "delete"
 * for these files, "allDelete" and "allMusicDelete" for a whole library, and others of the history.
 */
const userOperateLog = record({
  scraperType: required(text),
  appUserId: required(text),
  operateType: required(text),
  /** Grows with every operation; the highest one seen is what to ask from next time. */
  version: required(integer),
  pathList: required(list(required(text))),
  deviceType: required(text),
});
export type UserOperateLog = RecordOf<typeof userOperateLog>;

const textOrEmpty = orElse(text, '');

/** A folder that is watched for new files. */
const reportScraperPathRecordsRequest = record({
  type: textOrEmpty,
  appUserId: textOrEmpty,
  path: textOrEmpty,
  folderId: textOrEmpty,
  folderName: textOrEmpty,
  connectionId: textOrEmpty,
});
export type ReportScraperPathRecordsRequest = RecordOf<typeof reportScraperPathRecordsRequest>;

const media = '/mediaplay/media';

/** The account's copy of the video library: what was found, edited and removed on any device. */
export const scanResultOperations = {
  reportScraperResults: {
    method: 'POST',
    path: `${media}/reportScraperResults`,
    query: ['scraperType?', 'appUserId?', 'collectionId?'],
    body: list(reportScraperResultsRequest),
    answer: reportScraperResultsResponse,
  },
  getScraperResults: {
    method: 'POST',
    repeatable: true,
    path: `${media}/getScraperResults`,
    query: ['page', 'pageSize', 'scraperType', 'appUserId', 'version'],
    answer: record({
      ...strictEnvelope,
      data: lenientList(ScraperMediaEntity.fromJson, 'ScraperMediaEntity'),
      total: required(integer),
    }),
  },
  updateScraperResults: {
    method: 'POST',
    path: `${media}/updateScraperResults`,
    query: ['scraperType', 'appUserId', 'path'],
    body: reportScraperResultsRequest,
    answer: record({ ...strictEnvelope, data: optional(ScraperMediaEntity.fromJson) }),
  },
  deleteScraperResults: {
    method: 'POST',
    path: `${media}/deleteScraperResults`,
    query: ['scraperType', 'appUserId', 'operateType', 'deviceType'],
    body: list(required(text)),
    answer: baseResponseInfo,
  },
  getUserOperateLogs: {
    method: 'POST',
    repeatable: true,
    path: `${media}/getUserOperateLogs`,
    query: ['page?', 'pageSize?', 'scraperType?', 'appUserId?', 'operateType?', 'version?'],
    answer: record({ ...strictEnvelope, data: lenientList(userOperateLog, 'UserOperateLog') }),
  },
  reportScraperPathRecords: {
    method: 'POST',
    path: `${media}/reportScraperPathRecords`,
    body: list(reportScraperPathRecordsRequest),
    answer: baseResponseInfo,
  },
  getScraperPathRecordPage: {
    method: 'GET',
    path: `${media}/getScraperPathRecordPage`,
    query: ['page?', 'pageSize?'],
    answer: record({
      ...looseEnvelope,
      data: list(reportScraperPathRecordsRequest),
      total: integer,
    }),
  },
} as const satisfies Operations;
