/*
 * Describes what the account API takes and answers, as tables of keys from which both the JSON
 * conversion and the TypeScript types come. The `new…` functions at the end build request bodies:
 * they add the settings and fixed codes, so that callers give only what differs from login to
 * login. Answers wrap their record in the loose envelope with an optional `data`, and text fields
 * may be null, so whoever reads a token has to check both before using it.
 */
import {
  anything,
  from,
  integer,
  list,
  optional,
  type RecordOf,
  record,
  text,
} from '../base/json-readers';
import { setting } from '../base/settings';
import { looseEnvelope } from './envelope';

/** What the account API calls this app. */
export const APP_NAME = 'WeiMoLaAPP';
const PHONE_CODE = '86';
const COUNTRY_CODE = 'CN';

export const loginBody = record({ phone: text, devTenantId: text });
export type LoginBody = RecordOf<typeof loginBody>;

/**
 * Property names double as the JSON names unless `from` gives another, which is why `grant_type`
 * keeps its underscore here.
 */
export const loginRequestInfo = record({
  phoneCode: text,
  phone: text,
  grant_type: text,
  captcha: text,
  scope: text,
  devTenantIds: list(text),
  tenantIdList: list(text),
});
export type LoginRequestInfo = RecordOf<typeof loginRequestInfo>;

export const oneKeyLoginRequestBody = record({
  devTenantId: text,
  oneClickLoginAccessToken: text,
  phone: text,
  phoneCode: text,
  countryCode: text,
});
export type OneKeyLoginRequestBody = RecordOf<typeof oneKeyLoginRequestBody>;

/**
 * A plain object and not yet a record, so that the login and the binding can both spread it; a key
 * added here goes into both bodies.
 */
const wechatLoginKeys = {
  appKey: text,
  code: text,
  devTenantId: text,
  wechatOpenid: text,
  countryCode: text,
};
const wechatLoginBody = record(wechatLoginKeys);
const wechatBindingBody = record({
  ...wechatLoginKeys,
  phone: text,
  captcha: text,
  phoneCode: text,
});
export type WechatLoginRequestBody = RecordOf<typeof wechatLoginBody>;
export type WechatBindingRequestBody = RecordOf<typeof wechatBindingBody>;

/** A login has five keys, a binding the same and three more. */
export const wechatRequestBody = {
  // The choice hangs on the key being there, not on its value: a body with `phone: null` is still
  // written as a binding. A login body must therefore not have a `phone` key at all.
  write: (body: WechatLoginRequestBody | WechatBindingRequestBody) =>
    'phone' in body ? wechatBindingBody.write(body) : wechatLoginBody.write(body),
};

export const updateUserInfoBody = record({ nickName: text, userEmail: text });
export type UpdateUserInfoBody = RecordOf<typeof updateUserInfoBody>;

export const scanCodeBody = record({
  requestCode: text,
  publicCloudClientSecret: text,
  devTenantId: text,
});
export type ScanCodeBody = RecordOf<typeof scanCodeBody>;

/**
 * Shared by the token answer, the WeChat answer and the log text. `from` names the JSON key where
 * it differs: `access_token` in the answer becomes `accessToken` here. A field added to this table
 * also appears in log lines unless `HIDDEN` names it.
 */
const refreshTokenKeys = {
  accessToken: from('access_token', text),
  tokenType: from('token_type', text),
  refreshToken: from('refresh_token', text),
  expiresIn: from('expires_in', integer),
  scope: text,
  license: text,
  userId: from('user_id', text),
  userName: from('user_name', text),
  nickName: from('nick_name', text),
  avatar: text,
  deptId: from('dept_id', text),
  clientId: from('client_id', text),
  account: text,
  jti: text,
  openId: from('open_id', text),
  phone: text,
  tenantId: from('tenant_id', list(anything)),
  roleName: from('role_name', list(anything)),
  roleId: from('role_id', list(anything)),
  loginLimitTime: from('expireTime', text),
  authCode: text,
};

/** The account token: what every login and each renewal answers. */
const refreshTokenInfo = record(refreshTokenKeys);
export type RefreshTokenInfo = RecordOf<typeof refreshTokenInfo>;
/**
 * `data` may be missing, as in an answer that has only a code; the renewal in `accountTokenRules`
 * counts that as failed and keeps the stored token.
 */
