/*
 * Runs the manager's user id and sync time functions against a new MemoryHost for each test, under
 * a fake clock that both the stored times and the day comparison read.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { AppUserIdManager } from './app-user-id-manager';

beforeEach(() => {
  vi.useFakeTimers();
  setHost(new MemoryHost());
});
afterEach(() => vi.useRealTimers());

it('knows a drive by any spelling, and no user id of other sources', async () => {
  await AppUserIdManager.setBaiduAppUserId('b');
  expect(await AppUserIdManager.getAppUserIdByType('Baidu')).toBe('b');
  expect(await AppUserIdManager.getAppUserIdByType('nfs')).toBeNull();
  await AppUserIdManager.clearAppUserIdByType('BAIDU');
  expect(await AppUserIdManager.getBaiduAppUserId()).toBeNull();
});

it('counts days by the local calendar, for each connection of a share on its own', async () => {
  vi.setSystemTime(new Date(2026, 4, 1, 23, 59, 50));
  await AppUserIdManager.setLastSyncTime('nfs', 'c1');
  await AppUserIdManager.setLastSyncTime('115', 'u1');
  expect(await AppUserIdManager.isFirstSyncToday('nfs', 'c1')).toBe(false);
  expect(await AppUserIdManager.isFirstSyncToday('nfs', 'c2')).toBe(true);
  // The key of a drive leaves the user id out, so u2 finds the time stored for u1; nfs keys end in
  // the connection id, so c2 finds none.
  expect(await AppUserIdManager.isFirstSyncToday('115', 'u2')).toBe(false);
  // Only 40 seconds after the sync, yet the local date has changed.
  vi.setSystemTime(new Date(2026, 4, 2, 0, 0, 30));
  expect(await AppUserIdManager.isFirstSyncToday('nfs', 'c1')).toBe(true);
});
