import type { Operations, Service } from '../../base/http/operation';
import {
  from,
  integer,
  lenientList,
  list,
  objectOrNothing,
  orElse,
  type RecordOf,
  record,
  text,
  textOrDigits,
} from '../../base/json-readers';

/** The 123 drive's API, as far as its answers are used. */

const envelope = { code: integer, message: text };

/** One entry of a folder, and what is told of a single file. Lists and details name keys differently. */
const file123Item = record({
  fileId: from(['fileID', 'fileId'], textOrDigits),
  parentFileId: from(['parentFileID', 'parentFileId'], textOrDigits),
  filename: from(['filename', 'fileName'], orElse(text, '')),
  /** 1 for a folder. */
  type: integer,
  /** 1 for a song, 2 for a video. */
  category: integer,
  contentType: from(['contentType', 'content_type'], textOrDigits),
  /** In bytes. */
  size: integer,
  /** 1 for a file in the bin. */
  trashed: integer,
  updateAt: from(['updateAt', 'update_at', 'updateTime'], text),
});
export type File123Item = RecordOf<typeof file123Item>;

export const operations = {
  getFileList: {
    method: 'GET',
    path: '/api/v1/file/list',
    query: ['parentFileId', 'page', 'limit', 'orderBy', 'orderDirection'],
    answer: record({
      ...envelope,
      data: objectOrNothing(record({ fileList: list(file123Item) })),
    }),
  },
  getFileInfo: {
    method: 'GET',
    path: '/api/v1/file/detail',
    query: ['fileID'],
    answer: record({ ...envelope, data: objectOrNothing(file123Item) }),
  },
  getFileDownloadUrl: {
    method: 'GET',
    path: '/api/v1/file/download_info',
    query: ['fileId'],
    answer: record({ ...envelope, data: objectOrNothing(record({ downloadUrl: text })) }),
  },
  /** The smaller versions that the drive has made of a video. */
  getVideoUrlList: {
    method: 'GET',
    path: '/api/v1/video/transcode/list',
    query: ['fileId'],
    answer: record({
      ...envelope,
      data: objectOrNothing(record({ list: lenientList(record({ url: text, resolution: text })) })),
    }),
  },
  getUserInfo: {
    method: 'GET',
    path: '/api/v1/user/info',
    answer: record({
      ...envelope,
      data: objectOrNothing(record({ uid: textOrDigits, nickname: text })),
    }),
  },
} as const satisfies Operations;

export type Net123ApiService = Service<typeof operations>;

export const isSuccess = ({ code }: { code: number | null }) => code === 0 || code === 200;
