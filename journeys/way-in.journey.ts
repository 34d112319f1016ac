import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { WechatAnswer } from '../src/host/host';
import { TestPhone } from '../standins/backend/test-phone';
import { storeDownload } from './downloaded-film';
import { type Journey, startJourney } from './harness';

/** The host has no one-click login for the user, so the login page opens. */
const noOneClick = { oneClickLoginToken: '' };

/**
 * Waits for the route to become visible; it does not check that other routes have gone.
 */
const opened = (page: Page, route: string) => page.locator(`[data-route=${route}]`).waitFor();
/**
 * The exact match keeps a longer message that merely contains the words from passing.
 */
const said = (page: Page, text: string) =>
  page.getByRole('status').getByText(text, { exact: true }).waitFor();
/**
 * A click toggles the box, so a second call on the same page would take the consent back. After a
 * reload it is needed again.
 */
const consent = (page: Page) => page.getByRole('checkbox').click();
const storedFilm = (page: Page) =>
  page.locator('[data-route=MainRoute]').getByText('远星', { exact: true }).first();

/**
 * Expects a freshly loaded login page with the consent box still empty. The code is read only
 * after the button for sending it again has appeared, because before that there may be none to
 * read.
 */
async function loginByCode({ page, smsCode }: Journey, phone: string): Promise<void> {
  await consent(page);
  await page.getByPlaceholder('请输入手机号').fill(phone);
  await page.getByRole('button', { name: '发送验证码' }).click();
  await page.getByRole('button', { name: '重新获取' }).waitFor();
  // The blanks around the code are deliberate: a code pasted with spaces must still log in.
  await page.getByPlaceholder('请输入验证码').fill(` ${smsCode()} `);
  await page.getByRole('button', { name: '登录', exact: true }).click();
}

test('the first start asks for consent, shows the policies, and logs in by one click', async () => {
  const { page, picture } = await startJourney({ isFirstStart: true });
  // Consent text and policy each have a frame. The consent's stays in the page at index 0 while
  // the policy opens at index 1.
  const policy = page.frameLocator('iframe').first();
  await policy.getByText('欢迎使用').waitFor();
  await picture('consent');
  await policy.getByText('《隐私条款》').click();
  await page.getByRole('heading', { name: '隐私条款' }).waitFor();
  await page.frameLocator('iframe').nth(1).getByText('更新日期').waitFor();
  await picture('policy');
  await page.getByRole('button', { name: '返回' }).click();
  // Without `exact` the name would also match the button 不同意, which contains 同意, and the click
  // would fail for having two targets.
  await page.getByRole('button', { name: '同意', exact: true }).click();
  await opened(page, 'MainRoute');
  // The main page can be visible a moment before the frames are gone, so the count is polled
  // instead of read once.
  await expect.poll(() => page.locator('iframe').count()).toBe(0);
});

test('who refuses leaves the app and is asked again', async () => {
  const { page } = await startJourney({ isFirstStart: true });
  await page.getByRole('button', { name: '不同意' }).click();
  await page.getByText('应用已退出').waitFor();
  // A refusal is not remembered as an answer: the next start has to put the same question.
  await page.reload();
  await page.getByRole('button', { name: '不同意' }).waitFor();
});

test('a login by SMS code outlives the next start; a refused account stays outside', async () => {
  const journey = await startJourney({ settings: noOneClick });
  const { page, picture, smsCode } = journey;
  const askForCode = async (phone: string) => {
    await page.getByPlaceholder('请输入手机号').fill(phone);
    await page.getByRole('button', { name: '发送验证码' }).click();
  };
  // The first request comes before the consent and must only bring the reminder. The same request
  // is repeated once the box is ticked.
  await askForCode('13900130000');
  await said(page, '请先同意用户协议和隐私条款');
  await picture('login');
  await consent(page);
  await askForCode('13900130000');
  await page.getByRole('button', { name: '重新获取' }).waitFor();
  await page.getByPlaceholder('请输入验证码').fill(smsCode());
  await page.getByRole('button', { name: '登录', exact: true }).click();
  // This account does get its code; the refusal comes only with the login itself.
  await said(page, '该账号已被停用，请联系客服');
  await picture('refused');

  await page.reload();
  await loginByCode(journey, '13900131234');
  await opened(page, 'MainRoute');
  // One-click login is switched off in this test, so only the stored login can open the main page
  // here.
  await page.reload();
  await opened(page, 'MainRoute');
});

test('the login of somebody else asks before anything goes; another account loses nothing', async () => {
  const journey = await startJourney({ settings: noOneClick, prepare: storeDownload });
  const { page, settings, standins, picture } = journey;
  await loginByCode(journey, '13900131234');
  await storedFilm(page).waitFor();

  // The SIM card is that of another account, and the backend does not know the login for a moment.
  settings.oneClickLoginToken = 'one-click-13800138000';
  // The fault holds for one request, so each call brings about exactly one start at which the
  // stored login cannot be confirmed. The counts in the question, 1 film and 1 download, are what
  // `storeDownload` put there.
  const startUnknown = async () => {
    await standins.media.setFault({ path: '/mediaplay/user/getUserInfo', times: 1, code: 500 });
    await page.reload();
    await page.getByText('本机上原账号的 1 部影片、1 个下载将被删除').waitFor();
  };
  await startUnknown();
  await picture('other-account');
  await page.getByRole('button', { name: '换个账号' }).click();
  await opened(page, 'LoginRoute');
  // The fault is used up by now. The film must show again, which proves that choosing another
  // account deleted nothing.
  await page.reload();
  await storedFilm(page).waitFor();

  await startUnknown();
  await page.getByRole('button', { name: '继续' }).click();
  await page.getByText('欢迎使用维莫拉播放器！').waitFor();
  // The second look, after a new start, shows that the result of going on was stored and was not
  // just a passing screen.
  await page.reload();
  await page.getByText('欢迎使用维莫拉播放器！').waitFor();
});

