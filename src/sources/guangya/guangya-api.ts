import { guangyaTokenResp } from '../../backend/drive-token-records';
import type { Operations, Service } from '../../base/http/operation';
import {
  integer,
  lenientText,
  list,
  objectOrNothing,
  objectsOrNothing,
  orElse,
  type Reader,
  type RecordOf,
  record,
  text,
  truncated,
} from '../../base/json-readers';

/** The Guangya drive's two APIs, as far as their answers are used. */

/** One entry of a folder. Ids come as texts or numbers. */
const guangyaFileItem = record({
  fileId: lenientText,
  fileName: orElse(text, ''),
  /** In bytes. */
  fileSize: integer,
  /** Names the playable form of a video; the drive spells it in two ways. */
  bizId: lenientText,
  biziId: lenientText,
  parentId: lenientText,
  /** The media type. */
  mineType: text,
  /** 2 for a video, 3 for a song. */
  fileType: integer,
  /** 2 for a folder. */
  resType: integer,
  /** In seconds since 1970. */
  ctime: integer,
});
export type GuangyaFileItem = RecordOf<typeof guangyaFileItem>;

/** How a video looks in the form that is made for playing. */
const videoInfo = record({
  resolutionName: text,
  resolution: objectOrNothing(record({ width: truncated, height: truncated })),
});

const envelope = <T>(data: Reader<T>) =>
  record({ code: integer, msg: text, data: objectOrNothing(data) });
const signedAddress = envelope(record({ signedURL: text }));

export const operations = {
  getFileList: {
    method: 'GET',
    path: '/openapi/v1/file/get_file_list',
    query: ['parentId?', 'page', 'pageSize', 'orderBy', 'sortType'],
    answer: envelope(record({ list: objectsOrNothing(guangyaFileItem) })),
  },
  getFileDetail: {
    method: 'GET',
    path: '/openapi/v1/file/get_file_detail',
    query: ['fileId'],
    answer: envelope(
      record({
        fileInfo: objectOrNothing(guangyaFileItem),
        videoResource: list(record({ bizId: lenientText, info: objectOrNothing(videoInfo) })),
      }),
    ),
  },
  getVodDownloadUrl: {
    method: 'GET',
    path: '/openapi/v1/file/get_vod_download_url',
    query: ['fileId', 'bizId'],
    answer: signedAddress,
  },
  getResDownloadUrl: {
    method: 'GET',
    path: '/openapi/v1/file/get_res_download_url',
    query: ['fileId'],
    answer: signedAddress,
  },
  getUserInfo: {
    method: 'GET',
    path: '/openapi/v1/user/get_user_info',
    answer: envelope(record({ userId: lenientText, nickName: text })),
  },
} as const satisfies Operations;

export type GuangyaApiService = Service<typeof operations>;

/** An answer may leave out its code, but one that brings nothing either says nothing at all. */
export const isSuccess = ({ code, data }: { code: number | null; data: unknown }) =>
  code === 0 || (code === null && data !== null);

const device = ['x-client-id', 'x-device-id', 'x-project-id'] as const;

/** Logins that are confirmed in the drive's own app. */
export const accountOperations = {
  createDeviceCode: {
    method: 'POST',
    path: '/v1/auth/device/code',
    headers: device,
    body: record({ scope: text, client_id: text, project_id: text }),
    answer: record({
      device_code: text,
      /** Both in seconds. */
      expires_in: integer,
      interval: integer,
      /** Where the user confirms the login. */
      verification_uri_complete: text,
    }),
  },
  pollToken: {
    method: 'POST',
    path: '/v1/auth/token',
    headers: device,
    body: record({ grant_type: text, device_code: text, client_id: text }),
    answer: guangyaTokenResp,
  },
} as const satisfies Operations;

export type UserGuangyaApiService = Service<typeof accountOperations>;
