/*
 * Runs the manager and the source against a file list server that listens on a real port and
 * serves a temporary folder. Tests set faults on the server to bend its answers, and read its
 * journal to count the requests that reached it. The rows returned by the fixture show which
 * tokens were kept. A row without a token makes the first question log in, so login counts start
 * from there.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { makeFileListServer } from '../../../standins/file-list/file-list-server';
import { isCancelled } from '../../base/http/http-client';
import { connectToServers, webDavSourceOf } from './web-dav-fixture';

const login = { username: 'anna', password: 'secret' };
const API_LOGIN = { path: '/api/auth/login' };

/**
 * The files are empty; only their names matter here. With isCloud the files' own addresses are
 * ones that must not get the login.
 */
async function startServer({ names = ['b.mkv', 'A.mkv', 'a.mkv'], isCloud = false } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'web-dav-'));
  for (const name of names) writeFileSync(join(folder, name), '');
  const server = makeFileListServer({ ...login, folder, isCloud });
  // Runs after a failed test, too. The server is closed before the folder that it serves is
  // removed.
  onTestFinished(async () => {
    await server.close();
    rmSync(folder, { recursive: true });
  });
  return { server, url: await server.listen() };
}

beforeEach(connectToServers);

// Removal needs a clear "missing". A success with null data proves nothing, so isGone has to
// reject: taking it for true would report a file as removed that may still be there.
test('a file is gone only when the server says so', async () => {
  const { server, url } = await startServer();
  const { source } = webDavSourceOf({ id: 'w', url, ...login });
  const row = { path: 'webdav://w/a.mkv', thirdPartId: '/a.mkv', connectionId: 'w' };
  expect(await source.isGone({ ...row, thirdPartId: '/c.mkv' })).toBe(true);
  server.faults.set({ path: '/api/fs/get', body: { code: 200, message: 'success', data: null } });
  await expect(source.isGone(row)).rejects.toMatchObject({ kind: 'refused' });
});

test('a file that is gone and a login that was removed are told as what they are', async () => {
  const { url } = await startServer();
  const { source, rows } = webDavSourceOf({ id: 'w', url, ...login });
  const row = { path: 'webdav://w/c.mkv', thirdPartId: '/c.mkv', connectionId: 'w' };
  await expect(source.playAddress(row)).rejects.toMatchObject({ message: '文件不存在' });
  // The stored token has ended, so the question leads to a new login, and that one fails on the
  // changed password. The user must hear of the password and not of a missing file.
  rows.set('w', { ...rows.get('w')!, password: 'changed elsewhere', token: 'ended' });
  await expect(source.playAddress(row)).rejects.toMatchObject({ message: '用户名或密码错误' });
});

// With 500 entries to a page, 1001 files take three requests: 500, 500 and 1. Sorting each page
// alone would leave 10.mkv, which belongs right after 1.mkv, in the wrong place wherever the pages
// split.
test('a long folder comes in pages and is sorted as a whole', async () => {
  const names = Array.from({ length: 1001 }, (_, index) => `${index}.mkv`);
  const { server, url } = await startServer({ names });
  const { manager, rows } = webDavSourceOf({ id: 'w', url, ...login });
  const { files } = await manager.getDirList(rows.get('w')!, '/');
  expect(files.map(({ name }) => name)).toEqual([...names].sort());
  expect(server.journal.read({ path: '/api/fs/list' })).toHaveLength(3);
});

test('a folder whose end is never reached ends where nothing new comes, or with who reads it', async () => {
  const names = Array.from({ length: 3 }, (_, index) => ({ name: `${index}.mkv` }));
  const { server, url } = await startServer();
  const { source } = webDavSourceOf({ id: 'w', url, ...login });
  const folder = { connectionId: 'w', thirdPartId: null };
  const answerWith = (content: unknown) => {
    // The total promises a million entries while each page brings the same content. Reading must
    // stop once a page adds nothing new, keep the three names once each, and say that the list is
    // cut short.
    const data = { content, total: 1_000_000 };
    server.faults.set({ path: '/api/fs/list', body: { code: 200, message: 'success', data } });
  };
  for (const [content, count] of [
    [names, 3],
    [null, 0],
  ] as const) {
    answerWith(content);
    const { entries, isCutShort } = await source.list(folder);
    expect([entries.length, isCutShort]).toEqual([count, true]);
  }

  server.faults.clear();
  server.faults.set({ path: '/api/fs/list', noAnswer: true });
  const left = new AbortController();
  const listed = source.list(folder, { signal: left.signal });
  const before = server.journal.read({ path: '/api/fs/list' }).length;
  // Waits until the request has reached the server, so that the abort hits a question under way
  // and not one still to be sent.
  await vi.waitFor(() =>
    expect(server.journal.read({ path: '/api/fs/list' })).not.toHaveLength(before),
  );
  left.abort();
  await expect(listed).rejects.toSatisfy(isCancelled);
});

