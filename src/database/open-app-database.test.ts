/*
 * Checks that a database file of whatever version opens as one of the present schema, with its
 * rows kept where they can be. Old files are made by makeOldDatabase, opened by openAppDatabase
 * and then queried directly. Most tests keep the database in memory; the one for a failed upgrade
 * needs a real file to compare its bytes. One helper fills each table and serves both as a check
 * and as the measure for upgraded files.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { SqlValue } from '../host/host';
import { MemoryHost } from '../host/memory-host';
import type { Connection } from './file/connection';
import { schemaStatements, tables } from './file/schema';
import type { Table } from './file/table';
import { openAppDatabase } from './open-app-database';
import { memoryDatabaseDoor } from './testing/memory-database-door';
import { makeOldDatabase } from './testing/old-database';
import { openMemoryDatabase } from './testing/open-memory-database';

// The spy stays for the whole file, as the last test reads the logged lines. Without void the hook
// would return the mock, and Vitest calls a function returned from beforeAll as its cleanup.
beforeAll(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
const folder = mkdtempSync(join(tmpdir(), 'database-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * The media row goes first because the favourite refers to its path.
 */
const oldRows = [
  "INSERT INTO scraper_media (path, title, mediaId, video) VALUES ('115://电影/a.mkv', '雾港来信', 7, 1)",
  "INSERT INTO scraper_media_history (mediaPath, watchedAt, watchDuration) VALUES ('115://电影/a.mkv', 5, 60)",
  "INSERT INTO scraper_media_favorites (mediaPath, createdAt) VALUES ('115://电影/a.mkv', 6)",
  "INSERT INTO TokenEntity VALUES (1, 'old access', 'old refresh', 3600)",
].map((sql) => ({ sql }));

test('a new file holds the whole schema and nothing else', async () => {
  const { database } = await openMemoryDatabase();
  // Names starting with "sqlite_" belong to SQLite itself, such as its automatic indexes, and are
  // not counted. Both counts have to be adjusted when the schema gains or loses a table or an
  // index.
  const found = await database.connection.query<{ type: string; count: number }>(
    "SELECT type, count(*) AS count FROM sqlite_master WHERE name NOT LIKE 'sqlite_%' GROUP BY type",
  );
  expect(found).toEqual([
    { type: 'index', count: 23 },
    { type: 'table', count: 25 },
  ]);
  // Counts would not notice a changed column or rule, so one table and one index are compared word
  // for word.
  expect(schemaStatements).toContain(
    'CREATE TABLE IF NOT EXISTS `scraper_media_favorites` (`id` INTEGER PRIMARY KEY AUTOINCREMENT, `mediaPath` TEXT NOT NULL, `createdAt` INTEGER NOT NULL, `tags` TEXT, `notes` TEXT, `priority` INTEGER, FOREIGN KEY (`mediaPath`) REFERENCES `scraper_media` (`path`) ON UPDATE NO ACTION ON DELETE CASCADE)',
  );
  expect(schemaStatements).toContain(
    'CREATE UNIQUE INDEX `index_folder_sync_tracker_scraperType_connectionId_folderId` ON `folder_sync_tracker` (`scraperType`, `connectionId`, `folderId`)',
  );
});

/** Writes a full row into every table and reads it back. */
async function fillEveryTable(connection: Connection): Promise<unknown[]> {
  // Clears what oldRows put in, or the check for exactly one row per table would fail on upgraded
  // files. The favourite goes with its media row through ON DELETE CASCADE.
  await connection.run('DELETE FROM scraper_media');
  await connection.run('DELETE FROM TokenEntity');
  const found: unknown[] = [];
  // Parents come before the tables that refer to them.
  const order = [...tables].sort((a, b) => Number(!!a.options.parent) - Number(!!b.options.parent));
  for (const table of order as unknown as Table<Record<string, never>>[]) {
    // Numbers follow the column's position, so the third column gets 3 if it is numeric. All texts
    // are the same, which also satisfies foreign keys: a mediaPath of "一" finds the media row
    // whose path is "一".
    const value = (kind: string, index: number): SqlValue | boolean =>
      kind === 'boolean' ? true : /text|protected/.test(kind) ? '一' : index + 1;
    const row = Object.fromEntries(
      table.columns.map(({ field, kind }, index) => [field, value(kind, index)]),
    );
    await connection.run(table.save(row as never));
    // The second save must overwrite the first row, neither failing nor adding another.
    await connection.run(table.save(row as never));
    const columns = table.columns.map(({ name }) => `\`${name}\``).join();
    const rows = await connection.all(table, `SELECT ${columns} FROM \`${table.name}\``);
    expect(rows).toEqual([row]);
    found.push(rows);
  }
  return found;
}

test('a file of any older version keeps its rows and works like a new one', async () => {
  // What a new file gives back is the measure for each upgraded one below.
  const fresh = await fillEveryTable((await openMemoryDatabase()).database.connection);
  // Version 3 is the oldest that gets upgraded. At 20 the migrations are skipped and only the
  // mending of old upgrades is left to do.
  for (let version = 3; version <= 20; version++) {
    const host = new MemoryHost({ database: memoryDatabaseDoor() });
    await makeOldDatabase(host.database, version, oldRows);

    const { connection, scraperMediaDao, tokenDao } = await openAppDatabase(host);
    const [played] = await connection.query(
      'SELECT watchDuration, season, createdAt FROM scraper_media_history JOIN scraper_media_favorites USING (mediaPath)',
    );
    // The version is part of the comparison so that a failure shows which round of the loop it
    // was.
    expect([version, played]).toEqual([version, { watchDuration: 60, season: null, createdAt: 6 }]);
    expect(await scraperMediaDao.getScraperMediaByPath('115://电影/a.mkv')).toMatchObject({
      title: '雾港来信',
      video: true,
      country: null,
    });
    expect(await tokenDao.getToken()).toMatchObject({ accessToken: 'old access' });
    expect(await connection.query('PRAGMA user_version')).toEqual([{ user_version: 20 }]);
    expect(await fillEveryTable(connection)).toEqual(fresh);
  }
});

