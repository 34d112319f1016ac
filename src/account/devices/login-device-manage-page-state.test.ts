/*
 * Tests the state of the device page with the backend's real clients over a host in memory.
 * Answers are set by the last part of the path, so 'list' is the list of devices. The tests read
 * the state's fields, the toasts and the open dialogs.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../../base/scope';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { AccountFixture } from '../account-fixture';
import { LoginDeviceManagePageState } from './login-device-manage-page-state';

const own = { deviceKey: 'test-installation', deviceName: 'Test phone' };
const other = { deviceKey: 'box-1', deviceType: 'box' };

let app: AccountFixture;
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  app = new AccountFixture();
  app.answers.list = { code: 200, data: [own, other] };
  dialogHost.layers = [];
});

async function openPage(): Promise<LoginDeviceManagePageState> {
  const page = new LoginDeviceManagePageState(app.services, new Scope());
  // Waits for the list alone. The account loads independently, so a test that needs the phone
  // number has to wait for it separately.
  await vi.waitFor(() => expect(page.isLoading).toBe(false));
  return page;
}

test('shows who is logged in, with most of the phone number hidden', async () => {
  app.answers.consumerUserDetailId = { code: 200, data: { phone: '13900001234' } };
  const page = await openPage();
  await vi.waitFor(() => expect(page.shownPhone).toBe('139******34'));
  page.isPhoneRevealed = true;
  expect([page.accountName, page.shownPhone]).toEqual(['小美', '13900001234']);
  // Six characters are below the seven from which masking starts, so the number shows whole
  // although it is not revealed.
  page.phone = '123456';
  page.isPhoneRevealed = false;
  expect(page.shownPhone).toBe('123456');
  // An empty nickname counts: the user has one, and it says nothing.
  page.userInfo = { ...page.userInfo!, nickName: '' };
  expect(page.accountName).toBe('未登录');
});

test('this phone cannot be removed, not even before it knows its own key', async () => {
  // Holds the place until the promise hands over its resolve function; the test then decides when
  // the key arrives.
  let tellKey = (_key: string) => {};
  const key = new Promise<string>((resolve) => {
    tellKey = resolve;
  });
  vi.spyOn(app.services.devices, 'currentDeviceKey').mockReturnValue(key);
  const page = await openPage();
  // The tap starts while the key is still pending and must not compare devices before tellKey is
  // called.
  const tap = page.tapDevice(page.devices[0]!);
  tellKey('test-installation');
  await tap;
  expect([app.takeToast(), dialogHost.layers]).toEqual(['本机设备不可移除', []]);
  expect(page.devices.map((device) => page.isCurrent(device))).toEqual([true, false]);

  await page.tapDevice(page.devices[1]!);
  expect(dialogHost.layers).toHaveLength(1);
});

test('says why there is no list, and takes an answer without one as empty', async () => {
  // In turn: a refusal with a reason, a refusal without one, an HTTP failure that makes the call
  // throw, and a success without data.
  for (const [answer, error] of [
    [{ code: 500, message: '维护中' }, '维护中'],
    [{ code: 500 }, '加载失败'],
    [503, '加载失败，请重试'],
    [{ code: 200 }, null],
  ] as const) {
    app.answers.list = answer;
    const page = await openPage();
    expect([page.error, page.devices]).toEqual([error, []]);
  }
});
