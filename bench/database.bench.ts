/*
 * Times the app's queries against a database file that a second thread serves over a socket, so
 * that a figure includes the way there and back. `run` fills a made-up library once, and all
 * measurements share it. The single queries come first and the loading of the whole library last,
 * because loading begins by rewriting the media ids that the other queries rely on. Each time is
 * the shortest of three runs.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AppDatabase } from '../src/database/app-database';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary, storeLibrary } from '../src/database/testing/made-up-library';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { SocketDatabaseDoor } from '../src/host/database-door';
import { LiveSocket } from '../src/host/live-socket';
import { MemoryHost } from '../src/host/memory-host';
import type { Figure } from './figure';
import { startHostThread, watchTasks } from './page-thread';

const VIDEOS = 50_000;
const SONGS = 50_000;
/**
 * Also the exact length that the history must have when it is read back.
 */
const PLAYED = 1000;

/** The database as the page sees it: a real file, in another thread, over a socket. */
export async function run(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-database-'));
  const host = await startHostThread('./database-host.ts', folder);
  const door = new SocketDatabaseDoor((events) => new LiveSocket(host.place, '/database', events));
  try {
    const database = await openAppDatabase(new MemoryHost({ database: door }));
    const library = madeUpLibrary({ videos: VIDEOS, songs: SONGS, played: PLAYED });
    await storeLibrary(database, library);
    // Has to finish before `measureLoading` changes the ids, although the loading figures stand
    // first in the result.
    const figures = await measure(repositoryOver(database).repository, library);
    return [...(await measureLoading(database)), ...figures];
  } finally {
    // The folder goes last: the host has its database in there until it is closed.
    door.close();
    await host.close();
    rmSync(folder, { recursive: true });
  }
}

type Repository = ReturnType<typeof repositoryOver>['repository'];

async function measure(
  repository: Repository,
  { media }: ReturnType<typeof madeUpLibrary>,
): Promise<Figure[]> {
  // Index 0 becomes `….new`, index 1 keeps its path, and so on: half of the 1,000 rows carry a
  // path that the library was not filled with.
  const scanned = media.slice(0, 1000).map((row, index) => ({
    ...row,
    path: index % 2 ? row.path : `${row.path}.new`,
  }));
  const store = await best(3, () => repository.saveScraperMediaEntityList(scanned));

  // Every fiftieth row, so that the lookups are spread over the whole library. They are all sent
  // at once and the total is divided by their number: a figure is the share of one query, not the
  // wait for a single one.
  const some = media.filter((_, index) => index % 50 === 0);
  const known = await best(3, () =>
    Promise.all(some.map((row) => repository.getScraperMediaByPath(row.path))),
  );
  const knownById = await best(3, () =>
    Promise.all(some.map((row) => repository.getScraperMediaByThirdPartId(row.thirdPartId!, row))),
  );
  const folders = await best(3, () =>
    Promise.all(
      some.map(({ path }) =>
        repository.hasScraperMediaByPathPattern(path.slice(0, path.lastIndexOf('/'))),
      ),
    ),
  );
  // A history of the wrong length throws, so that a query that finds too little cannot pass as a
  // fast one.
  const history = await best(3, async () => {
    const entries = await repository.getScraperMediaHistoryWithMedia();
    if (entries.length !== PLAYED) throw new Error(`${entries.length} entries in the history`);
  });

  return [
    figure('store 1,000 scanned rows', store, 150),
    figure('is this file known, by path', known / some.length, 0.5),
    figure("is this file known, by the source's id", knownById / some.length, 0.5),
    figure('is there anything below this folder', folders / some.length, 0.5),
    figure('history list of 1,000 titles', history, 50),
  ];
}

/** The worst case: every file is a title of its own, so that all of them come. */
async function measureLoading(database: AppDatabase): Promise<Figure[]> {
  await database.connection.run('UPDATE scraper_media SET mediaId = rowid');
  const { repository } = repositoryOver(database);
  // Watches over all three loads: the longest task is the worst of them, while the loading time is
  // the best.
  const stopWatching = watchTasks();
  const loading = await best(3, async () => {
    const rows = await repository.getAllScraperMedia();
    if (rows.length < VIDEOS) throw new Error(`Only ${rows.length} of ${VIDEOS} videos came`);
  });
  return [
    figure(`whole library of ${VIDEOS} videos`, loading, 1000),
    figure('longest task of the page meanwhile', stopWatching(), 50),
  ];
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}

/**
 * The shortest of several runs in a row, as other work on the computer can only lengthen a run:
 * 12, 9 and 10 ms give 9. A task that rejects ends the whole measurement.
 */
async function best(times: number, task: () => Promise<unknown>): Promise<number> {
  let shortest = Number.POSITIVE_INFINITY;
  for (let run = 0; run < times; run++) {
    const start = performance.now();
    await task();
    shortest = Math.min(shortest, performance.now() - start);
  }
  return shortest;
}
