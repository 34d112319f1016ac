/*
 * Runs TelevisionLogin against the fixture's host and backend, with the test playing the user by
 * popping pages with an answer. One test follows the question about the camera, the other what
 * happens between a scanned code and the request.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { appRouter } from '../../app/navigator';
import { Scope } from '../../base/scope';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { AccountFixture } from '../account-fixture';
import { TelevisionLogin } from './television-login';

let app: AccountFixture;
let login: TelevisionLogin;
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  app = new AccountFixture();
  // dialogHost is shared by the whole module, so layers left by one test would be counted in the
  // next.
  dialogHost.layers = [];
  const { permissions, preferences } = app.host;
  const api = app.services.api as never;
  login = new TelevisionLogin({ api, permissions, preferences }, new Scope());
});

/**
 * scan awaits the permission and the stored preference before it pushes a page, so the route
 * appears later.
 */
const onTop = (name: string | undefined) => vi.waitFor(() => expect(app.route?.name).toBe(name));

test('says once why it wants the camera', async () => {
  app.host.permissionStates.camera = 'denied';
  // Refusing and simply going back both end the scan silently. Neither is remembered, so the next
  // round is asked again.
  for (const answer of [false, undefined]) {
    const scan = login.scan();
    await onTop('CheckRightRoute');
    appRouter.pop(answer);
    await scan;
    expect([app.route, app.takeToast()]).toEqual([undefined, null]);
  }
  const scan = login.scan();
  await onTop('CheckRightRoute');
  appRouter.pop(true);
  await onTop('QRViewScannerRoute');
  appRouter.pop();
  await scan;
  expect(app.takeToast()).toBe('请扫描维莫拉TV端登录二维码');
  // The permission is still denied, but the stored yes now leads straight to the scanner.
  void login.scan();
  await onTop('QRViewScannerRoute');
});

test('nothing is sent before the user has agreed; a refusal says why', async () => {
  const scan = login.scan();
  await onTop('QRViewScannerRoute');
  appRouter.pop('a code');
  await scan;
  // The one layer is the dialog that asks for consent; the request waits for its button.
  expect([dialogHost.layers.length, app.sent('scanningCodeLogin')]).toEqual([1, []]);

  app.answers.scanningCodeLogin = { code: 500, msg: '二维码已过期' };
  await login.checkCode('a code');
  expect(app.takeToast()).toBe('维莫拉TV端登录失败二维码已过期');
  // Without a message from the server the toast ends after its fixed text.
  app.answers.scanningCodeLogin = 503;
  await login.checkCode('a code');
  expect(app.takeToast()).toBe('维莫拉TV端登录失败');
  expect(app.sent('scanningCodeLogin')[0]).toMatchObject({ requestCode: 'a code' });
});
