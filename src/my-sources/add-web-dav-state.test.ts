/*
 * Checks AddWebDavState against hand-made services instead of a real server or database. Stored
 * rows, backend copies and events land in variables that beforeEach empties, and token decides how
 * the login ends. Most cases go through save, which opens a form, types into it, saves and returns
 * the text of the last toast.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AccountStatusUpdatedEvent } from '../app/events';
import { appRouter } from '../app/navigator';
import { Scope } from '../base/scope';
import { WebDavConnection } from '../database/connections/web-dav-connection';
import type { AccountCopy } from '../database/logins/account-operations';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { AddWebDavState, type WebDavForm } from './add-web-dav-state';

const typed = { host: 'nas', port: '5244', username: 'anna', password: 'secret' };
const stored = WebDavConnection.create({
  ...{ id: 'w', name: 'NAS', url: 'https://nas', createdAt: 1, token: 'old' },
  ...{ username: 'anna', password: 'secret', path: '/dav' },
});

let rows: Map<string, WebDavConnection>;
/**
 * An Error is thrown by the login, while a string is returned as its token.
 */
let token: string | Error;
let copies: AccountCopy[];
let events: object[];
const close = vi.fn();
/**
 * The spy and close are made once for the whole file, so beforeEach has to clear their calls. It
 * also gives the spy an empty result, so that saving does not really navigate.
 */
const opened = vi.spyOn(appRouter, 'pushAndPopUntil');

beforeEach(() => {
  rows = new Map();
  token = 'token';
  copies = [];
  events = [];
  dialogHost.toasts = [];
  close.mockClear();
  opened.mockReset().mockResolvedValue(undefined);
});

function openForm(connectionId: string | null = null): AddWebDavState {
  const services = {
    manager: {
      tryLogin: async () => {
        if (token instanceof Error) throw token;
        return token;
      },
      saveConnection: async (row: WebDavConnection) => void rows.set(row.id!, row),
    },
    repository: {
      getWebDavConnection: async (id: string) => rows.get(id) ?? null,
      shareAccount: (copy: AccountCopy) => void copies.push(copy),
    },
    events: { fire: (event: object) => void events.push(event) },
  };
  const args = { isEdit: connectionId !== null, connectionId, contentType: 'music' } as const;
  return new AddWebDavState(services, { args, close, scope: new Scope() });
}
async function save(form: Partial<WebDavForm>, edited: string | null = null) {
  const state = openForm(edited);
  // An edited row arrives after the form has opened. Waiting for its host makes sure that the
  // typed changes are laid over the stored values.
  if (edited) await expect.poll(() => state.form.host).not.toBe('');
  state.change(form);
  await state.save();
  return dialogHost.toasts.at(-1)?.text;
}

test('a server is stored with the place in which its files begin, and the backend has a copy', async () => {
  // No path is typed, yet the row must get '/dav', the place that the end of this token names.
  token = 'webdav_standard:YTpi:dav';
  expect(await save(typed)).toBe('WebDAV配置已保存');
  const [row] = [...rows.values()];
  expect(row).toMatchObject({ url: 'http://nas:5244', token, path: '/dav', name: '我的WebDAV' });
  const copy = JSON.parse(copies[0]!.configInfo);
  // The copy for the backend carries the password but no token, while the row on the phone keeps
  // its token.
  expect(copy).toMatchObject({ id: row!.id, password: 'secret', token: null, path: '/dav' });
  expect(events).toEqual([new AccountStatusUpdatedEvent()]);
  expect(opened.mock.calls[0]![0].args).toMatchObject({
    connectionId: row!.id,
    contentType: 'music',
  });

  // The same input without a path is a duplicate of the row stored with '/dav'. Another path on
  // the same server makes a second row.
  expect(await save(typed)).toBe('该WebDAV连接已存在,请勿重复添加');
  expect(await save({ ...typed, path: 'films' })).toBe('WebDAV配置已保存');
  expect([...rows.values()].map(({ path }) => path)).toEqual(['/dav', 'films']);
});

// Each row pairs the expected warning with one bad field. A host may carry neither a login nor a
// protocol and path, and nothing is stored in any of the cases.
test.each<[string, Partial<WebDavForm>]>([
  ['请输入服务器名称', { ...typed, name: '' }],
  ['请输入服务器IP', { ...typed, host: '' }],
  ['服务器IP不正确', { ...typed, host: 'anna:secret@nas' }],
  ['服务器IP不正确', { ...typed, host: 'http://nas/dav' }],
])('says "%s"', async (text, form) => {
  expect(await save(form)).toBe(text);
  expect(rows.size).toBe(0);
});

test('a refused change leaves the working connection alone', async () => {
  rows.set('w', stored);
  // The login fails in two ways, first by throwing and then by returning a token that does not
  // count as a login. The stored row must be the very same object afterwards.
  token = new Error('wrong');
  expect(await save({ password: 'new' }, 'w')).toBe('连接失败: wrong');
  token = '';
  expect(await save({ password: 'new' }, 'w')).toBe('登录失败，请检查用户名和密码');
  expect(rows.get('w')).toBe(stored);
  expect(await save({}, 'w')).toBe('未修改任何信息');
  // The save without changes closed the page; the two refused ones left it open.
  expect(close).toHaveBeenCalledOnce();
  token = 'new token';
  expect(await save({ host: 'other' }, 'w')).toBe('成功修改WebDAV连接');
  expect(rows.get('w')).toMatchObject({ url: 'https://other', token, path: '/dav' });
});