test('a WeChat account is bound to a phone number once', async () => {
  const { page, host, picture, smsCode } = await startJourney({ settings: noOneClick });
  const answers: Omit<WechatAnswer, 'state'>[] = [
    { errCode: -2, code: null },
    { errCode: 0, code: 'mei-1' },
    { errCode: 0, code: 'mei-2' },
  ];
  // Each login takes the next answer from the front, so the order of the list is the order of the
  // clicks: first a failure without a code, then `mei-1`. The app's own `state` is handed back
  // with it.
  host.window.answerWechat = (state) => ({ ...answers.shift()!, state });
  const login = () => page.getByRole('button', { name: '微信登录' }).click();
  await consent(page);
  await login();
  await said(page, '微信授权码为空');

  await login();
  await opened(page, 'WechatBindRoute');
  // The login page has a field with the same placeholder and may still be in the document, so the
  // searches stay within this route.
  const form = page.locator('[data-route=WechatBindRoute]');
  await form.getByPlaceholder('请输入手机号').fill('13900135678');
  await form.getByRole('button', { name: '获取验证码' }).click();
  await said(page, '验证码发送成功');
  await form.getByPlaceholder('请输入验证码').fill(smsCode());
  await picture('bind');
  await form.getByRole('button', { name: '绑定账号' }).click();
  await opened(page, 'MainRoute');
});

test('without a network the downloads open, also after the login has ended, and lead home when it is back', async () => {
  const { page, host, standins, picture } = await startJourney({ prepare: storeDownload });
  await opened(page, 'MainRoute');
  await standins.media.setFault({ path: '/mediaplay/user/getUserInfo', times: 1, expired: true });
  // The expired token alone would be renewed unseen. Refusing both the refresh and the one-click
  // login, once each, leaves only the login page.
  for (const name of ['refreshToken', 'oneClickLogin']) {
    const path = `/tarnwickNorthbound/v1/user/${name}`;
    await standins.account.setFault({ path, times: 1, status: 400 });
  }
  await page.reload();
  await opened(page, 'LoginRoute');
  // Set before the reload, so that the app already starts without a network.
  host.device.setNetwork(['none']);
  await page.reload();
  await said(page, '当前无网络，可观看已下载内容');
  const downloads = page.locator('[data-route=DownloadManagementRoute]');
  await downloads.getByRole('button', { name: '远星' }).waitFor();
  await picture('downloads');
  // The earlier faults held for one request each, so nothing stands in the way of a login now.
  host.device.setNetwork(['wifi']);
  await page.getByRole('button', { name: '返回首页' }).click();
  await opened(page, 'MainRoute');
});

test('a silent backend leads to the login page, and the login holds when it is back', async () => {
  const { page, standins } = await startJourney();
  await opened(page, 'MainRoute');
  const servers = [standins.account, standins.media];
  // Without `times` the fault lasts until `clearFaults`, however often the app tries again.
  for (const server of servers) await server.setFault({ path: '/*', noAnswer: true });
  await page.reload();
  await said(page, '登录失败，请重试');
  await opened(page, 'LoginRoute');
  for (const server of servers) await server.clearFaults();
  // Empties the record, so that the check at the end sees only the requests of the next start. No
  // one-click login among them means that the stored login was used.
  await standins.account.forgetRequests();
  await page.reload();
  await opened(page, 'MainRoute');
  const path = '/tarnwickNorthbound/v1/user/oneClickLogin';
  expect(await standins.account.requests({ path })).toEqual([]);
});

test('an expired token is renewed unseen; a device that was removed elsewhere logs in anew', async () => {
  let deviceKey = '';
  const { page, standins, settings } = await startJourney({
    prepare: async (phone) => {
      // Filled in while the phone is prepared, so it is set before the test goes on. The other
      // phone needs it below to name this device.
      deviceKey = (await phone.device.info()).id.slice(0, 32);
    },
  });
  await opened(page, 'MainRoute');
  await standins.media.setFault({ path: '/mediaplay/user/getUserInfo', times: 1, expired: true });
  await standins.account.forgetRequests();
  await standins.media.forgetRequests();
  await page.reload();
  await opened(page, 'MainRoute');
  const paths = (await standins.account.requests()).map(({ path }) => path);
  // Exactly one refresh and no one-click login: the token was renewed, not replaced by a new
  // login.
  expect(paths.filter((path) => path.endsWith('refreshToken'))).toHaveLength(1);
  expect(paths.filter((path) => path.endsWith('oneClickLogin'))).toEqual([]);

  // The app says at each start that this phone is logged in; that must not come after its removal.
  await standins.media.waitFor({ path: '/mediaplay/device-login/report' });
  const otherPhone = new TestPhone(settings);
  await otherPhone.loginByOneClick('13800138000');
  // The other phone reports this device under its key first and then logs it out, so the removal
  // is the last word the backend has on it.
  await otherPhone.media('POST', 'device-login/report', { deviceKey, deviceName: '旧手机' });
  await otherPhone.media('POST', 'device-login/logout', { deviceKey });
  await page.reload();
  await said(page, '该设备登录记录已被移除，请重新登录');
  await opened(page, 'LoginRoute');
});
