import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setHost } from '../../host/current';
import { HostError } from '../../host/host';
import { MemoryHost } from '../../host/memory-host';
import { AppUpgradeUtils, type UpgradeInfoEntity, UpgradeProgress } from './app-upgrade-utils';
import { UpgradeState } from './upgrade-state';

const answer = vi.fn();
let host: MemoryHost;
beforeEach(() => {
  vi.useFakeTimers();
  host = new MemoryHost();
  host.handle('app_upgrade', answer.mockReset());
  setHost(host);
});
afterEach(() => {
  AppUpgradeUtils.cancelProgressListener();
  vi.useRealTimers();
});

const info = { versionName: '2.0', apkUrl: 'https://a/b.apk' } as UpgradeInfoEntity;
const tell = (event: unknown) => host.emit('app_upgrade_progress', event);
const calls = (name: string) => answer.mock.calls.filter(([method]) => method === name).length;

test('an offer without an address is none; one that cannot be read is a failure', async () => {
  for (const text of ['', null, '{"versionName":"2.0"}', '{"apkUrl":""}']) {
    answer.mockReturnValue(text);
    expect(await AppUpgradeUtils.startGetUpgradeInfo()).toBeNull();
  }
  answer.mockReturnValue(JSON.stringify(info));
  expect(await AppUpgradeUtils.startGetUpgradeInfo()).toMatchObject(info);
  answer.mockReturnValue('{"apkUrl":"https://a","versionCode":"2"}');
  await expect(AppUpgradeUtils.startGetUpgradeInfo()).rejects.toThrow();
});

test.each([
  [0, 0, '0%', '0 / 0'],
  [1023, 1024, '99.9%', '1023B / 1.0KB'],
  [1_310_720, 5_368_709_120, '0.0%', '1.3MB / 5.0GB'],
])('%s of %s bytes reads %s, %s', (done, total, share, size) => {
  const progress = new UpgradeProgress(done, total, null);
  expect([progress.progressText, progress.sizeText]).toEqual([share, size]);
});

test('the app ends once, two seconds after the upgrade is complete', async () => {
  const close = vi.fn();
  const state = new UpgradeState(info, close);
  expect(state.outcome).toBeNull();
  tell('no map');
  tell({ downloadedSize: 5, totalSize: 10 });
  expect(state.progress?.share).toBe(0.5);
  for (const status of ['complete', 'complete', 'failed']) tell({ status });
  expect(state.outcome).toBe('complete');
  await vi.advanceTimersByTimeAsync(1999);
  expect(calls('exitApp')).toBe(0);
  await vi.advanceTimersByTimeAsync(5000);
  expect([calls('startUpgrade'), calls('exitApp'), close.mock.calls.length]).toEqual([1, 1, 1]);
});

test('a host that refuses the upgrade is a failure that the user sees', async () => {
  answer.mockRejectedValue(new HostError('io', 'no space'));
  const state = new UpgradeState(info, () => {});
  await vi.waitFor(() => expect(state.outcome).toBe('failed'));
});
