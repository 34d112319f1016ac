/*
 * Drives AddShareState through adding, failing and editing, with a memory host that serves one
 * share and a database in memory. Copies for the backend end up in copies, and status events are
 * counted in changes. Both are filled by callbacks, so beforeEach resets them along with the
 * toasts and the router's stack.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AccountStatusUpdatedEvent, AppEventBus } from '../../app/events';
import { appRouter } from '../../app/navigator';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { CryptoUtils } from '../../base/crypto-utils';
import { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { setHost } from '../../host/current';
import { HostError } from '../../host/host';
import { MemoryHost } from '../../host/memory-host';
import { type ShareHost, serveShares } from '../../sources/testing/share-host';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { AddShareState } from './add-share-state';
import { nfsForm, type ShareForm, smbForm } from './share-form';

let server: ShareHost;
let repository: DatabaseRepository;
let copies: Parameters<VelmoraApiService['addResourceLibraryAccount']>[0][];
/**
 * Makes the backend answer with code 500 instead of 200; the copy is recorded in both cases.
 */
let isRefused: boolean;
let changes: number;

beforeEach(async () => {
  const host = new MemoryHost();
  setHost(host);
  server = serveShares(host, ['/movies/a.mkv']);
  ({ repository } = await openMemoryDatabase());
  repository.outbox.sendBy('account', async (_, copy) => {
    copies.push(copy as (typeof copies)[number]);
    return { data: { code: isRefused ? 500 : 200 } };
  });
  [copies, isRefused, changes] = [[], false, 0];
  dialogHost.toasts = [];
  // Any route name now finds an empty page, so the tests can check the stack without drawing real
  // pages.
  appRouter.findPage = () => ({ createState: () => null, view: () => null });
  void appRouter.replaceAll({ name: 'MainRoute', args: {} });
  vi.spyOn(console, 'debug').mockImplementation(() => {});
});

const toast = () => dialogHost.toast?.text;
const newest = async () => (await repository.getAllSmbConnections())[0];

/**
 * A connection id makes this an edit, and none makes it an adding. Each call has its own event
 * bus, but all of them count into the same changes.
 */
function open(form: ShareForm = smbForm, connectionId: string | null = null) {
  const events = new AppEventBus();
  events.on(AccountStatusUpdatedEvent, () => changes++);
  const args = { isEdit: connectionId !== null, connectionId, contentType: 'music' } as const;
  const context = { args, scope: new Scope(), close: vi.fn() };
  const state = new AddShareState(form, { repository, events }, context);
  return { state, close: context.close };
}

/** Taps on the path, and on the first share that the server names. */
async function pick(state: AddShareState): Promise<void> {
  // The promise must not be awaited yet: it settles only after the sheet is answered. The sheet is
  // recognised as the top route without a name, and popping it with 'movies' is the tap on that
  // share.
  const picking = state.pickPath();
  await vi.waitFor(() => expect(appRouter.top!.route.name).toBeNull());
  appRouter.pop('movies');
  await picking;
}

test('a share is tested, stored once, copied to the backend and opened', async () => {
  const { state } = open();
  // The path is still blank here, and so is the address, so submit and pickPath each stop with a
  // warning of their own.
  await state.submit();
  expect(toast()).toBe('请选择共享路径');
  await state.pickPath();
  expect(toast()).toBe('请先填写地址');

  state.change({ ip: 'nas:4450', username: 'anna', password: 'pw' });
  await pick(state);
  // The id is the hash of address, domain, user name and path in that order. The domain is blank
  // here, and 'movies' has become '/movies' before hashing.
  const id = CryptoUtils.md5String('nas:4450anna/movies');
  const row = await repository.getSmbConnection(id);
  expect(row).toMatchObject({ name: '我的SMB', sharePath: '/movies', domain: '', password: 'pw' });
  await expect
    .poll(() => copies)
    .toEqual([
      { accountName: '我的SMB', configInfo: JSON.stringify(row), type: 'samba', appUserId: id },
    ]);
  expect(changes).toBe(1);
  expect(appRouter.entries.map(({ route }) => route.name)).toEqual(['MainRoute', 'SambaShowRoute']);
  const how = { connectionId: id, contentType: 'music', isdelete: false };
  expect(appRouter.top!.route.args).toMatchObject(how);

  // The next one begins with the same server, but not with the same share.
  const next = open().state;
  // The last server is read in the background after the constructor returns, so the test has to
  // wait for it.
  await vi.waitFor(() => expect(next.fields.ip).toBe('nas:4450'));
  expect(next.fields).toMatchObject({ name: '我的SMB', username: 'anna', sharePath: '' });
  // Same address, user and share give the same id, so the stored row is found and no second copy
  // is sent.
  await pick(next);
  expect(toast()).toBe('该SMB连接已存在,请勿重复添加');
  expect(copies).toHaveLength(1);
});

test('nothing is stored when the server refuses or the phone is full, and the user hears why', async () => {
  const { state } = open(nfsForm);
  state.change({ ip: 'nas' });
  server.failure = new HostError('uninstalled', '请先安装');
  await state.pickPath();
  expect(toast()).toBe('获取共享文件夹失败: Exception: Failed to get NFS shares: 请先安装');
  server.failure = null;
  // A save that answers 0 means that the row was not stored. The state turns this into an error,
  // so neither an event nor an open dialog may remain.
  vi.spyOn(repository, 'saveNfsConnection').mockResolvedValueOnce(0);
  await pick(state);
  expect(toast()).toMatch(/^连接失败/);
  expect([changes, dialogHost.layers]).toEqual([0, []]);
});

test('an edit keeps its id, and is stored only when something has changed', async () => {
  const { state } = open();
  state.change({ ip: 'nas' });
  await pick(state);
  const { id } = (await newest())!;

  const edit = open(smbForm, id);
  // Submitting before the stored row has arrived would stop at the missing path instead of
  // comparing the fields.
  await vi.waitFor(() => expect(edit.state.fields.sharePath).toBe('/movies'));
  await edit.state.submit();
  expect([toast(), copies.length]).toEqual(['未修改任何信息', 1]);

  // The address is part of a new id's hash, yet the row below must still be found under the old
  // id.
  edit.state.change({ ip: 'attic', name: '阁楼' });
  isRefused = true;
  await edit.state.submit();
  expect(await repository.getAllSmbConnections()).toMatchObject([
    { id, ip: 'attic', name: '阁楼' },
  ]);
  // One change comes from the adding and one from this edit; the submit without changes fired
  // none. A refusal by the backend does not undo what the phone has stored.
  expect([toast(), changes]).toEqual(['成功修改SMB连接', 2]);
  // Once for the edit that changed nothing, and once for the one that did.
  expect(edit.close).toHaveBeenCalledTimes(2);
  // The backend's old copy does not bring the old address back.
  expect(await repository.accountChange('samba', id, Date.now())).toBe('shared');
});
