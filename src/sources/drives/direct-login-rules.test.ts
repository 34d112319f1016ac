import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { AppUserIdManager } from '../../app/app-user-id-manager';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { MediaSourceAvailabilityService } from '../accounts/media-source-availability-service';
import type { SourceDriver } from '../source-driver';
import { startDrives, type TestDrives } from '../testing/drive-fixture';

const drives = [
  {
    type: 'aliyun',
    api: 'aliyunApiAddress',
    /** May be asked at any pace. */
    question: '/adrive/v1.0/openFile/get',
    fileId: '1234567:root',
    renewal: '/oauth/access_token',
    refused: '阿里云账号更新失败，请重新登录',
  },
  {
    type: 'baidu',
    api: 'baiduApiAddress',
    question: '/rest/2.0/xpan/file',
    fileId: '/电影',
    renewal: '/oauth/2.0/token',
    refused: '百度网盘账号更新失败，请重新登录',
  },
] as const;
type Drive = (typeof drives)[number];
const copies = { path: '/mediaplay/user/addResourceLibraryAccount' };

let at: TestDrives;
beforeAll(async () => {
  at = await startDrives();
});
afterAll(() => at.close());
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  dialogHost.toasts = [];
});

const ask = (source: SourceDriver, { fileId }: Drive) =>
  source.isGone({ path: '', thirdPartId: fileId, connectionId: null });

/** Signed in, with a question that three callers ask at once while the token has expired. */
async function meetExpiry(drive: Drive) {
  const source = await at.signIn(drive.type);
  const api = at.control(drive.api);
  await api.forgetRequests();
  await api.setFault({ path: drive.question, expired: true, times: 3 });
  const login = at.repository.driveLogin(drive.type);
  const old = (await login.get())!;
  const answers = () => Promise.allSettled([1, 2, 3].map(() => ask(source, drive)));
  return { source, api, login, old, answers };
}

/** As the backend knows it from one of the user's phones. */
async function shareLogin({ type }: Drive, access_token: string, refresh_token: string) {
  const appUserId = (await AppUserIdManager.getAppUserIdByType(type))!;
  const configInfo = JSON.stringify({ access_token, refresh_token, expires_in: 60 });
  await at.backend.addResourceLibraryAccount({ type, appUserId, configInfo });
}
const toasts = () => dialogHost.toasts.map(({ text }) => text);

test.each(drives)('$type: one renewal at the drive serves all, and the backend', async (drive) => {
  const { api, login, old, answers } = await meetExpiry(drive);
  const backend = at.control('mediaApiAddress');
  await backend.forgetRequests();
  expect(await answers()).toEqual(Array(3).fill({ status: 'fulfilled', value: false }));
  expect(await api.requests({ path: drive.renewal })).toHaveLength(1);
  const { accessToken, refreshToken } = (await login.get())!;
  expect([accessToken, refreshToken]).not.toContain(old.accessToken);
  const [copy] = await backend.waitFor(copies);
  expect(JSON.parse(copy!.body)).toMatchObject({
    type: drive.type,
    configInfo: expect.stringContaining(refreshToken),
  });
  expect(toasts()).toEqual([]);
});

test.each(drives)('$type: a login that the backend has not taken yet holds', async (drive) => {
  const { source, answers } = await meetExpiry(drive);
  const backend = at.control('mediaApiAddress');
  await backend.setFault({ ...copies, status: 503 });
  expect(await answers()).toEqual(Array(3).fill({ status: 'fulfilled', value: false }));
  expect(await ask(source, drive)).toBe(false);
  await backend.clearFaults();
});

test.each(drives)('$type: a refused renewal is said once', async (drive) => {
  const { source, api, login, old, answers } = await meetExpiry(drive);
  await login.save(old.accessToken, 'used up', 60);
  await shareLogin(drive, old.accessToken, 'used up');
  expect((await answers()).map(({ status }) => status)).toEqual(Array(3).fill('rejected'));
  expect(await login.get()).toBeNull();
  await expect(ask(source, drive)).rejects.toMatchObject({ kind: 'signedOut' });
  expect(toasts()).toEqual([drive.refused]);
  expect(await api.requests({ path: drive.renewal })).toHaveLength(1);
  expect(await AppUserIdManager.getAppUserIdByType(drive.type)).toBeTruthy();
});

/** This phone's login has ended, because another one has renewed it. Answers the new one. */
async function renewElsewhere(drive: Drive) {
  const source = await at.signIn(drive.type);
  const api = at.control(drive.api);
  await api.forgetRequests();
  const login = at.repository.driveLogin(drive.type);
  const newer = (await login.get())!;
  await login.save('ended', 'used up by the other phone', 60);
  const answers = () => Promise.all([1, 2, 3].map(() => ask(source, drive)));
  const renewals = async () => (await api.requests({ path: drive.renewal })).length;
  return { login, newer, answers, renewals };
}
const looks = { path: '/mediaplay/user/getUserInfo' };

