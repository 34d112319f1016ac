/*
 * Tests the file service through a connected app and through plain HTTP requests, and compares the
 * results with the real folders of the test server. One server serves all the tests, so files left
 * by one are still there for the next, and each test works under names of its own. The middle test
 * builds links in the storage folder to check where paths may lead; the last one covers ranges,
 * over HTTP and in the parser itself.
 */
import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ConnectedHost } from '../src/host/socket-host';
import { serveFiles } from './files';
import { parseRange } from './send-file';
import type { RunningServer } from './server';
import { connectTo, placeOf, startTestServer } from './test-place';

/**
 * The app's name for what is `server.storageFolder` on this machine.
 */
const root = '/storage/emulated/0';
let server: RunningServer;
let app: ConnectedHost;

beforeAll(async () => {
  server = await startTestServer();
  serveFiles(server);
  app = await connectTo(server);
});
afterAll(async () => {
  app.close();
  await server.close();
});

test('writes, finds, lists, reads and removes', async () => {
  // The space, `%`, `#` and `?` would change or cut an address if they were not encoded.
  const path = `${root}/电影/100% #1?.txt`;
  await app.files.write(path, '你好');
  expect(readFileSync(join(server.storageFolder, '电影/100% #1?.txt'), 'utf8')).toBe('你好');
  expect(await app.files.readText(path)).toBe('你好');
  expect(await app.files.read(path)).toEqual(new TextEncoder().encode('你好'));
  // Size counts bytes: two characters of three bytes each in UTF-8.
  const entry = { name: '100% #1?.txt', path, isDirectory: false, size: 6 };
  expect(await app.files.stat(path)).toMatchObject(entry);
  expect(await app.files.list(`${root}/电影`)).toMatchObject([entry]);
  // The path ending in `..` comes out at the root and so exists. A place outside gives false here
  // and not an error, so one bad path does not spoil the whole answer.
  const paths = [path, `${root}/none`, `${root}/电影`, root, `${root}/电影/..`, '/etc'];
  expect(await app.files.existMany(paths)).toEqual([true, false, true, true, true, false]);
  await app.files.remove(`${root}/电影`);
  expect(await app.files.exists(path)).toBe(false);
  await expect(app.files.list(`${root}/电影`)).rejects.toMatchObject({ code: 'missing' });
  await expect(app.files.read(path)).rejects.toMatchObject({ code: 'missing' });
});

test('no path and no link leads out of the allowed folders, and no list in a circle', async () => {
  const { storageFolder, dataFolder } = server;
  writeFileSync(join(dataFolder, 'secrets'), 'x');
  mkdirSync(join(storageFolder, 'links'));
  symlinkSync(dataFolder, join(storageFolder, 'links/out'));
  // Its target does not exist yet: writing through such a link would create a file outside.
  symlinkSync(join(dataFolder, 'new'), join(storageFolder, 'links/broken'));
  // Leads back to a folder that contains it; following it while listing would go round without
  // end.
  symlinkSync(storageFolder, join(storageFolder, 'links/back'));
  mkdirSync(join(storageFolder, 'films'));
  symlinkSync(join(storageFolder, 'films'), join(storageFolder, 'links/in'));

  // `${root}0` begins with the same text as the root but is another folder, so comparing
  // beginnings without the slash would let it in. Behind `links/out/new` nothing exists yet, so
  // the check must also hold for places still to be created.
  const outside = [
    '/etc/passwd',
    `${root}/../../../etc/passwd`,
    `${root}0/secrets`,
    '/data/app/documents/../../secrets',
    `${root}/links/out/secrets`,
    `${root}/links/broken`,
    `${root}/links/out/new/file`,
    'etc',
    '',
  ];
  for (const path of outside) {
    await expect(app.files.stat(path), path).rejects.toMatchObject({ code: 'forbidden' });
    if (path.endsWith('broken')) continue;
    await expect(app.files.remove(path), path).rejects.toMatchObject({ code: 'forbidden' });
    // The address below is the path appended to `/files`, which needs a leading slash.
    if (!path.startsWith('/')) continue;
    const url = `${server.guard.origin}/files${path.split('/').map(encodeURIComponent).join('/')}`;
    const answer = await placeOf(server).fetch(url, { method: 'PUT', body: 'x' });
    expect([path, answer.ok]).toEqual([path, false]);
  }
  // The root itself must stay, however its path is written.
  for (const path of [root, `${root}/links/..`, `${root}//`]) {
    await expect(app.files.remove(path), path).rejects.toMatchObject({ code: 'forbidden' });
  }
  // Links that lead out, lead nowhere or go back to the storage folder are left out of the list.
  expect((await app.files.list(`${root}/links`)).map((entry) => entry.name)).toEqual(['in']);
  // Removing a link must take the link alone. Were it followed, `back` would delete the storage
  // folder and `out` the data folder, which the check after these lines would show.
  await app.files.remove(`${root}/links/in`);
  await app.files.remove(`${root}/links/back`);
  await app.files.remove(`${root}/links/out`);
  expect([existsSync(storageFolder), existsSync(join(dataFolder, 'secrets'))]).toEqual([
    true,
    true,
  ]);
});

test('players get the range that they ask for', async () => {
  await app.files.write(`${root}/film.mp4`, '0123456789');
  const get = (range: string) =>
    placeOf(server).fetch(app.files.address(`${root}/film.mp4`), { headers: { range } });
  // Both ends count, so 2-4 is three bytes.
  const part = await get('bytes=2-4');
  expect([part.status, part.headers.get('content-range'), await part.text()]).toEqual([
    206,
    'bytes 2-4/10',
    '234',
  ]);
  // The last of the ten bytes has the place 9, so 10 is already beyond the end.
  expect((await get('bytes=10-')).status).toBe(416);

  // For a size of 10: an end of 99 is cut to 9, `-3` means the last three bytes and starts at 10 -
  // 3 = 7, and `-99` is cut to the whole file. `-0` asks for no bytes and lies outside. A reversed
  // range, several ranges or none give null.
  const cases: [string | undefined, ReturnType<typeof parseRange>][] = [
    ['bytes=0-', { start: 0, end: 9 }],
    ['bytes=8-99', { start: 8, end: 9 }],
    ['bytes=-3', { start: 7, end: 9 }],
    ['bytes=-99', { start: 0, end: 9 }],
    ['bytes=-0', 'outside'],
    ['bytes=5-2', null],
    ['bytes=0-1,4-5', null],
    [undefined, null],
  ];
  // The text is compared along with the result so that a failure names its case.
  for (const [text, range] of cases) expect([text, parseRange(text, 10)]).toEqual([text, range]);
});
