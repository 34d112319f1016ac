/*
 * Checks which page addSource and openSource lead to, by reading the route on top of the shared
 * router after a call. Drives are looked up in a database in memory, and the phone's files depend
 * on the permission answers of a MemoryHost. Router and dialog host outlive a single test, so the
 * setup puts back the route stack and the toasts and installs a new host before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { DatabaseRepository } from '../database/database-repository';
import { openMemoryDatabase } from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { sourceKind, sourceKinds } from '../sources/accounts/source-kinds';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { addSource, openSource } from './open-source';

let host: MemoryHost;
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  dialogHost.toasts = [];
  // Whatever the route name, a blank page is found, so a push works without the real screens.
  appRouter.findPage = () => ({ createState: () => null, view: () => null });
  void appRouter.replaceAll({ name: 'Hub', args: {} });
});
const top = () => appRouter.top!.route;

test('a drive asks for a login until there is one', async () => {
  const { repository } = await openMemoryDatabase();
  locator.registerSingleton(DatabaseRepository, repository);
  const names = {
    Pan115: '115',
    Pan123: '123',
    PanGuangya: 'guangya',
    Aliyun: 'aliyun',
    Baidu: 'baidu',
  };
  for (const [name, type] of Object.entries(names) as [string, '115'][]) {
    const kind = sourceKind(type)!;
    const how = { isdelete: true, contentType: 'music' } as const;
    // No token is saved for this drive yet, so its login page comes in place of the listing.
    await openSource(kind, '', how);
    expect(top()).toMatchObject({ name: `${name}LoginRoute`, args: { contentType: 'music' } });
    await repository.driveLogin(type).save('token', 'refresh', 3600);
    await openSource(kind, '', how);
    expect(top()).toEqual({ name: `${name}ShowRoute`, args: { isScraper: true, ...how } });
    // With the login in place, adding leads to the same listing, this time with isdelete false.
    await addSource(kind, 'video');
    expect(top()).toMatchObject({ name: `${name}ShowRoute`, args: { isdelete: false } });
  }
});

test('shares and servers are added in a form, and changed in the same one', async () => {
  const forms: unknown[] = [];
  for (const kind of sourceKinds.filter(({ edit }) => edit)) {
    await addSource(kind, 'music');
    const { name, args } = top();
    expect(args).toMatchObject({ isEdit: false, connectionId: null });
    // The edit route is built but not pushed, so it can be held against the add form still on top.
    expect(kind.edit!('c7')).toMatchObject({ name, args: { isEdit: true, connectionId: 'c7' } });
    forms.push(name);
  }
  expect(forms).toEqual(
    ['Smb', 'Nfs', 'WebDav', 'Emby', 'Jellyfin', 'Flybull'].map((name) => `Add${name}Route`),
  );
});

test('the phone gives its files after the user was told why', async () => {
  const open = () => addSource(sourceKind('local')!, 'music');
  host.permissionStates.storage = 'denied';
  const asked = vi.spyOn(host.permissions, 'request');

  await open();
  expect(top()).toEqual({ name: 'CheckRightRoute', args: { type: 'storage' } });
  appRouter.pop(false);
  // Gives the callback that waits for the closed page its turn; without it the next check could
  // pass too early.
  await Promise.resolve();
  expect(asked).not.toHaveBeenCalled();

  await open();
  // The user agrees to the explanation, yet this one request to the system is refused.
  asked.mockResolvedValueOnce('denied');
  appRouter.pop(true);
  await vi.waitFor(() => expect(dialogHost.toast?.text).toBe('请开启存储权限'));
  expect(top().name).toBe('Hub');

  // A granted state skips the explanation. The request is still made, and the spy, its one
  // prepared answer used up, hands it to the host.
  host.permissionStates.storage = 'granted';
  await open();
  expect(top()).toMatchObject({ name: 'LocalFileShowRoute', args: { contentType: 'music' } });
});