test.each(drives)('$type: the login of another phone is used as it is', async (drive) => {
  const { login, newer, answers, renewals } = await renewElsewhere(drive);
  expect(await answers()).toEqual([false, false, false]);
  expect((await login.get())?.refreshToken).toBe(newer.refreshToken);
  expect([await renewals(), toasts()]).toEqual([1, []]);
});

test.each(drives)(
  '$type: another phone has renewed the login long ago, and this one goes on',
  async (drive) => {
    const { newer, answers, renewals } = await renewElsewhere(drive);
    await shareLogin(drive, 'expired since', newer.refreshToken);
    const backend = at.control('mediaApiAddress');
    await backend.forgetRequests();
    expect(await answers()).toEqual([false, false, false]);
    expect([await renewals(), toasts()]).toEqual([2, []]);
    expect(await backend.waitFor(copies)).toHaveLength(1);
  },
);

test.each(drives)('$type: another phone renews the login at the same moment', async (drive) => {
  const { newer, answers } = await renewElsewhere(drive);
  await shareLogin(drive, 'ended', 'used up by the other phone');
  const look = at.backend.getUserInfo;
  vi.spyOn(at.backend, 'getUserInfo').mockImplementationOnce(async () => {
    const answer = await look();
    await shareLogin(drive, newer.accessToken, newer.refreshToken);
    return answer;
  });
  expect([await answers(), toasts()]).toEqual([[false, false, false], []]);
});

test.each(drives)('$type: a look for a newer login that fails ends none', async (drive) => {
  const { login, answers } = await renewElsewhere(drive);
  const backend = at.control('mediaApiAddress');
  for (const fault of [{ cut: true }, { code: 500, msg: '系统繁忙' }]) {
    await backend.setFault({ ...looks, ...fault });
    await expect(answers()).rejects.toMatchObject({ kind: 'unreachable' });
    await backend.clearFaults();
    expect([(await login.get())?.accessToken, toasts()]).toEqual(['ended', []]);
  }
  expect(await answers()).toEqual([false, false, false]);
});

test('refusals without a reason, and other codes', async () => {
  const aliyun = await meetExpiry(drives[0]);
  await aliyun.api.clearFaults();
  const body = { code: 'PermissionDenied', message: '' };
  await aliyun.api.setFault({ path: drives[0].question, status: 401, body, times: 1 });
  await expect(ask(aliyun.source, drives[0])).rejects.toMatchObject({ kind: 'signedOut' });
  expect([await aliyun.login.get(), toasts()]).toEqual([null, []]);

  const baidu = await meetExpiry(drives[1]);
  await baidu.api.clearFaults();
  for (const body of [{ errno: 111 }, { error_code: 20017, error_msg: '' }, { errno: 31045 }]) {
    await baidu.api.setFault({ path: drives[1].question, body, times: 1 });
    expect(await ask(baidu.source, drives[1])).toBe(false);
  }
  expect(await baidu.api.requests({ path: drives[1].renewal })).toHaveLength(3);
});

test.each(drives)('$type: the drive tells whether it can be used', async ({ type, api }) => {
  const { repository, backend, host, sources } = at;
  const webDav = { testConnection: async () => false };
  const { network } = host;
  const service = new MediaSourceAvailabilityService(repository, backend, network, webDav, sources);
  const check = { aliyun: service.checkAliyun, baidu: service.checkBaidu }[type];
  await at.signIn(type);
  expect(await check()).toBe(true);
  const account = { path: type === 'aliyun' ? '/adrive/*' : '/rest/*', times: 1 };
  await at.control(api).setFault({ ...account, status: 500 });
  expect(await check()).toBe(false);
  await at.control(api).setFault({ ...account, cut: true });
  expect(await check()).toBeNull();
  await repository.driveLogin(type).delete();
  expect(await check()).toBe(false);
});

test.each(drives)('$type: a login server that is down ends no login', async (drive) => {
  const { source, api, login, old, answers } = await meetExpiry(drive);
  await api.setFault({ path: drive.renewal, status: 502 });
  const failure = { status: 'rejected', reason: { kind: 'unreachable' } };
  expect(await answers()).toMatchObject(Array(3).fill(failure));
  expect([await login.get(), toasts()]).toEqual([old, []]);
  await api.clearFaults();
  // The user taps again, and the drive is there at once.
  await api.setFault({ path: drive.question, expired: true, times: 1 });
  expect(await ask(source, drive)).toBe(false);
  expect((await login.get())!.accessToken).not.toBe(old.accessToken);
});
