/*
 * Describes the account API, from captcha and logins to the user's details and the start report,
 * and builds a typed service from it. The operation table is the single source: `Service` derives
 * the method types from it and createService makes the working object. A new request therefore
 * needs an entry in the table and no method of its own. The readers and bodies come mostly from
 * the account records.
 */
import { token } from '../app/locator';
import type { HttpClient } from '../base/http/http-client';
import { createService, type Operations, type Service } from '../base/http/operation';
import { flag, integer, type RecordOf, record, text } from '../base/json-readers';
import {
  loginBody,
  loginLimitResp,
  loginRequestInfo,
  oneKeyLoginRequestBody,
  refreshTokenResp,
  scanCodeBody,
  updateUserInfoBody,
  userResp,
  wechatBindingResp,
  wechatRequestBody,
} from './account-records';
import { baseResponseInfo } from './envelope';

/**
 * The body of appReport. ReportUtils fills in every field, with empty texts for what it does not
 * have.
 */
export const appStartReportData = record({
  appName: text,
  clientId: text,
  clientIp: text,
  clientType: text,
  clientVersion: text,
  createTime: integer,
  dataId: text,
  devTenantId: text,
  userId: text,
  showType: flag,
});
export type AppStartReportData = RecordOf<typeof appStartReportData>;

const center = '/tarnwickNorthbound/v1';
/**
 * The bare path, without the fixed `scope` and `grant_type` that the refreshToken entry appends.
 * Code that compares a request with it has to allow for that query.
 */
export const REFRESH_TOKEN_PATH = `${center}/user/refreshToken`;

/**
 * `as const` keeps the names and parameters as literal types, from which the service's type is
 * built; `satisfies` checks the entries without widening them.
 */
const accountApiOperations = {
  getCaptcha: {
    method: 'POST',
    path: `${center}/user/captcha`,
    body: loginBody,
    answer: loginLimitResp,
  },
  phoneCaptchaLogin: {
    method: 'POST',
    path: `${center}/user/login`,
    body: loginRequestInfo,
    answer: refreshTokenResp,
  },
  oneClickLogin: {
    method: 'POST',
    path: `${center}/user/oneClickLogin`,
    body: oneKeyLoginRequestBody,
    answer: refreshTokenResp,
  },
  wechatLoginBinding: {
    method: 'POST',
    path: `${center}/weChat/login`,
    body: wechatRequestBody,
    answer: wechatBindingResp,
  },
  refreshToken: {
    method: 'POST',
    path: `${REFRESH_TOKEN_PATH}?scope=all&grant_type=refresh_token`,
    query: ['refresh_token', 'devTenantId'],
    answer: refreshTokenResp,
  },
  requestAccountDetail: {
    method: 'GET',
    path: `${center}/user/consumerUserDetailId`,
    answer: userResp,
  },
  updateUserInfo: {
    method: 'PUT',
    path: `${center}/user/appUserUpdate`,
    body: updateUserInfoBody,
    answer: baseResponseInfo,
  },
  unregister: { method: 'POST', path: `${center}/user/unregister`, answer: baseResponseInfo },
  /** Logs a television in. */
  scanningCodeLogin: {
    method: 'POST',
    path: `${center}/zelMovie/scanningCodeLogin`,
    body: scanCodeBody,
    answer: baseResponseInfo,
  },
  appReport: {
    method: 'POST',
    path: '/tarnwickOperation/v1/app/report',
    body: appStartReportData,
    headers: ['sign?'],
    answer: baseResponseInfo,
  },
} as const satisfies Operations;

/**
 * The interface and the constant below share a name on purpose of use: in a type position it means
 * the service, and as a value it is the token for the locator.
 */
export interface UserApiService extends Service<typeof accountApiOperations> {}
export const UserApiService = token<UserApiService>('UserApiService');

export function createUserApiService(client: HttpClient, address: string): UserApiService {
  return createService(accountApiOperations, client, address);
}
