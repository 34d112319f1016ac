/*
 * Checks what preferences, secrets and the log leave on disk after a restart, a kill, a full disk,
 * a lost key or a clearing. The storage parts are driven directly through a minimal server object,
 * and opening a second part over the same folder plays the restart. The log needs a real server
 * and connection, since the order of calls matters there. Folders made here are removed after the
 * last test.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { serveLogFile } from './log-file';
import { servePreferences } from './preferences';
import { serveSecrets } from './secrets';
import type { HostServer } from './service';
import { connectTo, startTestServer } from './test-place';

type Ask = (method: string, args: unknown) => unknown;

/** The part's handler, over a data folder that may have been used before. */
function openPart(part: (server: HostServer) => void, dataFolder: string) {
  let ask: Ask = () => null;
  let close = () => {};
  // Offers just the three members that these parts use; a part that needs more of the server fails
  // here despite the cast.
  part({
    dataFolder,
    // The channel is ignored and a later handler replaces an earlier one, so this suits parts with
    // a single channel.
    handle: (_channel: string, handler: Ask) => {
      ask = handler;
    },
    onClose: (end: () => void) => {
      close = end;
    },
  } as unknown as HostServer);
  // `ask` is taken now, so a part must register its handler before it returns. `close` is looked
  // up when called.
  return { ask, close: () => close() };
}

const made: string[] = [];
const newFolder = () => {
  const folder = mkdtempSync(join(tmpdir(), 'storage-'));
  made.push(folder);
  return folder;
};
afterAll(() => {
  for (const folder of made) rmSync(folder, { recursive: true });
});

test('preferences keep their types and are found by prefix', () => {
  const { ask, close } = openPart(servePreferences, newFolder());
  // `a%b` guards the prefix search: if the underscore in `a_` stood for any one sign, as in SQL's
  // LIKE, this key would be found too.
  const values = { a_text: '文字', a_flag: false, a_number: 2.5, list: ['x', 'y'], 'a%b': 0 };
  for (const [key, value] of Object.entries(values)) ask('set', { key, value });
  expect(ask('get', { keys: [...Object.keys(values), 'none'] })).toEqual(values);
  // The keys come sorted, not in the order in which they were set.
  expect(ask('keys', { prefix: 'a_' })).toEqual(['a_flag', 'a_number', 'a_text']);
  ask('remove', { key: 'list' });
  expect(ask('get', { keys: ['list'] })).toEqual({});
  close();
});

test('preferences survive a killed host', async () => {
  const folder = newFolder();
  // The child has no file of its own to import from, so it gets a full module address;
  // `JSON.stringify` makes both values proper literals.
  const script = `
    import { servePreferences } from ${JSON.stringify(new URL('./preferences.ts', import.meta.url).href)};
    servePreferences({
      dataFolder: ${JSON.stringify(folder)},
      onClose() {},
      handle(_channel, ask) {
        for (let i = 0; i < 500; i++) ask('set', { key: 'key' + i, value: 'x'.repeat(5000) });
        process.stdout.write('written');
      },
    });
    setInterval(() => {}, 1000);`;
  const host = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script]);
  // The child writes this only after all 500 calls have returned.
  await once(host.stdout, 'data');
  // SIGKILL leaves no time for closing handlers, so whatever is counted below was stored by the
  // calls themselves.
  host.kill('SIGKILL');
  await once(host, 'exit');
  const { ask, close } = openPart(servePreferences, folder);
  expect(ask('keys', { prefix: '' })).toHaveLength(500);
  close();
});

test('secrets come back after a restart and lie encrypted', () => {
  const folder = newFolder();
  openPart(serveSecrets, folder).ask('set', { key: 'token', value: 'open sesame' });
  // The first part was never closed: a secret must be on disk once `set` returns.
  expect(openPart(serveSecrets, folder).ask('get', { key: 'token' })).toBe('open sesame');
  expect(readFileSync(join(folder, 'secrets')).includes('sesame')).toBe(false);
  // The mask keeps the rights of group and others: 0o600 gives 0, while 0o640 would give 0o40.
  expect(statSync(join(folder, 'secrets')).mode & 0o77).toBe(0);

  // A lost key means a new login, not a host that does not start.
  rmSync(join(folder, 'secrets.key'));
  const { ask } = openPart(serveSecrets, folder);
  expect(ask('get', { key: 'token' })).toBeUndefined();
  ask('set', { key: 'token', value: 'again' });
  // The new key must have been stored as well, or this third opening could not read the value.
  expect(openPart(serveSecrets, folder).ask('get', { key: 'token' })).toBe('again');
});

test('a full disk at the first start spoils no later one', () => {
  const folder = newFolder();
  const key = join(folder, 'secrets.key');
  // Writing to `/dev/full` fails with ENOSPC, and the link puts it where the new key is first
  // written, beside its final name.
  symlinkSync('/dev/full', `${key}.new`);
  expect(() => openPart(serveSecrets, folder)).toThrow('ENOSPC');
  rmSync(`${key}.new`);
  // As older versions have left it.
  writeFileSync(key, '');
  openPart(serveSecrets, folder).ask('set', { key: 'token', value: 'open sesame' });
  expect(openPart(serveSecrets, folder).ask('get', { key: 'token' })).toBe('open sesame');
});

test('a log that was cleared holds what came afterwards', async () => {
  const server = await startTestServer();
  // So small that its beginning soon lies in a file of its own.
  await serveLogFile(server, 100);
  const host = await connectTo(server);
  const player = host.methodChannel('velmora_player');
  const say = (log: string) => player.invoke('logd', { tag: 'T', log });
  const folder = join(server.dataFolder, 'logs');
  // Lines that come together are written together, which may take a while.
  const filesAfterOneMore = async () => {
    // Every poll adds a line, so the log grows past its 100 until the older part is moved away.
    await say('before');
    return existsSync(folder) && readdirSync(folder).sort();
  };
  await expect.poll(filesAfterOneMore).toEqual(['app.log', 'app.log.old']);
  // Sent without waiting in between, so that the clearing arrives among lines that may be written
  // together.
  await Promise.all([say('just before'), player.invoke('clearLog'), say('after')]);
  await expect.poll(() => readdirSync(folder)).toEqual(['app.log']);
  // The file is there a moment before its first line.
  const read = () => readFileSync(join(folder, 'app.log'), 'utf8');
  // Anchored at both ends, so a line from before the clearing would fail the match.
  await expect.poll(read).toMatch(/^\S+ D\/T: after\n$/);
  host.close();
  await server.close();
});