// 0 stands for a new file, 1 for one that is dropped and rebuilt, the others for upgrades of
// different length.
test.each([0, 1, 10, 14, 19])(
  'two pages may open a file of version %i at once',
  async (version) => {
    const host = new MemoryHost({ database: memoryDatabaseDoor() });
    // A file for version 1 is built as version 3 and then relabelled by the next line.
    if (version > 0) await makeOldDatabase(host.database, Math.max(version, 3), oldRows);
    if (version > 0) await host.database.run(`PRAGMA user_version = ${version}`);
    // Both may read the old version before either has written. The one whose batch then fails
    // finds the version already at 20 and carries on instead of throwing.
    const [{ connection }] = await Promise.all([openAppDatabase(host), openAppDatabase(host)]);
    await fillEveryTable(connection);
  },
);

test('episode lists from before version 11 go, what was known of their seasons stays', async () => {
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  await makeOldDatabase(host.database, 10);
  await host.database.run(
    "INSERT INTO episode_cache (id, path, mediaId, seasonNumber, episodesJson, availableEpisodesJson, createdAt) VALUES (9, '115://剧', 3, 2, '[]', '[]', 1)",
  );
  const { connection } = await openAppDatabase(host);
  expect(await connection.query('SELECT id, path, seasonNumber FROM episode_cache')).toEqual([
    { id: 9, path: '115://剧', seasonNumber: 2 },
  ]);
});

test('an upgraded file of the present version gets the rule that it lacks', async () => {
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  await makeOldDatabase(host.database, 20);
  const insert = 'INSERT INTO episode_item (cacheId, isAvailable, episodeNumber, name) VALUES';
  // The first two rows share cache, episode and availability, so only the one with the highest id,
  // "new", may stay. "file" differs in isAvailable and is no duplicate.
  await host.database.run(`${insert} (1, 0, 1, 'old'), (1, 0, 1, 'new'), (1, 1, 1, 'file')`);
  const { connection } = await openAppDatabase(host);
  expect(await connection.query('SELECT name FROM episode_item ORDER BY id')).toEqual([
    { name: 'new' },
    { name: 'file' },
  ]);
  // The index now exists: this row collides with "file".
  await expect(connection.run(`${insert} (1, 1, 1, 'again')`)).rejects.toThrow('UNIQUE');
});

test('files of the first two versions start anew, files of the future stay as they are', async () => {
  for (const version of [1, 2]) {
    const host = new MemoryHost({ database: memoryDatabaseDoor() });
    await makeOldDatabase(host.database, 3, oldRows);
    await host.database.run(`PRAGMA user_version = ${version}`);
    const { connection } = await openAppDatabase(host);
    // The row from oldRows is gone, which shows that the tables were dropped and not merely kept
    // by CREATE TABLE IF NOT EXISTS.
    expect(await connection.query('SELECT * FROM scraper_media')).toEqual([]);
    await fillEveryTable(connection);
  }
  const host = new MemoryHost({ database: memoryDatabaseDoor() });
  await makeOldDatabase(host.database, 19, oldRows);
  // A version above the present one runs no migrations; only the number is set back to 20. The
  // unknown table must therefore survive.
  await host.database.batch([
    { sql: 'CREATE TABLE of_the_future (id INTEGER)' },
    { sql: 'PRAGMA user_version = 27' },
  ]);
  const { connection } = await openAppDatabase(host);
  expect(await connection.query('SELECT count(*) AS rows FROM scraper_media')).toEqual([
    { rows: 1 },
  ]);
  expect(await connection.query('SELECT * FROM of_the_future')).toEqual([]);
});

test('a failed upgrade leaves the file as it was', async () => {
  const file = join(folder, 'app_database.db');
  const door = memoryDatabaseDoor(folder);
  await makeOldDatabase(door, 10, oldRows);
  // The step to version 12 adds this column and fails.
  await door.run('ALTER TABLE scraper_media_history ADD COLUMN mediaId INTEGER');
  door.close();
  // Read after the door is closed, so that nothing is still writing to the file.
  const before = readFileSync(file);

  const host = new MemoryHost({ database: memoryDatabaseDoor(folder) });
  // Drops the lines of earlier tests, so the calls looked at below come from this upgrade.
  vi.mocked(console.log).mockClear();
  await expect(openAppDatabase(host)).rejects.toThrow('duplicate column name: mediaId');
  expect(vi.mocked(console.log).mock.calls.at(-1)).toEqual([
    '❌ 数据库迁移失败: duplicate column name: mediaId',
  ]);
  // Steps before the failing statement are still reported, although the transaction takes their
  // changes back.
  expect(vi.mocked(console.log).mock.calls.at(-2)).toEqual(['   ✓ 已添加 season 字段']);
  // Equal bytes also prove that opening wrote nothing outside the transaction.
  expect(readFileSync(file).equals(before)).toBe(true);
});
