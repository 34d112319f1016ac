/*
 * Drives the login form without its view: the fields are filled in directly, and the toasts, the
 * requests and the route are the result. The cases cover the checks made before anything is sent,
 * the wait between two SMS codes, and the answers to a login. Time is faked, so the minute of
 * waiting passes at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { AccountFixture, type Answers, login } from '../account-fixture';
import { LoginPageState } from './login-page-state';

let app: AccountFixture;
let scope: Scope;
let page: LoginPageState;
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  app = new AccountFixture();
  scope = new Scope();
  page = new LoginPageState(app.services, scope);
});
afterEach(() => vi.useRealTimers());

function fill(phone: string, code: string, hasConsented = true): void {
  Object.assign(page, { phone, code, hasConsented });
}

// The last two columns are the toasts of `getCaptcha` and of `login`. Both trim first, so " 12345
// " counts as five characters. Only the length of the number is compared, which is why eleven
// letters get as far as the consent.
test.each([
  ['', '', false, '请输入手机号', '请输入手机号'],
  ['139', '', false, '请输入正确的手机号', '请输入验证码'],
  ['139', '12345', false, '请输入正确的手机号', '请输入正确的手机号'],
  [' 13900001234 ', ' 12345 ', false, '请先同意用户协议和隐私条款', '请输入正确的验证码'],
  ['abcdefghijk', '123456', false, '请先同意用户协议和隐私条款', '请先同意用户协议和隐私条款'],
])('says what is missing: "%s", "%s", consent %s', async (phone, code, consent, first, second) => {
  fill(phone, code, consent);
  await page.getCaptcha();
  expect(app.takeToast()).toBe(first);
  await page.login();
  expect(app.takeToast()).toBe(second);
  expect(app.host.requests).toEqual([]);
});

test('another code can be asked for after a minute', async () => {
  fill(' 13900001234 ', '');
  app.answers.captcha = { code: 400, msg: '太频繁' };
  await page.getCaptcha();
  // A refused request starts no countdown, so the user may try again at once.
  expect([app.takeToast(), page.smsCode.secondsLeft]).toEqual(['太频繁', 0]);
  app.answers.captcha = 500;
  await page.getCaptcha();
  expect([app.takeToast(), page.smsCode.secondsLeft]).toEqual(['获取验证码失败', 0]);

  app.answers.captcha = { code: 200 };
  await Promise.all([page.getCaptcha(), page.getCaptcha()]); // two taps, one code
  expect([app.takeToast(), page.smsCode.secondsLeft]).toEqual([null, 60]);
  expect(app.sent('captcha').at(-1)).toMatchObject({ phone: '13900001234' });
  // 60 - 18 leaves the 42 seconds that the toast names.
  vi.advanceTimersByTime(18_000);
  await page.getCaptcha();
  expect(app.takeToast()).toBe('请等待42秒后再发送验证码');
  vi.advanceTimersByTime(42_000);
  expect(page.smsCode.secondsLeft).toBe(0);
  await page.getCaptcha();
  // Closing the scope must also stop the countdown that the last code has started.
  scope.close();
  // The four are the refused one, the failed one, one for the double tap and one after the minute.
  // The attempt at 42 seconds was never sent.
  expect(app.sent('captcha')).toHaveLength(4);
  expect(vi.getTimerCount()).toBeLessThanOrEqual(1); // the toast's own
});

// An undefined route means that nothing was opened: a failed login leaves the user on the form
// with what was typed.
test.each<[string, Answers, string | null, string | undefined]>([
  ['accepted', { login }, null, 'MainRoute'],
  ['refused with a reason', { login: { code: 400, msg: '已停用' } }, '已停用', undefined],
  ['refused without one', { login: { code: 400 } }, '验证码错误', undefined],
  ['no server', { login: 500 }, '登录失败，请重试', undefined],
  ['no token', { login: { code: 200, data: { phone: '1' } } }, '登录失败，请重试', undefined],
  ['user refused', { login, getUserInfo: { code: 500 } }, '登录失败', undefined],
])('logs in with a code: %s', async (_, answers, toast, route) => {
  Object.assign(app.answers, answers);
  fill('13900001234', ' 123456 ');
  await page.login();
  expect([app.takeToast(), app.route?.name]).toEqual([toast, route]);
  expect(app.sent('user/login')).toMatchObject([{ phone: '13900001234', captcha: '123456' }]);
});
