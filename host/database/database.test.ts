/*
 * Tests the database from both ends: through a server and its socket, with a page that leaves
 * while its writes are under way, and in a separate process that is killed while storing. Both
 * then read the rows back over a new connection. The temporary folder holds the file of the killed
 * process and goes after all tests.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import Sqlite from 'better-sqlite3';
import { afterAll, expect, test } from 'vitest';
import { connectTo, startTestServer } from '../test-place';
import { attachDatabase } from './attach-database';

const folder = mkdtempSync(join(tmpdir(), 'database-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('the page reaches the file in its own thread, and a reload loses nothing', async () => {
  const server = await startTestServer();
  attachDatabase(server);
  const first = await connectTo(server);
  await first.database.open('test.db');
  await first.database.run('CREATE TABLE songs (id INTEGER PRIMARY KEY, name TEXT, length REAL)');
  const insert = 'INSERT INTO songs (name, length) VALUES (?1, ?2)';
  // Quotes, Chinese characters and sevenths show whether text and fractions come back unchanged.
  const songs = Array.from({ length: 2500 }, (_, index) => ({
    sql: insert,
    params: [`"歌" ${index}`, index / 7],
  }));
  // Not awaited yet, so that the next insert is sent while this batch is still pending.
  const stored = first.database.batch(songs);
  // Asked for while the batch runs; the page goes before any answer came.
  const last = first.database.run(insert, [null, 1]);
  await stored;
  first.close();
  // Closing the page may reject this call. Whether its row was stored is settled by the count of
  // 2501 below.
  await last.catch(() => {});

  const second = await connectTo(server);
  await second.database.open('test.db');
  const rows = await second.database.query('SELECT name, length FROM songs ORDER BY id');
  expect(rows).toHaveLength(2501);
  expect(rows[2499]).toEqual({ name: '"歌" 2499', length: 2499 / 7 });
  expect(rows[2500]).toEqual({ name: null, length: 1 });
  await expect(second.database.query('SELECT nothing')).rejects.toMatchObject({
    code: 'SQLITE_ERROR',
  });
  await expect(second.database.open('../outside.db')).rejects.toThrow('Not a file name');
  second.close();
  await server.close();
});

/** Stores batches of 500 rows until it is killed, and counts them on its output. */
const writer = `
  import { DatabaseEngine } from ${JSON.stringify(new URL('./engine.ts', import.meta.url).href)};
  const engine = new DatabaseEngine(${JSON.stringify(folder)});
  const ask = (message) => engine.handle(JSON.stringify({ id: 1, ...message }), () => {});
  ask({ do: 'open', file: 'killed.db' });
  ask({ do: 'run', sql: 'CREATE TABLE rows (batch INTEGER)' });
  for (let batch = 1; ; batch++) {
    const steps = Array(500).fill([0, [batch]]);
    ask({ do: 'batch', sql: ['INSERT INTO rows VALUES (?1)'], steps });
    console.log(batch);
  }
`;

test('a killed process loses nothing that was stored and leaves no half batch', async () => {
  // The script is passed as text and imports a TypeScript file, hence the loader and the module
  // type.
  const args = ['--import', 'tsx', '--input-type=module', '--eval', writer];
  const child = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] });
  let answered = 0;
  for await (const line of createInterface(child.stdout)) {
    answered = Number(line);
    // Lines already in the pipe are still read after the kill, so the last number may be above 20.
    // The loop ends when the output closes.
    if (answered === 20) child.kill('SIGKILL');
  }
  const file = new Sqlite(join(folder, 'killed.db'));
  const stored = file.prepare('SELECT count(*) FROM rows').pluck().get() as number;
  expect(answered).toBeGreaterThanOrEqual(20);
  expect(stored % 500).toBe(0);
  // A batch may be stored without its number having been printed, so more is allowed but less is
  // not: with 20 answered, 10,500 rows pass, 9,500 mean a lost batch, and 10,250 fail the check
  // for half batches.
  expect(stored / 500).toBeGreaterThanOrEqual(answered);
  file.close();
});
