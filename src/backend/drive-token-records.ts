import { integer, optional, type RecordOf, record, text, truncated } from '../base/json-readers';
import { looseEnvelope } from './envelope';

/** Token answers of the cloud drives, as the drives send them and the backend passes them on. */

export const refreshToken115Data = record({
  access_token: text,
  refresh_token: text,
  expires_in: integer,
});
export type RefreshToken115Data = RecordOf<typeof refreshToken115Data>;

/** Success is `state` 1 with `code` 0. */
export const refreshToken115Resp = record({
  state: integer,
  code: integer,
  message: text,
  data: optional(refreshToken115Data),
  error: text,
  errno: integer,
});
export type RefreshToken115Resp = RecordOf<typeof refreshToken115Resp>;

/** For the Guangya drive `data` is a token itself: read it from the HTTP answer's body. */
export const refreshAccountTokenResp = record({
  ...looseEnvelope,
  data: optional(refreshToken115Resp),
});
export type RefreshAccountTokenResp = RecordOf<typeof refreshAccountTokenResp>;

export const guangyaTokenResp = record({
  token_type: text,
  access_token: text,
  refresh_token: text,
  expires_in: integer,
  sub: text,
  error: text,
  error_description: text,
});
export type GuangyaTokenResp = RecordOf<typeof guangyaTokenResp>;

export const aliyunTokenResp = record({
  access_token: text,
  expires_in: truncated,
  refresh_token: text,
  token_type: text,
  scope: text,
});
export type AliyunTokenResp = RecordOf<typeof aliyunTokenResp>;

export const baiduTokenResp = record({
  access_token: text,
  expires_in: truncated,
  refresh_token: text,
  scope: text,
  session_key: text,
  session_secret: text,
});
export type BaiduTokenResp = RecordOf<typeof baiduTokenResp>;
