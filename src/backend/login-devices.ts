/*
 * Declares the four backend calls about device logins as plain data: method, path, and the readers
 * for what is sent and answered. The record readers serve twice, once for checking JSON at run
 * time and once, through RecordOf, for the exported types, so a key changed in a reader changes
 * its type too. The two calls that change something answer with the common response alone, while
 * the list and the detail call add data to an envelope of their own.
 */
import type { Operations } from '../base/http/operation';
import {
  flag,
  from,
  integer,
  objectOrNothing,
  objectsOrNothing,
  type RecordOf,
  record,
  text,
} from '../base/json-readers';
import { baseResponseInfo } from './envelope';

const deviceLoginReportBody = record({
  deviceKey: text,
  deviceName: text,
  deviceType: text,
});
export type DeviceLoginReportBody = RecordOf<typeof deviceLoginReportBody>;

/**
 * The key alone picks the device to log out, so it has to be the one that deviceLoginReportBody
 * sent as deviceKey.
 */
const deviceLoginLogoutBody = record({ deviceKey: text });
export type DeviceLoginLogoutBody = RecordOf<typeof deviceLoginLogoutBody>;

const loginDeviceItem = record({
  deviceKey: text,
  deviceName: text,
  /** "phone", "box", or what other clients call themselves. */
  deviceType: text,
  region: text,
  city: text,
  lastLoginTime: text,
  /** 1 when the device's login was removed. */
  deleteFlag: integer,
});
export type LoginDeviceItem = RecordOf<typeof loginDeviceItem>;

/**
 * Spread into both answers below. The message may come under either key, with "message" tried
 * before "msg".
 */
const envelope = { code: integer, msg: from(['message', 'msg'], text), success: flag };

const deviceLoginListResp = record({
  ...envelope,
  data: objectsOrNothing(loginDeviceItem),
});
export type DeviceLoginListResp = RecordOf<typeof deviceLoginListResp>;

const deviceLoginDetailResp = record({
  ...envelope,
  data: objectOrNothing(loginDeviceItem),
});
export type DeviceLoginDetailResp = RecordOf<typeof deviceLoginDetailResp>;

/** The phones, boxes and computers on which the user's account is logged in. */
export const loginDeviceOperations = {
  reportDeviceLogin: {
    method: 'POST',
    path: '/mediaplay/device-login/report',
    body: deviceLoginReportBody,
    answer: baseResponseInfo,
  },
  deviceLoginList: {
    method: 'GET',
    path: '/mediaplay/device-login/list',
    answer: deviceLoginListResp,
  },
  deviceLoginDetail: {
    method: 'GET',
    path: '/mediaplay/device-login/detail',
    query: ['deviceKey'],
    answer: deviceLoginDetailResp,
  },
  logoutDeviceLogin: {
    method: 'POST',
    path: '/mediaplay/device-login/logout',
    body: deviceLoginLogoutBody,
    answer: baseResponseInfo,
  },
} as const satisfies Operations;
