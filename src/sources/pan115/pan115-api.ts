import type { Operations, Service } from '../../base/http/operation';
import {
  flag,
  from,
  integer,
  lenientList,
  list,
  objectOrNothing,
  orElse,
  type Reader,
  type RecordOf,
  real,
  record,
  text,
  textOrDigits,
  truncated,
} from '../../base/json-readers';

/** The 115 drive's API, as far as its answers are used. */

const envelope = { state: orElse(flag, false), code: integer, message: text };

/** One entry of a folder. */
const fileItem = record({
  fid: textOrDigits,
  /** The name. */
  fn: orElse(text, ''),
  /** "0" is a folder, "1" a file. */
  fc: text,
  /** 1 for a video. */
  isv: integer,
  /** The ending of the name. */
  ico: text,
  /** In bytes. */
  fs: integer,
  /** In seconds since 1970. */
  uppt: integer,
  /** In seconds. */
  play_long: orElse(real, 0),
});
export type FileItem = RecordOf<typeof fileItem>;

const fileDetail = objectOrNothing(
  record({
    file_name: text,
    pick_code: text,
    /** The folders around it, the outermost first. */
    paths: lenientList(record({ file_id: textOrDigits })),
  }),
);

const download = record({ url: objectOrNothing(record({ url: text })) });

/** Members under the ids of files; whoever asks for one file takes the first. */
const firstDownload: Reader<RecordOf<typeof download> | null> = (value) => {
  const [first] = Object.values(objectOrNothing((members) => members)(value) ?? {});
  return objectOrNothing(download)(first);
};

const streams = record({
  file_name: text,
  video_url: lenientList(
    record({
      url: text,
      width: truncated,
      height: truncated,
      definition: truncated,
      definition_n: truncated,
      title: from(['title', 'desc'], text),
    }),
  ),
  multitrack_list: lenientList(record({ title: text })),
});

export const operations = {
  getFileList: {
    method: 'GET',
    path: '/open/ufile/files',
    query: ['cid', 'offset', 'limit', 'o', 'asc', 'show_dir', 'code', 'custom_order?'],
    fixed: { rc: 0 },
    answer: record({ ...envelope, data: list(fileItem) }),
  },
  getFileInfo: {
    method: 'GET',
    path: '/open/folder/get_info',
    query: ['file_id'],
    answer: record({
      ...envelope,
      data: fileDetail,
      /** Of a missing file the drive says so, or gives an empty list in place of its record. */
      isNoFile: from(['data'], (data) => Array.isArray(data) && data.length === 0),
    }),
  },
  getFileDownloadUrl: {
    method: 'POST',
    repeatable: true,
    path: '/open/ufile/downurl',
    form: ['pick_code'],
    answer: record({ ...envelope, data: firstDownload }),
  },
  /** The smaller versions that the drive has made of a video. */
  getPlayUrl: {
    method: 'GET',
    path: '/open/video/play',
    query: ['pick_code'],
    answer: record({ ...envelope, data: objectOrNothing(streams) }),
  },
  getUserInfo: {
    method: 'GET',
    path: '/open/user/info',
    answer: record({
      ...envelope,
      data: objectOrNothing(record({ user_id: textOrDigits, user_name: text })),
    }),
  },
} as const satisfies Operations;

export type Net115ApiService = Service<typeof operations>;
