/*
 * Runs the opened app database against in-memory hosts to pin down what its connection promises:
 * secrets unreadable on disk, behaviour once the key is gone, statement order and all-or-nothing
 * batches. The first test uses a real file in a temporary folder, since it must look at the stored
 * bytes. The others only go through the connection.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { MemoryHost } from '../host/memory-host';
import { smbConnectionTable } from './entities/smb-connection-entity';
import { tokenTable } from './entities/token-entities';
import { openAppDatabase } from './open-app-database';
import { memoryDatabaseDoor } from './testing/memory-database-door';

const folder = mkdtempSync(join(tmpdir(), 'database-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Every secret in these tests ends in the same digits, so one search of the raw file covers the
 * password and both tokens.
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
const readShares = 'SELECT * FROM smb_connections';

test('the file holds no readable password or token, not even of deleted rows', async () => {
  const door = memoryDatabaseDoor(folder);
  const { connection } = await openAppDatabase(new MemoryHost({ database: door }));
  // An older version wrote this one as it is.
  await connection.run(
    "INSERT INTO smb_connections (id, name, ip, password, sharePath, createdAt) VALUES ('old', 'x', 'x', 'plain-7261', 'x', 1)",
  );
  // Saving through the tables is what protects the marked columns; the raw INSERT above bypasses
  // that and leaves its password as written.
  await connection.batch([tokenTable.save(token), smbConnectionTable.save(share)]);
  const [old] = await connection.all(smbConnectionTable, `${readShares} WHERE id = 'old'`);
  expect(old?.password).toBe('plain-7261');
  // Writing the row back through its table replaces the plain password, and the row is then
  // deleted. The byte search below therefore also covers what the old values leave behind in the
  // file.
  await connection.run(smbConnectionTable.update(old!));
  await connection.run("DELETE FROM smb_connections WHERE id = 'old'");

  expect(await connection.all(smbConnectionTable, readShares)).toEqual([share]);
  door.close();
  // The search runs over raw bytes rather than rows, so leftovers in unused parts of the file
  // would be found too.
  expect(readFileSync(join(folder, 'app_database.db')).includes('7261')).toBe(false);
});

test('a lost key means a new login; plain values that look protected stay', async () => {
  const door = memoryDatabaseDoor();
  const first = await openAppDatabase(new MemoryHost({ database: door }));
  await first.connection.batch([tokenTable.save(token), smbConnectionTable.save(share)]);
  const looksProtected = 'protected:0123456789abcdef:c2VjcmV0';
  await first.connection.run(
    `INSERT INTO smb_connections (id, name, ip, password, sharePath, createdAt) VALUES ('b', 'x', 'x', '${looksProtected}', 'x', 1)`,
  );

  // The same door with a new host: the rows are still there, but the key of the first host is not.
  const { connection } = await openAppDatabase(new MemoryHost({ database: door }));
  expect(await connection.first(tokenTable, 'SELECT * FROM TokenEntity')).toBeNull();
  const shares = await connection.all(smbConnectionTable, `${readShares} ORDER BY id`);
  // In id order: share "a" keeps its row but loses the password, while "b" never was encrypted and
  // comes back unchanged despite its prefix.
  expect(shares.map(({ password }) => password)).toEqual([null, looksProtected]);
  await connection.run(tokenTable.save(token));
  expect(await connection.first(tokenTable, 'SELECT * FROM TokenEntity')).toEqual(token);
});

test('statements keep their order behind one that is still being encrypted', async () => {
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  const { connection } = await openAppDatabase(host);
  // Nothing is awaited until all four are issued, so the read must wait for the save and the last
  // query for the delete.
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
  // Both rows have the id "a", so the second insert breaks the key and the first must be undone
  // with it.
  const failing = connection.batch([
    smbConnectionTable.insert(share),
    smbConnectionTable.insert(share),
  ]);
  const after = connection.all(smbConnectionTable, readShares);
  await expect(failing).rejects.toThrow('UNIQUE');
  expect(await after).toEqual([]);
});
