import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppEventBus } from '../src/app/events';
import { Scope } from '../src/base/scope';
import type { DatabaseRepository } from '../src/database/database-repository';
import type { Host } from '../src/host/host';
import { LibraryStore } from '../src/library/library-store';
import { LocalSource } from '../src/sources/local/local-source';
import type { Figure } from './figure';
import { makeFilms } from './films';
import { watchTasks } from './page-thread';
import { scanVideos, withScanHost } from './scanning';

const FILES = 50_000;
const FOLDERS = [10_000, ...Array<number>(400).fill(100)];

/** A scan of the phone's storage. */
export async function run(): Promise<Figure[]> {
  const storageFolder = mkdtempSync(join(tmpdir(), 'bench-storage-'));
  makeFilms(storageFolder, FOLDERS);
  try {
    return await withScanHost(storageFolder, scan);
  } finally {
    rmSync(storageFolder, { recursive: true });
  }
}

async function scan(host: Host, repository: DatabaseRepository): Promise<Figure[]> {
  // The pages read the library again whenever they hear of new films.
  const events = new AppEventBus();
  const pages = new Scope();
  new LibraryStore(() => repository.getAllScraperMedia(), events, pages);

  const source = new LocalSource(host.files);
  const stopWatching = watchTasks();
  const { seconds, films } = await scanVideos({ source, connectionId: '', repository, events });
  const longest = stopWatching();
  pages.close();
  const stored = (await repository.getAllScraperMedia()).length;
  if (films !== FILES || stored !== FILES) {
    throw new Error(`${films} of ${FILES} films were handled, ${stored} stored`);
  }
  return [
    { name: 'scan 50,000 films', value: seconds, unit: 's', limit: 75 },
    { name: 'longest task of the page meanwhile', value: longest, unit: 'ms', limit: 50 },
  ];
}
