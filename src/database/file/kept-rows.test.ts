/*
 * Checks the list that keeps its rows between reads, through the repository: changed, deleted and
 * added rows must show, and untouched ones must remain the same objects.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { MemoryHost } from '../../host/memory-host';
import { ScraperMediaEntity } from '../library/scraper-media-entity';
import { openAppDatabase } from '../open-app-database';
import { memoryDatabaseDoor } from '../testing/memory-database-door';
import { repositoryOver } from '../testing/open-memory-database';

const folder = mkdtempSync(join(tmpdir(), 'kept-rows-'));
afterAll(() => rmSync(folder, { recursive: true }));

const row = (path: string, title: string, createdAt: number) =>
  ScraperMediaEntity.create({ path, title, createdAt, scraperType: 'local' });

async function openLibrary() {
  const door = memoryDatabaseDoor(folder);
  const { database, repository } = repositoryOver(
    await openAppDatabase(new MemoryHost({ database: door })),
  );
  return { door, connection: database.connection, repository };
}

test('what did not change stays the same; nothing that did is missed', async () => {
  const { door, connection, repository } = await openLibrary();
  const titles = async () => (await repository.getAllScraperMedia()).map(({ title }) => title);
  await repository.saveScraperMediaEntityList([
    row('a', 'A', 1),
    row('b', 'B', 2),
    row('c', 'C', 3),
  ]);
  const before = await repository.getAllScraperMedia();
  await repository.updateScraperMedia(row('b', 'changed', 2));
  await repository.deleteScraperMediaByPath('c');
  await repository.saveScraperMediaEntityList([row('d', 'D', 4)]); // takes the place of "c" in the file
  const after = await repository.getAllScraperMedia();
  expect(after.map(({ title }) => title)).toEqual(['D', 'changed', 'A']);
  // toBe compares identity: an equal row read again from the file would fail here.
  expect(after[2]).toBe(before[2]);

  // The host opens the file anew, and somebody was there meanwhile.
  await door.open('another.db');
  // This second opening has its own temporary triggers, so the first connection's news table hears
  // nothing of its update.
  const other = await openLibrary();
  await other.repository.updateScraperMedia(row('a', 'changed elsewhere', 1));
  other.door.close();
  // Opens the library's file again in place of "another.db". The news table then starts with
  // another first id, which makes the list drop all kept rows; otherwise "a" would still show its
  // old title.
  await connection.setUp([]);
  expect(await titles()).toEqual(['D', 'changed', 'changed elsewhere']);
  door.close();
});
