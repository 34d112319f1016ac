/*
 * Drives the form's state as a user would, against a media server started for the test and a
 * database in memory. `openForms` sets both up and returns a `save` that types, submits and
 * answers with the latest toast, so the tests compare that text and then look at the stored rows.
 * Events, account copies and page openings are recorded on the side.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { EmbyConnectionUpdatedEvent, JellyfinConnectionUpdatedEvent } from '../../app/events';
import { appRouter } from '../../app/navigator';
import type { AccountBody } from '../../backend/source-accounts';
import { Scope } from '../../base/scope';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { recordingMirror } from '../../database/testing/recording-mirror';
import type { BackendMirror } from '../../database/user/backend-mirror';
import { login, startMediaServer } from '../../media-servers/testing/server-fixture';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { AddServerState, type ServerFields } from './add-server-state';
import { embyForm, jellyfinForm, type ServerForm } from './server-forms';

const opened = vi.spyOn(appRouter, 'pushAndPopUntil');
// Toasts and the router spy outlive a test; without the reset, `calls[0]` could belong to an
// earlier one.
beforeEach(() => {
  dialogHost.toasts = [];
  opened.mockReset().mockResolvedValue(undefined);
});

async function openForms(form: ServerForm, mirror: BackendMirror = recordingMirror().mirror) {
  const server = await startMediaServer(form.type);
  const { repository } = await openMemoryDatabase({ mirror });
  const copies: AccountBody[] = [];
  const events: object[] = [];
  // Takes the place of the sender of account copies, so that what would go to the backend can be
  // read from `copies`.
  repository.outbox.sendBy('account', async (_, copy) => void copies.push(copy as AccountBody));
  const services = {
    repository,
    servers: server.repository,
    events: { fire: (event: object) => void events.push(event) },
  };
  // The spaces around the host are there to be trimmed by the state.
  const typed = { host: ` ${server.place.host} `, port: `${server.place.port}`, ...login };

  async function save(fields: Partial<ServerFields>, connectionId: string | null = null) {
    const args = { isEdit: connectionId !== null, connectionId };
    // A new state for each save, as if the page were opened again; database and server stay the
    // same.
    const state = new AddServerState(form, services, { args, close() {}, scope: new Scope() });
    // An edited row is loaded in the background and replaces all six fields when it arrives, so
    // anything typed before that would be lost.
    if (connectionId) await expect.poll(() => state.fields.host).not.toBe('');
    state.change(fields);
    await state.save();
    return dialogHost.toasts.at(-1)?.text;
  }
  return { ...server, database: repository, copies, events, typed, save };
}

test('a server is kept once, with its login, and the backend has a copy', async () => {
  const { database, repository, typed, save, copies, events } = await openForms(jellyfinForm);
  expect(await save({ ...typed, host: ' ' })).toBe('请输入地址');
  expect(await save({ ...typed, host: 'http://den/x' })).toMatch(/^地址不正确/);
  // 80960 is all digits, so it is taken as typed and then exceeds 65535.
  expect(await save({ ...typed, port: '80960' })).toBe('端口不正确');
  expect(await save({ ...typed, password: 'x' })).toMatch(/^添加失败: 用户名密码认证失败/);
  expect(await save(typed)).toBe('添加成功！');
  const [row] = await database.getAllJellyfinConnections();
  expect(row).toMatchObject({ host: '127.0.0.1', name: '客厅影院', version: '10.11.11', ...login });
  // Polled because the copy goes out through the outbox, which `save` does not wait for.
  await expect
    .poll(() => copies)
    .toMatchObject([{ accountName: 'anna', type: 'jellyfin', appUserId: row!.id }]);
  // Five saves but one event: the four that were refused ended before anything was stored.
  expect(events).toEqual([new JellyfinConnectionUpdatedEvent()]);
  const { connectionId } = opened.mock.calls[0]![0].args as { connectionId: string };
  expect(connectionId).toBe(row!.id);

  // The second login has ended the first.
  expect(await save(typed)).toBe('该Jellyfin连接已存在,请勿重复添加');
  const [kept, ...others] = await database.getAllJellyfinConnections();
  expect(others).toEqual([]);
  const connection = { ...kept!, serviceType: 'jellyfin' };
  // The second login ended the first, so this answers because the kept row has taken over the new
  // token.
  expect((await repository.getViews(connection)).Items).toHaveLength(4);
  expect(events).toHaveLength(2); // other pages still know the old login
});

test('another address takes the place of the old one, which stays until the new one is there', async () => {
  const { database, typed, save, events } = await openForms(embyForm);
  await save({ ...typed, name: ' 书房 ' });
  const [old] = await database.getAllEmbyConnections();
  expect(old!.name).toBe('书房');
  // The login comes before the deletion, so a wrong password leaves the old row untouched.
  expect(await save({ password: 'wrong' }, old!.id)).toMatch(/^添加失败/);
  expect(await database.getAllEmbyConnections()).toEqual([old]);
  expect(await save({ host: 'localhost' }, old!.id)).toBe('添加成功！');
  const rows = await database.getAllEmbyConnections();
  expect(rows).toMatchObject([{ host: 'localhost', name: '书房' }]);
  expect(rows[0]!.id).not.toBe(old!.id);
  // One for adding and one for the change of address; the failed attempt fired none.
  expect(events).toEqual([new EmbyConnectionUpdatedEvent(), new EmbyConnectionUpdatedEvent()]);
});

test('a copy of a known server on another port leaves the login of the first alone', async () => {
  const { database, repository, typed, save } = await openForms(embyForm);
  const copy = await startMediaServer('emby');
  await save(typed);
  // User id and host match, hence the same connection id; the port differs, hence another base
  // address, and the new token is not stored.
  expect(await save({ ...typed, port: `${copy.place.port}` })).toMatch(/^该Emby连接已存在/);
  const [kept] = await database.getAllEmbyConnections();
  // Asks the first server with the token that it gave out itself.
  expect((await repository.getViews(kept!)).Items).toHaveLength(4);
});

test('a new address that the backend does not hear of leaves the old server, and no second one', async () => {
  const { database, typed, save } = await openForms(embyForm, recordingMirror(true).mirror);
  await save(typed);
  const before = await database.getAllEmbyConnections();
  // Deleting the old row is what fails here, and it comes before the new one is stored.
  expect(await save({ host: 'localhost' }, before[0]!.id)).toBe('添加失败: unreachable');
  expect(await database.getAllEmbyConnections()).toEqual(before);
});
