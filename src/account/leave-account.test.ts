/*
 * Follows a confirmed log-out or account removal to the page where the app ends up. The dialogs
 * are opened directly, `agree` presses their confirm button through the fixture, and the toast is
 * compared together with the route stack. The stack begins as the About Us page alone, so finding
 * it unchanged shows that the user was not sent away.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { appRouter } from '../app/navigator';
import { AboutUsRoute } from '../routes/routes';
import { AccountFixture } from './account-fixture';
import { showLogoutDialog, showUnregisterDialog } from './leave-account';

let app: AccountFixture;
const end = vi.fn(async () => {});
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  app = new AccountFixture();
  end.mockReset();
  void appRouter.push(AboutUsRoute());
});

const agree = () => app.answer('onConfirm');
const stack = () => appRouter.entries.map(({ route }) => route.name);

test('an account that the server does not remove stays open', async () => {
  const services = { sessions: { end }, api: app.services.api as never };
  // The refusal comes once as a code in the body and once as a bare 503.
  for (const answer of [{ code: 500 }, 503]) {
    app.answers.unregister = answer;
    showUnregisterDialog(services);
    await agree();
    expect([app.takeToast(), stack()]).toEqual(['注销失败', ['AboutUsRoute']]);
  }
  expect(end).not.toHaveBeenCalled();
  app.answers.unregister = { code: 200 };
  showUnregisterDialog(services);
  await agree();
  expect([app.takeToast(), stack()]).toEqual([null, ['LoginRoute']]);
});

test('when data is left after a log-out the app begins anew', async () => {
  // The error passes through `finally`, which has already opened the loading page, and then
  // becomes the toast.
  end.mockRejectedValueOnce(new Error('disk'));
  showLogoutDialog({ sessions: { end } });
  await agree();
  expect([app.takeToast(), stack()]).toEqual(['退出登录失败: disk', ['LoadingRoute']]);
});
