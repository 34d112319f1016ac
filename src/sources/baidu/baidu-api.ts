import type { Operations, Service } from '../../base/http/operation';
import {
  integer,
  lenientReal,
  list,
  objectOrNothing,
  type RecordOf,
  record,
  text,
  textOrDigits,
  truncated,
} from '../../base/json-readers';

/**
 * The Baidu drive's API, as far as its answers are used. They succeed with `errno` 0; some failures
 * come as `error_code`. The client adds the access token to each query.
 */

const baiduFileItem = record({
  fs_id: textOrDigits,
  /** From the top of the drive. */
  path: text,
  server_filename: text,
  /** In bytes. */
  size: truncated,
  /** 1 for a folder. */
  isdir: truncated,
  /** 1 for a video, 2 for a song. */
  category: truncated,
  /** In seconds since 1970. */
  server_mtime: truncated,
});
export type BaiduFileItem = RecordOf<typeof baiduFileItem>;

/** One file as it is told when it is asked for. */
const baiduFileDetail = record({
  dlink: text,
  path: text,
  media_info: objectOrNothing(record({ width: lenientReal, height: lenientReal })),
});
export type BaiduFileDetail = RecordOf<typeof baiduFileDetail>;

const envelope = { errno: integer, error_code: integer };
export type BaiduAnswer = RecordOf<typeof baiduAnswer>;
const baiduAnswer = record(envelope);

export const operations = {
  getUserInfo: {
    method: 'GET',
    path: '/rest/2.0/xpan/nas',
    fixed: { method: 'uinfo' },
    answer: record({
      ...envelope,
      uk: textOrDigits,
      baidu_name: text,
      netdisk_name: text,
      vip_type: integer,
    }),
  },
  getFileList: {
    method: 'GET',
    path: '/rest/2.0/xpan/file',
    query: ['method', 'dir', 'order', 'desc', 'start', 'limit'],
    answer: record({ ...envelope, list: list(baiduFileItem) }),
  },
  getFileInfo: {
    method: 'GET',
    path: '/rest/2.0/xpan/multimedia',
    query: ['method', 'fsids', 'dlink', 'detail'],
    answer: record({ ...envelope, list: list(baiduFileDetail) }),
  },
} as const satisfies Operations;

export type BaiduApiService = Service<typeof operations>;
