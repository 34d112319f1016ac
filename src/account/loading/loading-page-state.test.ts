/*
 * Runs the start of the app against a faked host and backend and looks at the page it ends on. The
 * fixture holds the stored token row, the answers of the backend and the toasts, and a test sets
 * these before it calls `start`. The cases follow the order of the code: network, stored token,
 * one-click login of the carrier, and the session at the end.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { HostError } from '../../host/host';
import { AccountFixture, type Answers, login, user } from '../account-fixture';
import { LoadingPageState } from './loading-page-state';

let app: AccountFixture;
beforeEach(() => {
  app = new AccountFixture();
  // Without this flag `start` would open the consent dialog and wait there, and no login would be
  // checked.
  app.host.preferenceValues.set('has_agreed_to_privacy', true);
  vi.spyOn(console, 'error').mockReturnValue();
});

/** The host's one-click login gives this. */
function carrierGives(token: unknown): void {
  // Other methods of the channel get null.
  app.host.handle('velmora_player', (method) => (method === 'start_onekey_login' ? token : null));
}

const start = () => new LoadingPageState(app.services).start();
const tokenRow = { accessToken: 'a0', refreshToken: 'r0' };

test('a stored token leads to the main page', async () => {
  app.tokens.row = tokenRow;
  await start();
  expect(app.route).toMatchObject({ name: 'MainRoute', args: { userInfo: { userId: '7' } } });
  expect(app.user?.userId).toBe('7');
});

test('a silent backend keeps nobody on the first page, and takes no login', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Such a promise never settles, so only the time limit can end the wait.
  const silence = () => new Promise<never>(() => {});
  carrierGives('carrier-token');
  // The first round spends its ten seconds on the stored token; with no patience left the carrier
  // is not asked. The second has no token, so it logs in and then waits in vain for the user. Two
  // rounds therefore send one login.
  for (const row of [tokenRow, null]) {
    app.tokens.row = row;
    app.answers.oneClickLogin = login;
    const services = { ...app.services, userOf: silence };
    services.mediaApi = { ...services.mediaApi, getUserInfo: silence };
    const started = new LoadingPageState(services).start();
    await vi.advanceTimersByTimeAsync(10_000);
    await started;
    expect([app.route?.name, app.takeToast()]).toEqual(['LoginRoute', '登录失败，请重试']);
    // Silence is no refusal: a stored token stays, and where there was none the new login is kept
    // for the next start.
    expect(app.tokens.row).toEqual(row ?? { accessToken: 'a1', refreshToken: 'r1' });
  }
  expect(app.sent('oneClickLogin')).toHaveLength(1);
});

test('a damaged database has a page of its own: a login could not help', async () => {
  carrierGives('carrier-token');
  app.answers.oneClickLogin = login;
  app.tokens.row = tokenRow;
  // Here the damage shows when the session begins, inside `loginSuccess`, which picks the failure
  // page itself.
  const damage = async () => Promise.reject(new HostError('SQLITE_CORRUPT_INDEX'));
  app.services.sessions.begin = damage;
  await start();
  expect(app.route?.name).toBe('DatabaseFailureRoute');
  // Now reading the token fails already, and the catch in `#checkLogin` has to choose the same
  // page. Without that choice the carrier's token would be used for a login.
  app.tokens.getToken = damage;
  await start();
  expect([app.route?.name, app.takeToast()]).toEqual(['DatabaseFailureRoute', null]);
});

test('without a usable token the carrier is asked', async () => {
  carrierGives('carrier-token');
  app.answers.oneClickLogin = login;
  await start();
  expect(app.route?.name).toBe('MainRoute');
  expect(app.tokens.row).toEqual({ accessToken: 'a1', refreshToken: 'r1' });
  expect(app.sent('oneClickLogin')).toEqual([
    {
      devTenantId: '7438160925317648052',
      oneClickLoginAccessToken: 'carrier-token',
      phone: null,
      phoneCode: '86',
      countryCode: 'CN',
    },
  ]);
});

// The last column is the toast, null for a silent way to the login page. The two final rows differ
// in the code: 500 makes `#loginByOneClick` open the page without a word, while 200 without data
// goes on to `loginSuccess`, which has a toast for it.
test.each<[string, unknown, Answers, string | null]>([
  ['the user wants to log in otherwise', 'user_switch', {}, null],
  ['the carrier gives nothing', null, {}, null],
  ['refused with a reason', 't', { oneClickLogin: { code: 400, msg: '已停用' } }, '已停用'],
  ['refused without one', 't', { oneClickLogin: { code: 200, data: null } }, '登录失败'],
  ['no server', 't', { oneClickLogin: 500 }, '登录失败，请重试'],
  [
    'no phone number',
    't',
    { oneClickLogin: { code: 200, data: { access_token: 'a' } } },
    '登录失败，请重试',
  ],
  ['no user', 't', { oneClickLogin: login, getUserInfo: { code: 500 } }, null],
  ['no data of the user', 't', { oneClickLogin: login, getUserInfo: { code: 200 } }, '登录失败'],
])('opens the login page: %s', async (_, token, answers, toast) => {
  carrierGives(token);
  Object.assign(app.answers, answers);
  await start();
  expect([app.route?.name, app.takeToast()]).toEqual(['LoginRoute', toast]);
});

test('a failure after the login still leaves the loading page', async () => {
  carrierGives('t');
  app.answers.oneClickLogin = login;
  // The backend has accepted everything by then; `orLoginPage` catches this error, not the
  // one-click code.
  vi.spyOn(app.services.sessions, 'begin').mockRejectedValue(new Error('disk'));
  await start();
  expect([app.route?.name, app.takeToast()]).toEqual(['LoginRoute', '登录失败，请重试']);
});

test('without a network the downloads open, also when it goes in the midst', async () => {
  app.host.networkKinds = ['none'];
  await start();
  expect([app.route?.name, app.takeToast()]).toEqual([
    'DownloadManagementRoute',
    '当前无网络，可观看已下载内容',
  ]);
  // The network is checked before anything is sent.
  expect(app.host.requests).toEqual([]);

  app = new AccountFixture();
  app.host.preferenceValues.set('has_agreed_to_privacy', true);
  app.tokens.row = tokenRow;
  // Wi-Fi until the first request has gone out, nothing afterwards. So the check in `#checkLogin`
  // passes, the 503 ends the attempt with the token, and the second check, in `#startOneClick`,
  // opens the downloads.
  app.host.handle('host.network', () => (app.host.requests.length > 0 ? ['none'] : ['wifi']));
  app.answers.getUserInfo = 503;
  await start();
  expect(app.route?.name).toBe('DownloadManagementRoute');
});

test('a device that was removed elsewhere loses its token', async () => {
  app.tokens.row = tokenRow;
  // The backend still accepts the token here; only the flag in the device's detail ends the login.
  app.answers = { getUserInfo: user, detail: { code: 200, data: { deleteFlag: 1 } } };
  await start();
  expect(app.tokens.row).toBeNull();
  expect([app.route?.name, app.takeToast()]).toEqual([
    'LoginRoute',
    '该设备登录记录已被移除，请重新登录',
  ]);
});
