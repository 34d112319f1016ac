/*
 * Checks what the app tells the backend about this phone: its device key, whether it was removed,
 * its start reports, and whether it is offline. Each test runs against a new in-memory host, whose
 * device and network answers can be replaced through `handle`, and the API calls are mocks. That
 * lets the tests follow a value from the host into a request or into the stored preferences.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { NetworkUtils } from '../base/network-utils';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { testSettings } from './backend-fixture';
import { CurrentUser } from './current-user';
import { DeviceLoginManager } from './device-login-manager';
import { ReportUtils } from './report-utils';
import type { AppStartReportData } from './user-api-service';

let host: MemoryHost;
beforeEach(() => {
  // A new host for each test, so that a key or client id stored by one test cannot reach the next.
  host = new MemoryHost({ settings: testSettings });
  setHost(host);
  // The failures provoked below are logged by the code under test; this keeps them out of the test
  // output.
  for (const name of ['info', 'error'] as const) vi.spyOn(console, name).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

describe('the device key', () => {
  const api = { reportDeviceLogin: vi.fn(), deviceLoginDetail: vi.fn() };
  // Builds a new manager on each call, so a key that stays the same must come from the host and
  // not from a manager's memory.
  const key = () => new DeviceLoginManager(api).currentDeviceKey();
  const phoneIs = (info: object) => host.handle('host.device', () => info);

  it('is the id of this installation, at most 32 characters of it', async () => {
    phoneIs({ id: 'x'.repeat(40), model: '' });
    expect(await key()).toBe('x'.repeat(32));
    expect(await new DeviceLoginManager(api).currentDeviceName()).toBe('本机');
    // An id given by the phone is used directly and not stored.
    expect(host.preferenceValues.size).toBe(0);
  });

  it('is made up once where the phone gives no id', async () => {
    phoneIs({ id: '' });
    const manager = new DeviceLoginManager(api);
    // Both calls start before either has finished, and must still agree on one key.
    const [first, second] = await Promise.all([
      manager.currentDeviceKey(),
      manager.currentDeviceKey(),
    ]);
    expect(first).toMatch(/^[0-9a-f]{32}$/);
    // The third key comes from another manager, which shows that the first one was stored.
    expect([second, await key(), host.preferenceValues.get('device_login_device_key')]).toEqual([
      first,
      first,
      first,
    ]);
  });

  // Only code 200 together with `deleteFlag` 1 counts. No data, another code or a failed request
  // all leave the device logged in.
  it('counts as removed only when the backend says so', async () => {
    const answers: [unknown, boolean][] = [
      [{ code: 200, data: { deleteFlag: 1 } }, true],
      [{ code: 200, data: { deleteFlag: 0 } }, false],
      [{ code: 200, data: null }, false],
      [{ code: 401, data: { deleteFlag: 1 } }, false],
    ];
    for (const [data, removed] of answers) {
      api.deviceLoginDetail.mockResolvedValueOnce({ data });
      expect(await new DeviceLoginManager(api).isCurrentDeviceRemoved()).toBe(removed);
    }
    api.deviceLoginDetail.mockRejectedValueOnce(new Error('offline'));
    expect(await new DeviceLoginManager(api).isCurrentDeviceRemoved()).toBe(false);
  });
});

it('reports under one client id, with a new data id each time', async () => {
  const sent: [AppStartReportData, { sign?: string | null }][] = [];
  const appReport = vi.fn(async (...report: (typeof sent)[0]) => {
    sent.push(report);
    // Thrown after recording, so the test also shows that a failed report does not reach the
    // caller.
    throw new Error('nobody minds');
  });
  const reports = new ReportUtils({ appReport: appReport as never }, new CurrentUser());
  await reports.reportAutofillByApp(true);
  await reports.reportAutofillByApp(false);
  // Relies on both reports having reached the mock by now: reportByApp calls the API before its
  // first await gives way.
  const [[first, { sign }], [second]] = sent as [(typeof sent)[0], (typeof sent)[0]];
  expect(first).toMatchObject({ userId: '', clientIp: '', clientVersion: '1.0.0', showType: true });
  expect(first.clientId).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/);
  expect(second.clientId).toBe(first.clientId);
  expect(second.dataId).not.toBe(first.dataId);
  expect(sign).toBe(reports.generateSign(first.dataId!));
});

it('is offline only without any kind of network', async () => {
  const offline: boolean[] = [];
  // An empty list counts as offline, just like "none" alone, but one real network beside "none" is
  // enough to be online.
  for (const kinds of [['none'], [], ['none', 'wifi']] as const) {
    host.networkKinds = [...kinds];
    offline.push(await NetworkUtils.isOffline());
  }
  host.handle('host.network', () => {
    throw new Error('unknown');
  });
  // When the host cannot tell, the phone counts as online.
  offline.push(await NetworkUtils.isOffline());
  expect(offline).toEqual([true, true, false, false]);
});
