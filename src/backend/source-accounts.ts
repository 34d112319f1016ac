/*
 * Describes the requests that fetch the user's information, store and delete copies of connected
 * sources, and collect the tokens after a drive's login. It holds only data: each entry names
 * method, path, parameters and the reader for the answer, and the media API's service turns the
 * entries into methods. A copy is sent as a body but deleted through query parameters, by
 * `appUserId` and `type` together or by `type` alone.
 */
import type { Operations } from '../base/http/operation';
import { type RecordOf, record, text } from '../base/json-readers';
import {
  aliyunTokenResp,
  baiduTokenResp,
  guangyaTokenResp,
  refreshAccountTokenResp,
  refreshToken115Data,
  refreshToken115Resp,
} from './drive-token-records';
import { baseResponseInfo } from './envelope';
import { userInfoResp } from './user-info';

/**
 * One connected source as the backend keeps it. `configInfo` is a JSON text with all that is needed
 * to use it again; `type` and `appUserId` together name the copy.
 */
const accountBody = record({
  accountName: text,
  configInfo: text,
  type: text,
  appUserId: text,
});
/**
 * Derived from the reader above, so a field added there appears in this type as well.
 */
export type AccountBody = RecordOf<typeof accountBody>;

/**
 * Prefix for the user's information, the stored copies and getAccountToken; the five token
 * requests after a login use the other one.
 */
const user = '/mediaplay/user';
/**
 * The requests under this prefix are GETs that state `repeatable: false`, while getUserInfo is a
 * POST that states true. The method therefore does not tell whether a request may be sent again,
 * and the flag has to be kept when an entry is copied or changed.
 */
const callBack = '/mediaplay/accountCallBack';

/** The user's information, copies of connected sources, and tokens of the drives' logins. */
export const sourceAccountOperations = {
  getUserInfo: {
    method: 'POST',
    repeatable: true,
    path: `${user}/getUserInfo`,
    answer: userInfoResp,
  },
  getAccountToken: {
    method: 'POST',
    path: `${user}/getAccountToken`,
    query: ['type', 'appUserId'],
    answer: refreshAccountTokenResp,
  },
  addResourceLibraryAccount: {
    method: 'POST',
    path: `${user}/addResourceLibraryAccount`,
    body: accountBody,
    answer: baseResponseInfo,
  },
  deleteResourceLibraryAccount: {
    method: 'POST',
    path: `${user}/deleteResourceLibraryAccount`,
    query: ['appUserId', 'type'],
    answer: baseResponseInfo,
  },
  deleteResourceLibraryAccountByType: {
    method: 'POST',
    path: `${user}/deleteResourceLibraryAccountByType`,
    query: ['type'],
    answer: baseResponseInfo,
  },
  get115AccessToken: {
    method: 'GET',
    repeatable: false,
    path: `${callBack}/115getAccessToken`,
    query: ['state', 'code'],
    answer: refreshToken115Resp,
  },
  get123AccessToken: {
    method: 'GET',
    repeatable: false,
    path: `${callBack}/_123GetAccessToken`,
    query: ['state', 'code'],
    answer: refreshToken115Data,
  },
  getGuangyaAccessToken: {
    method: 'GET',
    repeatable: false,
    path: `${callBack}/guangyaGetAccessToken`,
    query: ['state', 'deviceId'],
    answer: guangyaTokenResp,
  },
  getAliyunAccessToken: {
    method: 'GET',
    repeatable: false,
    path: `${callBack}/aliyunGetAccessToken`,
    query: ['state'],
    answer: aliyunTokenResp,
  },
  getBaiduAccessToken: {
    method: 'GET',
    repeatable: false,
    path: `${callBack}/baiduGetAccessToken`,
    query: ['state'],
    answer: baiduTokenResp,
  },
} as const satisfies Operations;
