/*
 * Checks the connection to the database file from outside: which texts end up readable in it, what
 * becomes of secrets when the key store fails or has lost its key, and in which order statements
 * arrive. The tests open the app's database over a door and a memory host. The door stands for the
 * file and the host brings the key store, so the same door under a new host is a file whose key is
 * gone. Two tests use a real folder, because they search the bytes of the closed file.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { MemoryHost } from '../../host/memory-host';
import { smbConnectionTable } from '../connections/smb-connection-entity';
import { DownloadTaskEntity, downloadTaskTable } from '../downloads/download-task-entity';
import { tokenTable } from '../logins/token-entities';
import { openAppDatabase } from '../open-app-database';
import { memoryDatabaseDoor } from '../testing/memory-database-door';
import { makeOldDatabase } from '../testing/old-database';

// Vitest runs a function returned from beforeAll as clean-up, and a spy is a function; void keeps
// it from being returned.
beforeAll(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
const folder = mkdtempSync(join(tmpdir(), 'database-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Each secret in these rows contains 7261, so one search of the file's bytes finds any of them.
 */
const token = { id: 1, accessToken: 'access-7261', refreshToken: 'refresh-7261', expiresIn: 3600 };
const share = smbConnectionTable.row({
  id: 'a',
  name: '客厅',
  ip: '10.0.0.2',
  password: 'password-7261',
  sharePath: 'media',
  createdAt: 1,
});
/**
 * The secret here is part of an address, not a column of its own.
 */
const download = DownloadTaskEntity.create({
  mediaPath: 'baidu://a',
  mediaTitle: 'a',
  fileName: 'a',
  localPath: '',
  remoteUrl: 'https://drive/a?access_token=token-7261',
  status: 1,
  downloadedBytes: 0,
  totalBytes: 0,
  createdAt: 1,
  updatedAt: 1,
});
const readShares = 'SELECT * FROM smb_connections';

test('the file holds no readable password or token, not even of deleted rows', async () => {
  const door = memoryDatabaseDoor(folder);
  const { connection } = await openAppDatabase(new MemoryHost({ database: door }));
  await connection.batch([
    tokenTable.save(token),
    smbConnectionTable.save(share),
    downloadTaskTable.save(download),
  ]);
  expect(await connection.all(smbConnectionTable, readShares)).toEqual([share]);
  // The row is created without an id; the first one stored in a new file gets 1.
  expect(await connection.all(downloadTaskTable, 'SELECT * FROM download_task')).toEqual([
    { ...download, id: 1 },
  ]);
  door.close();
  expect(readFileSync(join(folder, 'app_database.db')).includes('7261')).toBe(false);
});

test('secrets that an older version wrote as they are become unreadable, also deleted ones', async () => {
  const oldFolder = join(folder, 'old');
  mkdirSync(oldFolder);
  const old = memoryDatabaseDoor(oldFolder);
  const deleted = Array.from({ length: 99 }, (_, id) => ({
    sql: `INSERT INTO refresh_token_baidu VALUES (${id}, 'deleted-7261', 'deleted-7261', 1, 1)`,
  }));
  await makeOldDatabase(old, 12, [
    ...deleted,
    { sql: 'DELETE FROM refresh_token_baidu' },
    { sql: "INSERT INTO TokenEntity VALUES (1, 'access-7261', 'refresh-7261', 3600)" },
    {
      sql: "INSERT INTO smb_connections VALUES (NULL, '客厅', 'x', NULL, NULL, 'plain-7261', 'x', 1, 1)",
    },
  ]);
  old.close();
  const holdsSecrets = () => readFileSync(join(oldFolder, 'app_database.db')).includes('7261');
  // Proves that the search finds secrets in the old file; otherwise the last expectation could
  // hold for no reason.
  expect(holdsSecrets()).toBe(true);

  const door = memoryDatabaseDoor(oldFolder);
  const { connection } = await openAppDatabase(new MemoryHost({ database: door }));
  expect(await connection.first(tokenTable, 'SELECT * FROM TokenEntity')).toEqual(token);
  expect(await connection.first(smbConnectionTable, readShares)).toMatchObject({
    password: 'plain-7261',
  });
  door.close();
  expect(holdsSecrets()).toBe(false);
});

test('a key store that fails for a moment takes no secret away', async () => {
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  const first = await openAppDatabase(host);
  await first.connection.run(smbConnectionTable.save(share));
  const { connection } = await openAppDatabase(host);
  // Only the next request for the key fails, so the same query succeeds right afterwards.
  const reading = vi.spyOn(host.secrets, 'get').mockRejectedValueOnce(new Error('locked'));
  await expect(connection.all(smbConnectionTable, readShares)).rejects.toThrow('locked');
  expect(await connection.all(smbConnectionTable, readShares)).toEqual([share]);
  reading.mockRestore();
});

test('a lost key means a new login; plain values that look protected stay', async () => {
  const door = memoryDatabaseDoor();
  const first = await openAppDatabase(new MemoryHost({ database: door }));
  await first.connection.batch([tokenTable.save(token), smbConnectionTable.save(share)]);
  // Goes in as plain SQL text without a protect list, so nothing encrypts it on the way.
  const looksProtected = 'protected:0123456789abcdef:c2VjcmV0';
  await first.connection.run(
    `INSERT INTO smb_connections (id, name, ip, password, sharePath, createdAt) VALUES ('b', 'x', 'x', '${looksProtected}', 'x', 1)`,
  );

  const { connection } = await openAppDatabase(new MemoryHost({ database: door }));
  // A token row is useless without its required secrets and is left out; the share below stays,
  // with null as its password.
  expect(await connection.first(tokenTable, 'SELECT * FROM TokenEntity')).toBeNull();
  const shares = await connection.all(smbConnectionTable, `${readShares} ORDER BY id`);
  expect(shares.map(({ password }) => password)).toEqual([null, looksProtected]);
  await connection.run(tokenTable.save(token));
  expect(await connection.first(tokenTable, 'SELECT * FROM TokenEntity')).toEqual(token);
});

test('statements keep their order behind one that is still being encrypted', async () => {
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  const { connection } = await openAppDatabase(host);
  // Nothing is awaited here: the save is still encrypting when the other three are asked for, and
  // they must queue behind it. If the delete overtook the save, the last query would find a row.
  const save = connection.run(tokenTable.save(token));
  const read = connection.first(tokenTable, 'SELECT * FROM TokenEntity');
  const remove = connection.run('DELETE FROM TokenEntity');
  const empty = connection.query('SELECT * FROM TokenEntity');
  expect(await read).toEqual(token);
  expect(await empty).toEqual([]);
  await Promise.all([save, remove]);
});

test('a batch is stored as a whole or not at all', async () => {
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  const { connection } = await openAppDatabase(host);
  // The second insert repeats the id "a" and fails, which must undo the first one, too.
  const failing = connection.batch([
    smbConnectionTable.insert(share),
    smbConnectionTable.insert(share),
  ]);
  const after = connection.all(smbConnectionTable, readShares);
  await expect(failing).rejects.toThrow('UNIQUE');
  expect(await after).toEqual([]);
});
