import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppEventBus, ScraperCompletedEvent } from '../src/app/events';
import { createBackend } from '../src/backend/backend';
import { Scope } from '../src/base/scope';
import type { AppDatabase } from '../src/database/app-database';
import type { DatabaseRepository } from '../src/database/database-repository';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { setHost } from '../src/host/current';
import type { Host } from '../src/host/host';
import { connectHost } from '../src/host/socket-host';
import { LibraryStore } from '../src/library/library-store';
import { ScraperMediaHelper } from '../src/scanner/scraper-media-helper';
import { ScraperMusicHelper } from '../src/scanner/scraper-music-helper';
import { ScraperService } from '../src/scanner/scraper-service';
import type { SourceDriver } from '../src/sources/source-driver';
import { makeFilms } from './films';
import { startHostThread, watchTasks } from './page-thread';

export interface ScanPage {
  host: Host;
  database: AppDatabase;
  repository: DatabaseRepository;
  storageFolder: string;
  /** Scans all that a source has; fails unless so many films end in the library. */
  scan(
    source: SourceDriver,
    connectionId: string,
    films: number,
  ): Promise<{ seconds: number; longestTask: number }>;
}

/** A page that scans: folders, database and backend lie behind the host's sockets. */
export async function onScanPage<T>(
  folderSizes: readonly number[],
  work: (page: ScanPage) => Promise<T>,
): Promise<T> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-scan-'));
  const storageFolder = join(folder, 'storage');
  makeFilms(storageFolder, folderSizes);
  const dataFolder = join(folder, 'data');
  const thread = await startHostThread('./scan-host.ts', { dataFolder, storageFolder });
  const host = await connectHost(thread.place, () => ({
    onBack: () => () => {},
    onVisibility: () => () => {},
  }));
  setHost(host);
  const { debug, log } = console;
  console.debug = console.log = () => {};
  try {
    return await work(await openPage(host, storageFolder));
  } finally {
    Object.assign(console, { debug, log });
    host.close();
    await thread.close();
    rmSync(folder, { recursive: true });
  }
}

async function openPage(host: Host, storageFolder: string): Promise<ScanPage> {
  const database = await openAppDatabase(host);
  const { repository } = repositoryOver(database);
  await repository.saveToken('access', 'refresh', 7200);
  const { mediaApi } = createBackend(repository);

  async function scan(source: SourceDriver, connectionId: string, films: number) {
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

    const top = { connectionId, thirdPartId: null };
    const { entries } = await source.list(top, { purpose: 'browse', sort: null, mark: null });
    const before = (await repository.getAllScraperMedia()).length;
    const stopWatching = watchTasks();
    const start = performance.now();
    const chosen = { entries, basePath: '', connectionId, collectionId: null } as const;
    await scanner.startScraping({ source, contentType: 'video', ...chosen });
    const seconds = (performance.now() - start) / 1000;
    const longestTask = stopWatching();
    pages.close();
    const stored = (await repository.getAllScraperMedia()).length - before;
    if (successCount !== films || stored !== films) {
      throw new Error(`${successCount} of ${films} films were handled, ${stored} stored`);
    }
    return { seconds, longestTask };
  }
  return { host, database, repository, storageFolder, scan };
}
