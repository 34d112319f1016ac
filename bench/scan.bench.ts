import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppEventBus, ScraperCompletedEvent } from '../src/app/events';
import { createBackend } from '../src/backend/backend';
import { Scope } from '../src/base/scope';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { setHost } from '../src/host/current';
import { connectHost } from '../src/host/socket-host';
import { LibraryStore } from '../src/library/library-store';
import { ScraperMediaHelper } from '../src/scanner/scraper-media-helper';
import { ScraperMusicHelper } from '../src/scanner/scraper-music-helper';
import { ScraperService } from '../src/scanner/scraper-service';
import { LocalSource } from '../src/sources/local/local-source';
import type { Figure } from './figure';
import { makeFilms } from './films';
import { startHostThread, watchTasks } from './page-thread';

const FILES = 50_000;
const FOLDERS = [10_000, ...Array<number>(400).fill(100)];

/** A scan as the page runs it: folders, database and backend lie behind the host's sockets. */
export async function run(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-scan-'));
  const storageFolder = join(folder, 'storage');
  makeFilms(storageFolder, FOLDERS);
  const thread = await startHostThread('./scan-host.ts', {
    dataFolder: join(folder, 'data'),
    storageFolder,
  });
  const host = await connectHost(thread.place, () => ({
    onBack: () => () => {},
    onVisibility: () => () => {},
  }));
  setHost(host);
  const { debug, log } = console;
  console.debug = console.log = () => {};
  try {
    return await scan(host);
  } finally {
    Object.assign(console, { debug, log });
    host.close();
    await thread.close();
    rmSync(folder, { recursive: true });
  }
}

async function scan(host: Awaited<ReturnType<typeof connectHost>>): Promise<Figure[]> {
  const { repository } = repositoryOver(await openAppDatabase(host));
  await repository.saveToken('access', 'refresh', 7200);
  const { mediaApi } = createBackend(repository);
  const events = new AppEventBus();
  const media = new ScraperMediaHelper(mediaApi, repository, events);
  const music = new ScraperMusicHelper(mediaApi, repository);
  const player = { parseMusic: async () => null };
  const scanner = new ScraperService({ events, media, music, player, repository }, new Scope());
  let successCount = 0;
  events.on(ScraperCompletedEvent, ({ fields }) => {
    successCount = fields.successCount;
  });

  // The pages read the library again whenever they hear of new films.
  const pages = new Scope();
  new LibraryStore(() => repository.getAllScraperMedia(), events, pages);

  const source = new LocalSource(host.files);
  const top = { connectionId: '', thirdPartId: null };
  const { entries } = await source.list(top, { purpose: 'browse', sort: null, mark: null });
  const stopWatching = watchTasks();
  const start = performance.now();
  const chosen = { entries, basePath: '', connectionId: '', collectionId: null } as const;
  await scanner.startScraping({ source, contentType: 'video', ...chosen });
  const seconds = (performance.now() - start) / 1000;
  const longest = stopWatching();
  pages.close();
  const stored = (await repository.getAllScraperMedia()).length;
  if (successCount !== FILES || stored !== FILES) {
    throw new Error(`${successCount} of ${FILES} films were handled, ${stored} stored`);
  }
  return [
    { name: 'scan 50,000 films', value: seconds, unit: 's', limit: 75 },
    { name: 'longest task of the page meanwhile', value: longest, unit: 'ms', limit: 50 },
  ];
}
