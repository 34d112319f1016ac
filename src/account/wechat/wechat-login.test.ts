/*
 * Plays WeChat and the backend to follow a login from the tap to the page or toast it ends in. The
 * host handler records the random state of each request, and answers are emitted as events, as
 * WeChat's would come. The binding page is then tested directly, without a WeChat login before it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { AccountFixture, type Answers, login } from '../account-fixture';
import { LoginPageState } from '../login/login-page-state';
import { WechatBindPageState } from './wechat-bind-page-state';

let app: AccountFixture;
let scope: Scope;
/** The random texts that went to WeChat, latest last. */
let states: string[];
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  app = new AccountFixture();
  scope = new Scope();
  states = [];
  // Saying true to everything means that WeChat registers and opens; the answer itself comes
  // later, from emit.
  app.host.handle('host.wechat', (method, args) => {
    if (method === 'requestLogin') states.push((args as { state: string }).state);
    return true;
  });
});

/** The user taps the button; WeChat answers with this code and, unless told, the right state. */
async function loginWithWechat(code: string | null, state?: string): Promise<void> {
  const page = new LoginPageState(app.services, scope);
  page.hasConsented = true;
  await page.loginWithWechat();
  // Without a given state the latest recorded one is sent back, which is what makes the answer
  // count as ours.
  app.host.emit('host.wechat/answers', { errCode: 0, code, state: state ?? states.at(-1) });
}

/**
 * With no message from the server, each page falls back on its own text: 微信登录失败 here, 绑定失败 when
 * binding.
 */
const refused = { code: 400, msg: null };
const bound = { code: 200, data: { ...login.data, openid: '' } };

// Each row gives the backend's answers, then the toast or the route expected. In the last row
// WeChat's login is granted but the user's record is refused, so the toast carries that record's
// message.
test.each<[string, Answers, string | null, string | undefined]>([
  ['known', { login: bound }, null, 'MainRoute'],
  ['not bound yet', { login: { code: 200, data: { openid: 'o1' } } }, null, 'WechatBindRoute'],
  ['refused', { login: refused }, '微信登录失败', undefined],
  ['no data', { login: { code: 200 } }, '微信登录响应数据为空', undefined],
  ['neither token nor id', { login: { code: 200, data: {} } }, '微信登录失败', undefined],
  ['user refused', { login: bound, getUserInfo: { code: 401, msg: '无效' } }, '无效', undefined],
])('a WeChat account: %s', async (_, answers, toast, route) => {
  Object.assign(app.answers, answers);
  await loginWithWechat('c1');
  // Waits for whichever comes first, a toast or a new page.
  await vi.waitFor(() => expect(app.takeToast() ?? app.route?.name).toBe(toast ?? route));
  // Checked again by itself, since a row that expects a toast must also open no page.
  expect(app.route?.name).toBe(route);
  if (route === 'WechatBindRoute') {
    // Binding needs the code of this login together with the id that the backend gave for it.
    expect(app.route?.args).toEqual({ wechatCode: 'c1', openId: 'o1' });
  }
});

test('only the answer to the own request counts, and only while the page lives', async () => {
  app.answers.login = bound;
  await loginWithWechat(null);
  expect(app.takeToast()).toBe('微信授权码为空');
  await loginWithWechat('c1', 'somebody-else');
  // Both taps made a request, each with a random text of its own.
  expect(new Set(states).size).toBe(2);
  // The wrong answer did not use up the pending request, so the state sent next would still match.
  // Only the closed scope keeps it from being heard.
  scope.close();
  app.host.emit('host.wechat/answers', { errCode: 0, code: 'c2', state: states.at(-1) });
  expect(app.sent('weChat/login')).toEqual([]);
});

test('a phone without WeChat says so', async () => {
  // Registering works but requestLogin gives false, which startWechatAuth turns into an error.
  app.host.handle('host.wechat', (method) => method === 'register');
  const page = new LoginPageState(app.services, scope);
  page.hasConsented = true;
  await page.loginWithWechat();
  expect(app.takeToast()).toBe('启动微信授权失败: 无法打开微信');
});

test('binding sends the WeChat code with phone and SMS code', async () => {
  const page = new WechatBindPageState({ wechatCode: 'c1', openId: 'o1' }, app.services, scope);
  const bind = async (phone: string, code: string) => {
    Object.assign(page, { phone, code });
    await page.bindAccount();
    return app.takeToast();
  };
  expect(await bind('', '')).toBe('请输入手机号');
  expect(await bind('1390000123', '')).toBe('请输入正确的手机号');
  // A blank is trimmed away and counts as no code.
  expect(await bind('13900001234', ' ')).toBe('请输入验证码');
  app.answers.login = refused;
  expect(await bind('13900001234', '1')).toBe('绑定失败');
  // Success without a token must fail like a refusal.
  app.answers.login = { code: 200, data: {} };
  expect(await bind('13900001234', '1')).toBe('绑定失败');
  // None of the failed attempts may leave a login behind.
  expect(app.tokens.row).toBeNull();

  app.answers.login = login;
  // The blanks around both values are there to be trimmed; the request below shows them gone.
  expect(await bind(' 13900001234 ', ' 1 ')).toBe('绑定成功');
  expect(app.route?.name).toBe('MainRoute');
  expect(page.isBusy).toBe(false);
  // The last of three requests, since the first three attempts stopped at the checks and sent
  // nothing.
  expect(app.sent('weChat/login').at(-1)).toEqual({
    appKey: 'WeiMoLaAPP',
    code: 'c1',
    devTenantId: '7438160925317648052',
    wechatOpenid: 'o1',
    countryCode: 'CN',
    phone: '13900001234',
    captcha: '1',
    phoneCode: '86',
  });
});
