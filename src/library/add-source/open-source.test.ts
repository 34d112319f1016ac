/*
 * Runs the click handlers of the sources against an in-memory host and database, and reads the
 * outcome from the router's top route or from the toast. A fresh host, an empty toast list and a
 * router back on Hub precede each test, so that none starts from the page another has left open.
 * The handlers return without waiting for the opened page to close, which is why a test can await
 * one and then look at the top route.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { DatabaseRepository } from '../../database/database-repository';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import * as source from './open-source';

let host: MemoryHost;
beforeEach(() => {
  host = new MemoryHost();
  setHost(host);
  dialogHost.toasts = [];
  // Stub pages are enough here, as the tests look at a route's name and arguments and not at what
  // it shows.
  appRouter.findPage = () => ({ createState: () => null, view: () => null });
  void appRouter.replaceAll({ name: 'Hub', args: {} });
});
const top = () => appRouter.top!.route;

test('a drive asks for a login until there is one', async () => {
  const { repository } = await openMemoryDatabase();
  locator.registerSingleton(DatabaseRepository, repository);
  const drives = {
    Pan115: [source.handle115Click, repository.save115Token],
    Pan123: [source.handle123Click, repository.save123Token],
    PanGuangya: [source.handleGuangyaClick, repository.saveGuangyaToken],
    Aliyun: [source.handleAliyunClick, repository.saveAliyunToken],
  } as const;
  for (const [name, [open, saveToken]] of Object.entries(drives)) {
    await open(true, 'music');
    expect(top()).toMatchObject({ name: `${name}LoginRoute`, args: { contentType: 'music' } });
    await saveToken('token', 'refresh', 3600);
    // The same click now leads on, because the token getter no longer gives null.
    await open(true, 'music');
    const args = { isScraper: true, isdelete: true, contentType: 'music' };
    expect(top()).toEqual({ name: `${name}ShowRoute`, args });
  }
});

test('the phone gives its files after the user was told why', async () => {
  host.permissionStates.storage = 'denied';
  const asked = vi.spyOn(host.permissions, 'request');

  await source.handleLocalFileClick(false);
  expect(top()).toEqual({ name: 'CheckRightRoute', args: { type: 'storage' } });
  appRouter.pop(false);
  // The handler reacts to the closed page in a promise callback; this turn lets it run before the
  // check that nothing was requested.
  await Promise.resolve();
  expect(asked).not.toHaveBeenCalled();

  await source.handleLocalFileClick(false);
  // Queued before the pop, since agreeing on the page leads straight to the request.
  asked.mockResolvedValueOnce('denied');
  appRouter.pop(true);
  // The handler's own promise ended when the page opened, so the toast has to be waited for.
  await vi.waitFor(() => expect(dialogHost.toast?.text).toBe('请开启存储权限'));
  expect(top().name).toBe('Hub');

  host.permissionStates.storage = 'granted';
  await source.handleLocalFileClick(false, 'music');
  expect(top()).toMatchObject({ name: 'LocalFileShowRoute', args: { contentType: 'music' } });
});
