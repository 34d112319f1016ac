/*
 * Checks what happens when a login would erase the data of the account that is on the phone. The
 * four ways in, one click, SMS code, WeChat and binding, all meet in `loginSuccess`, so one test
 * body serves them all. The fixture's `loss` stands for the data at stake and makes the question
 * appear. The later tests cover the fate of the stored token and a login that finishes too late.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { appRouter } from '../app/navigator';
import { userInfo, userInfoResp } from '../backend/user-info';
import { Scope } from '../base/scope';
import { MainRoute } from '../routes/routes';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { AccountFixture, login, user } from './account-fixture';
import { LoadingPageState } from './loading/loading-page-state';
import { LoginPageState } from './login/login-page-state';
import { WechatBindPageState } from './wechat/wechat-bind-page-state';

/**
 * `stored` is on the phone beforehand, `another` is what the faked login hands out. Comparing the
 * token row with the two tells whose login is kept.
 */
const stored = { accessToken: 'a0', refreshToken: 'r0' };
const another = { accessToken: 'a1', refreshToken: 'r1' };

let app: AccountFixture;
beforeEach(() => {
  app = new AccountFixture();
  app.host.preferenceValues.set('has_agreed_to_privacy', true);
  app.answers.login = login;
  app.answers.oneClickLogin = login;
  // Zero songs on purpose: `listed` drops empty kinds, so the question names films, downloads and
  // sources only.
  app.loss = { films: 12, songs: 0, downloads: 3, sources: 1 };
});

const question =
  '即将登录另一个账号。继续后，本机上原账号的 12 部影片、3 个下载、1 个已连接的资源将被删除。';

test.each<[string, () => Promise<void>]>([
  [
    'one click',
    async () => {
      app.host.handle('velmora_player', (method) => method === 'start_onekey_login' && 't');
      // The backend knows only the new login.
      app.answers.getUserInfo = { code: 500 };
      // With the stored token refused, the start goes on to the carrier, and this lookup answers
      // for the new login.
      const userOf = async () => userInfoResp(user);
      await new LoadingPageState({ ...app.services, userOf }).start();
    },
  ],
  [
    'SMS code',
    async () => {
      const page = new LoginPageState(app.services, new Scope());
      Object.assign(page, { phone: '13900001234', code: '123456', hasConsented: true });
      await page.login();
    },
  ],
  [
    'WeChat',
    async () => {
      const page = new LoginPageState(app.services, new Scope());
      page.hasConsented = true;
      // The state sent out with the request is caught here, so that the answer below can bring the
      // same one back.
      let state = '';
      app.host.handle('host.wechat', (_, args) => {
        state = (args as { state: string }).state;
      });
      await page.loginWithWechat();
      app.host.emit('host.wechat/answers', { errCode: 0, code: 'c1', state });
      // Nobody awaits the work that the answer sets off, so the test waits for the box itself.
      await vi.waitFor(() => expect(dialogHost.layers).toHaveLength(1));
    },
  ],
  [
    'binding',
    async () => {
      const wechat = { wechatCode: 'c1', openId: 'o1' };
      const page = new WechatBindPageState(wechat, app.services, new Scope());
      Object.assign(page, { phone: '13900001234', code: '1' });
      await page.bindAccount();
    },
  ],
])('before a login takes the data of somebody else, there is a question: %s', async (_, enter) => {
  app.tokens.row = stored;
  await enter();
  expect(app.question?.content).toBe(question);
  // Neither going back nor a tap beside the box may count as an answer; the question has to stay.
  dialogHost.back();
  dialogHost.tapMask(dialogHost.layers[0]!);
  expect(app.question?.content).toBe(question);
  expect([app.user, app.tokens.row]).toEqual([null, stored]);
  // This login is a new one, so declining it must not touch the stored token.
  await app.answer('onCancel');
  expect([app.route?.name, app.user, app.tokens.row]).toEqual(['LoginRoute', null, stored]);

  // Asking again works because the login page is open now. With a main page on the stack
  // `loginSuccess` would return at once.
  await enter();
  await app.answer('onConfirm');
  expect([app.route?.name, app.user?.userId]).toEqual(['MainRoute', '7']);
  expect(app.tokens.row).toEqual(another);
});

test('a stored login of somebody else goes when another one is wanted', async () => {
  app.tokens.row = stored;
  await new LoadingPageState(app.services).start();
  // Here the stored login itself was about to begin. Declining it deletes the token, or the next
  // start would ask the same again.
  await app.answer('onCancel');
  expect([app.route?.name, app.user, app.tokens.row]).toEqual(['LoginRoute', null, null]);
});

test('a login whose user is not told is kept for the next start, unless there is another', async () => {
  const page = new LoginPageState(app.services, new Scope());
  Object.assign(page, { phone: '13900001234', code: '123456', hasConsented: true });
  vi.spyOn(console, 'error').mockReturnValue();
  for (const answer of [{ code: 500 }, 503]) {
    app.answers.getUserInfo = answer;
    app.tokens.row = null;
    await page.login();
    expect(app.tokens.row).toEqual(another);
    // With a row already there, a login whose user stays unknown must not replace it.
    app.tokens.row = stored;
    await page.login();
    expect(app.tokens.row).toEqual(stored);
  }
});

test('a login that ends after another one leaves the session of that one alone', async () => {
  const userOf = async () => {
    // The main page opens while the user is still being looked up, as if a faster login had won.
    void appRouter.replaceAll(MainRoute({ userInfo: userInfo({}) }));
    return userInfoResp(user);
  };
  const page = new LoginPageState({ ...app.services, userOf }, new Scope());
  Object.assign(page, { phone: '13900001234', code: '123456', hasConsented: true });
  await page.login();
  expect([app.question, app.user, app.tokens.row]).toEqual([undefined, null, null]);
});