test('an ended token is renewed once, for its own connection', async () => {
  const { server, url } = await startServer();
  const ended = { url, ...login, token: 'ended' };
  const { manager, rows } = webDavSourceOf({ id: 'other', ...ended }, { id: 'w', ...ended });
  const list = () => manager.getDirList(rows.get('w')!, '/');
  // Both listings meet the ended token at the same time and must share one login. The other row
  // has the same server and account, yet keeps its old token, because renewal belongs to one
  // connection.
  const [one, other] = await Promise.all([list(), list()]);
  expect(one.files.map(({ name }) => name)).toEqual(['A.mkv', 'a.mkv', 'b.mkv']);
  expect(other).toEqual(one);
  expect(server.journal.read(API_LOGIN)).toHaveLength(1);
  expect(rows.get('other')!.token).toBe('ended');
  expect(rows.get('w')!.token).not.toBe('ended');

  // A server that refuses new tokens, too, is not asked for ever.
  server.faults.set({ path: '/api/fs/*', expired: true });
  // The login still works here, but its new token is refused as well. One more login brings the
  // count to two, and then the failure is passed on.
  await expect(list()).rejects.toMatchObject({ kind: 'signedOut' });
  expect(server.journal.read(API_LOGIN)).toHaveLength(2);
});

test('a wrong password does not lock the user out, however much is asked', async () => {
  const { server, url } = await startServer();
  const { manager, rows } = webDavSourceOf({ id: 'w', url, username: 'anna', password: 'old' });
  // Twenty folders with the same wrong password reach the server as one login; the other nineteen
  // fail without asking it again. Only a login that the user starts with other details goes
  // through, as tryLogin shows below.
  for (let folder = 0; folder < 20; folder++) {
    await expect(manager.getDirList(rows.get('w')!, `/${folder}`)).rejects.toThrow('密码');
  }
  expect(server.journal.read(API_LOGIN)).toHaveLength(1);
  expect(await manager.testConnection(rows.get('w')!)).toBe(false);
  expect(await manager.tryLogin({ ...rows.get('w')!, ...login })).not.toBe('');
});

test('a login that comes late changes nothing that the user has changed meanwhile', async () => {
  const { server, url } = await startServer();
  const { manager, rows } = webDavSourceOf({ id: 'w', url, ...login });
  // The delay holds the answer back while the row is changed below. When the token arrives, the
  // manager reads the row again, finds another login in it and leaves it alone; otherwise the old
  // server's token would replace "its own".
  server.faults.set({ ...API_LOGIN, delay: 50 });
  const old = rows.get('w')!;
  const loggedIn = manager.login(old);
  const changed = { ...old, url: 'http://elsewhere', token: 'its own' };
  rows.set('w', changed);
  await loggedIn;
  expect(rows.get('w')).toEqual(changed);
});

test('the test of a connection lists the folder in which browsing begins', async () => {
  const { server, url } = await startServer();
  const { manager, rows } = webDavSourceOf({ id: 'w', url, ...login, path: 'films/' });
  // False, because the server has no such folder although the login succeeds. The "/" asked for
  // stands for the connection's own path, and "films/" is sent as "/films". The password in the
  // body stays empty: it is not that of the login.
  expect(await manager.testConnection(rows.get('w')!)).toBe(false);
  const [listing] = server.journal.read({ path: '/api/fs/list' });
  expect(JSON.parse(listing!.body)).toEqual({
    ...{ path: '/films', password: '', page: 1, per_page: 500, refresh: false },
  });
});

test('the password goes to the server itself, and not to where its files lie', async () => {
  for (const isCloud of [false, true]) {
    const { url } = await startServer({ isCloud });
    const { source } = webDavSourceOf({ id: 'w', url, ...login });
    const { entries } = await source.list({ connectionId: 'w', thirdPartId: null });
    const request = await source.open(entries[0]!, {
      folder: { connectionId: 'w', thirdPartId: null },
      key: '',
    });
    // Only an address on the server itself gets the Authorization header. The same rule decides
    // playLogin, which answers null for the cloud, so that known has no password.
    const headers = isCloud ? {} : { Authorization: `Basic ${btoa('anna:secret')}` };
    expect(request).toEqual({ url: expect.stringMatching(/\/p\/A\.mkv\?sign=/), headers });
    const file = { path: 'webdav://w/A.mkv', thirdPartId: '/A.mkv', connectionId: 'w' };
    const [address, known] = await Promise.all([source.playAddress(file), source.playLogin(file)]);
    expect(address).toBe(request!.url);
    expect(known?.password).toBe(isCloud ? undefined : 'secret');
  }
});

// Without any row, list fails as "missing" before a request is made, and that text is shown as it
// is. The prefix does not fail but falls back to "unknown".
test('a connection that is gone says so', async () => {
  const { source } = webDavSourceOf();
  const failure = await source.list({ connectionId: 'w', thirdPartId: null }).catch((it) => it);
  expect(source.explainFailure(failure)).toBe('该连接已被删除');
  expect(await source.getPreFix('w')).toBe('webdav://unknown');
});
