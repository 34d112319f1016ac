/*
 * Runs the real clients against local servers: login, copies of accounts, removal of a device and
 * upload of logs. The servers start once and keep their state for the whole run, so each case uses
 * a phone number of its own. The host with its files is new for every case.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type Standins, startStandins } from '../../standins/index';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { newLoginBody, newLoginRequestInfo, newWechatLoginRequestBody } from './account-records';
import { createBackend } from './backend';
import { fetched, loggedIn, MemoryTokens } from './backend-fixture';

/** Through the whole client against servers that check what they get. */

const dataFolder = mkdtempSync(join(tmpdir(), 'backend-'));
/**
 * What the servers say; the SMS code is read from here.
 */
const lines: string[] = [];
let standins: Standins;
let host: MemoryHost;

beforeAll(async () => {
  standins = await startStandins({ dataFolder, say: (line) => lines.push(line) });
});
afterAll(async () => {
  // The servers work in the data folder, so they are closed before it is deleted.
  await standins.close();
  rmSync(dataFolder, { recursive: true });
});
beforeEach(() => {
  // A subfolder, and a name with a space and a Chinese character, to see that both survive in the
  // archive.
  const files = { '/storage/log/a.log': 'one', '/storage/log/sub/b 中.log': 'two' };
  // Built here and not at the top, because the settings exist only once the servers have started.
  host = new MemoryHost({ settings: standins.settings, http: fetched, files });
  setHost(host);
});

it('logs in by SMS code, and WeChat asks for a phone number first', async () => {
  const { apiRepository, userApi } = createBackend(new MemoryTokens());
  const captcha = await apiRepository.getCaptcha(newLoginBody('13911112222'));
  expect(captcha.data.code).toBe(200);
  // The last line ends with the six characters of the code, so it must be read before another
  // request makes the servers speak again.
  const code = lines.at(-1)!.slice(-6);
  const login = await userApi.phoneCaptchaLogin(newLoginRequestInfo(code, '13911112222'));
  expect(login.data).toMatchObject({ code: 200, data: { phone: '13911112222' } });
  const wechat = await apiRepository.wechatLoginBinding(newWechatLoginRequestBody('somebody'));
  // An `openid` says that this WeChat account is not bound to a phone number yet.
  expect(wechat.data.data?.openid).toBeTruthy();
});

it('keeps copies of source accounts, also after the token has expired', async () => {
  const { mediaApi, tokens } = await loggedIn('13911113333');
  // JSON as text within the JSON of the request; the quotation mark in the password shows that
  // both layers escape it properly.
  const configInfo = JSON.stringify({ id: '1', password: 'x"y' });
  const copy = { accountName: null, configInfo, type: 'samba', appUserId: '1' };
  await mediaApi.addResourceLibraryAccount(copy);

  // Only the access token is spoiled. The refresh token still works, so the next request has to
  // renew and save a new pair.
  tokens.row = { ...tokens.row!, accessToken: 'expired' };
  const { data } = await mediaApi.getUserInfo();
  expect(data.data?.accounts).toEqual([
    { type: 'samba', accountInfoList: [{ accountName: null, configInfo, appUserId: '1' }] },
  ]);
  expect(tokens.row.accessToken).not.toBe('expired');
  await mediaApi.deleteResourceLibraryAccount({ appUserId: '1', type: 'samba' });
  // An empty library may come as no list at all.
  expect((await mediaApi.getUserInfo()).data.data?.accounts ?? []).toEqual([]);
});

it('learns that this phone was removed elsewhere', async () => {
  const { mediaApi, deviceLogin } = await loggedIn('13911114444');
  // The phone has to be reported first: the checks that follow rely on its entry in the device
  // list.
  await deviceLogin.reportDeviceLogin();
  expect(await deviceLogin.isCurrentDeviceRemoved()).toBe(false);
  const { data } = await mediaApi.deviceLoginList();
  expect(data.data).toMatchObject([{ deviceName: 'Test phone', deviceType: 'phone' }]);
  // Removes the phone by its key, as another device would; the phone learns of it only by asking.
  await mediaApi.logoutDeviceLogin({ deviceKey: await deviceLogin.currentDeviceKey() });
  expect(await deviceLogin.isCurrentDeviceRemoved()).toBe(true);
});

it('sends logs as an archive that the server can check and open', async () => {
  const { apiRepository, currentUser, mediaApi } = await loggedIn('13911115555');
  // The upload takes the user name from `currentUser` and sends an empty one without it, while
  // `entriesOf` expects the name in the archive's fields.
  currentUser.info = (await mediaApi.getUserInfo()).data.data;
  const entriesOf = async (path: string) => {
    expect(await apiRepository.manuallyUploadLog(path)).toBe(true);
    const logs = await fetch(`${standins.settings.logServerAddress}/standin/logs`);
    // The server lists all archives so far; the last is the one just sent.
    const archives = (await logs.json()) as { fields: object; entries: { name: string }[] }[];
    expect(archives.at(-1)!.fields).toMatchObject({ phoneNumber: currentUser.info!.userName });
    return archives.at(-1)!.entries.map(({ name }) => name);
  };
  // Names are relative to the folder that was given, and a single file goes by its bare name. A
  // missing path still counts as sent, with an archive that has no entries.
  expect(await entriesOf('/storage/log')).toEqual(['a.log', 'sub/b 中.log']);
  expect(await entriesOf('/storage/log/a.log')).toEqual(['a.log']);
  expect(await entriesOf('/storage/missing')).toEqual([]);
  // The archive is packed into a temporary file, which must be gone after the uploads.
  expect(await host.files.exists('/temporary/upload.zip')).toBe(false);

  // With another salt the server refuses the signature, and the caller gets false instead of an
  // error.
  host.settings.signSalt = 'another';
  expect(await apiRepository.manuallyUploadLog('/storage/log')).toBe(false);
  expect(await apiRepository.manuallyUploadLog('')).toBe(false);
});
