import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { zipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { standinSettings } from '../../host/settings';
import { type Standins, startStandins } from '../index';
import { md5, signatureOf } from './checks';
import { signed, TestPhone } from './test-phone';

const dataFolder = mkdtempSync(join(tmpdir(), 'standins-'));
const lines: string[] = [];
const start = () => startStandins({ dataFolder, say: (line) => lines.push(line) });
const tenant = standinSettings.tenantId;
let standins: Standins;

beforeAll(async () => {
  standins = await start();
});
afterAll(async () => {
  await standins.close();
  rmSync(dataFolder, { recursive: true });
});

const user = '/tarnwickNorthbound/v1/user/';

test('lets in only requests that are signed and carry the right credential', async () => {
  const phone = new TestPhone(standins.settings);
  await phone.loginByOneClick();
  const detail = (headers?: Record<string, string>) =>
    phone.account('GET', `${user}consumerUserDetailId`, undefined, headers);

  expect(await detail()).toMatchObject({ status: 200, code: 200, data: { nickName: '影迷1234' } });
  const refusals = [
    { ...signed(), scSign: signed('1700000000000').scSign! },
    { ...signed(), requestId: md5('1') },
    { ...signed(), appKey: '00000000' },
    {},
    { ...signed(), authorization: `Basic ${standinSettings.scanLoginCredential}` },
  ];
  const statuses = await Promise.all(
    refusals.map(async (headers) => (await detail(headers)).status),
  );
  expect(statuses).toEqual([403, 403, 403, 403, 401]);
});

test('gives each refresh token out once and takes the old access token back', async () => {
  const phone = new TestPhone(standins.settings);
  await phone.loginByOneClick();
  const { accessToken, refreshToken } = phone;
  const userInfo = () => phone.media('POST', 'user/getUserInfo');

  expect(await userInfo()).toMatchObject({ code: 200 });
  expect(await phone.renew()).toMatchObject({ status: 200, code: 200 });
  expect(await userInfo()).toMatchObject({ code: 200 });
  expect(await phone.renew(refreshToken)).toMatchObject({ status: 400, data: null });

  phone.accessToken = accessToken;
  expect(await userInfo()).toMatchObject({ status: 200, code: 401 });
});

test('logs in by SMS code, once per code, and refuses blocked accounts', async () => {
  const phone = new TestPhone(standins.settings);
  const login = async (number: string, code?: string) => {
    await phone.account('POST', `${user}captcha`, { phone: number, devTenantId: tenant });
    return phone.account('POST', `${user}login`, {
      phone: number,
      captcha: code ?? lines.at(-1)!.slice(-6),
      grant_type: 'password',
      scope: 'all',
      devTenantIds: [tenant],
      tenantIdList: [tenant],
    });
  };
  expect(await login('13912345678')).toMatchObject({ code: 200, data: { phone: '13912345678' } });
  expect(await login('13912345678', '12345')).toMatchObject({ status: 200, code: 400, data: null });
  expect(await login('13900000000')).toMatchObject({ code: 400, data: null });
});

test('binds a WeChat account to a phone number and knows it the next time', async () => {
  const phone = new TestPhone(standins.settings);
  const wechat = (body: object) =>
    phone.account('POST', '/tarnwickNorthbound/v1/weChat/login', {
      appKey: 'WeiMoLaAPP',
      devTenantId: tenant,
      ...body,
    });
  const { openid, access_token } = (await wechat({ code: 'mei-1' })).data;
  expect(openid).toBeTruthy();
  expect(access_token).toBeUndefined();

  await phone.account('POST', `${user}captcha`, { phone: '13711112222', devTenantId: tenant });
  const captcha = lines.at(-1)!.slice(-6);
  const binding = { code: 'mei-1', wechatOpenid: openid, phone: '13711112222', captcha };
  expect(await wechat(binding)).toMatchObject({ code: 200, data: { phone: '13711112222' } });
  expect((await wechat({ code: 'mei-2' })).data).toMatchObject({
    openid: '',
    phone: '13711112222',
  });
  expect(await wechat({ code: 'mei-2' })).toMatchObject({ code: 400 });
});

test('remembers tokens, sources and devices over a restart', async () => {
  const phone = new TestPhone(standins.settings);
  await phone.loginByOneClick('13655556666');
  await phone.media('POST', 'user/addResourceLibraryAccount', {
    accountName: '书房',
    configInfo: '{"ip":"10.0.0.2"}',
    type: 'samba',
    appUserId: 'share-1',
  });
  const device = { deviceKey: 'key-1', deviceName: 'Phone', deviceType: 'phone' };
  await phone.media('POST', 'device-login/report', device);
  await phone.media('POST', 'device-login/logout', { deviceKey: 'key-1' });

  await standins.close();
  standins = await start();
  const later = new TestPhone(standins.settings);
  later.accessToken = phone.accessToken;
  const info = await later.media('POST', 'user/getUserInfo');
  expect(info.data.accounts).toMatchObject([
    { type: 'samba', accountInfoList: [{ accountName: '书房', appUserId: 'share-1' }] },
  ]);
  // All 19 digits are there, as a number.
  expect(info.text).toMatch(/"userId":1\d{18}[,}]/);
  expect(await later.media('GET', 'device-login/detail?deviceKey=key-1')).toMatchObject({
    data: { deleteFlag: 1 },
  });
  expect((await later.media('GET', 'device-login/list')).data).toEqual([]);
});

test('takes a signed log archive and refuses one that was changed', async () => {
  const upload = async (archive: Uint8Array<ArrayBuffer>, signedArchive = archive) => {
    const fields = { appKey: standinSettings.logAppKey, deviceNo: '', md5: md5(signedArchive) };
    const form = new FormData();
    for (const [name, value] of Object.entries(fields)) form.append(name, value);
    form.append('phoneNumber', '13912345678');
    form.append('logFile', new Blob([archive]), 'upload.zip');
    const sign = signatureOf(fields, standinSettings.signSalt);
    const address = `${standins.settings.logServerAddress}/monitor/api/uploadLogManually`;
    return (await fetch(`${address}?sign=${sign}`, { method: 'POST', body: form })).status;
  };
  const archive = zipSync({ 'sub/b.log': new TextEncoder().encode('line') });
  expect(await upload(archive)).toBe(200);
  expect(await upload(zipSync({}), archive)).toBe(400);
  const kept = await (await fetch(`${standins.settings.logServerAddress}/standin/logs`)).json();
  expect(kept).toMatchObject([{ entries: [{ name: 'sub/b.log', size: 4 }] }]);
});