export const refreshTokenResp = record({ ...looseEnvelope, data: optional(refreshTokenInfo) });
export type RefreshTokenResp = RecordOf<typeof refreshTokenResp>;

/**
 * Property names, not JSON names, because they are compared with the keys of `refreshTokenKeys`:
 * `access_token` in this set would hide nothing.
 */
const HIDDEN = new Set(['accessToken', 'refreshToken', 'authCode']);

/** For log lines: every field but those that would let somebody in. */
export function refreshTokenText(info: RefreshTokenInfo): string {
  // The names come from the table and not from `info`, so extra fields of a WeChat answer, such as
  // `unionid`, are not written. Of the 21 names in the table 18 remain.
  const fields = Object.keys(refreshTokenKeys).filter((name) => !HIDDEN.has(name));
  const values = fields.map((name) => `${name}: ${info[name as keyof RefreshTokenInfo]}`);
  return `RefreshTokenInfo{${values.join(', ')}}`;
}

/**
 * The answer to a WeChat login. With an `openid` there is no token yet: the login must first be
 * bound to a phone number.
 */
const wechatBindingInfo = record({ ...refreshTokenKeys, openid: text, unionid: text });
export type WechatBindingInfo = RecordOf<typeof wechatBindingInfo>;
/**
 * This record has both `openid` and `openId`, read from the keys `openid` and `open_id`. The
 * binding is built with the first.
 */
export const wechatBindingResp = record({ ...looseEnvelope, data: optional(wechatBindingInfo) });
export type WechatBindingResp = RecordOf<typeof wechatBindingResp>;

/**
 * `expireTime` keeps its JSON name here, while the account token reads a key of the same name as
 * `loginLimitTime`.
 */
export const loginLimitResp = record({
  ...looseEnvelope,
  data: optional(record({ expireTime: text })),
});
export type LoginLimitResp = RecordOf<typeof loginLimitResp>;

const centerUserInfo = record({ nickName: text, userName: text, phone: text });
export type CenterUserInfo = RecordOf<typeof centerUserInfo>;
export const userResp = record({ ...looseEnvelope, data: optional(centerUserInfo) });
export type UserResp = RecordOf<typeof userResp>;

/** Asks for the SMS code of this phone number. */
export function newLoginBody(phone: string): LoginBody {
  return { phone, devTenantId: setting('tenantId') };
}

export function newLoginRequestInfo(captcha: string, phone: string): LoginRequestInfo {
  // Both lists below are this one array, so a change in place to one would show in the other.
  const tenants = [setting('tenantId')];
  return {
    phoneCode: PHONE_CODE,
    phone,
    grant_type: 'password',
    captcha,
    scope: 'all',
    devTenantIds: tenants,
    tenantIdList: tenants,
  };
}

/** `token`: what the host got from the phone's carrier. */
export function newOneKeyLoginRequestBody(token: string): OneKeyLoginRequestBody {
  // The app passes on only the carrier's token and no number, hence the null `phone`.
  return {
    devTenantId: setting('tenantId'),
    oneClickLoginAccessToken: token,
    phone: null,
    phoneCode: PHONE_CODE,
    countryCode: COUNTRY_CODE,
  };
}

export function newWechatLoginRequestBody(code: string): WechatLoginRequestBody {
  return {
    appKey: APP_NAME,
    code,
    devTenantId: setting('tenantId'),
    wechatOpenid: null,
    countryCode: COUNTRY_CODE,
  };
}

/**
 * The second step of a WeChat login: `openid` comes from the answer to the first, and `captcha` is
 * the SMS code sent to `phone`.
 */
export function newWechatBindingRequestBody(binding: {
  code: string;
  openid: string;
  phone: string;
  captcha: string;
}): WechatBindingRequestBody {
  // The spread must come first: it brings `wechatOpenid: null`, which the next line replaces. The
  // added `phone` key is what makes `wechatRequestBody` write all eight keys.
  return {
    ...newWechatLoginRequestBody(binding.code),
    wechatOpenid: binding.openid,
    phone: binding.phone,
    captcha: binding.captcha,
    phoneCode: PHONE_CODE,
  };
}

/** `requestCode`: the content of the QR code on the television. */
export function newScanCodeBody(requestCode: string): ScanCodeBody {
  return {
    requestCode,
    publicCloudClientSecret: setting('scanCodeClientSecret'),
    devTenantId: setting('tenantId'),
  };
}
