/*
 * Gives some work a host and a repository to run on, and times how long a scan of a source takes.
 * The temporary data folder, the host thread and the connection to it live exactly as long as the
 * work handed to withScanHost. scanVideos needs a repository that is already open, such as the one
 * withScanHost passes to its callback, and builds a fresh scanner over it for each call.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppEventBus, ScraperCompletedEvent } from '../src/app/events';
import { createBackend } from '../src/backend/backend';
import { Scope } from '../src/base/scope';
import type { DatabaseRepository } from '../src/database/database-repository';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { setHost } from '../src/host/current';
import type { Host } from '../src/host/host';
import { connectHost } from '../src/host/socket-host';
import { ScraperMediaHelper } from '../src/scanner/scraper-media-helper';
import { ScraperMusicHelper } from '../src/scanner/scraper-music-helper';
import { ScraperService } from '../src/scanner/scraper-service';
import type { SourceDriver } from '../src/sources/source-driver';
import { startHostThread } from './page-thread';

/** Runs something as the page would: folders, database and backend lie behind the host's sockets. */
export async function withScanHost<T>(
  storageFolder: string,
  work: (host: Host, repository: DatabaseRepository) => Promise<T>,
): Promise<T> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'bench-scan-'));
  const thread = await startHostThread('./scan-host.ts', { dataFolder, storageFolder });
  const host = await connectHost(thread.place, () => ({
    onBack: () => () => {},
    onVisibility: () => () => {},
  }));
  setHost(host);
  // The originals are kept for the finally block. console.error is left as it is, so errors still
  // show while the work runs.
  const { debug, log, warn } = console;
  console.debug = console.log = console.warn = () => {};
  try {
    const { repository } = repositoryOver(await openAppDatabase(host));
    await repository.saveToken('access', 'refresh', 7200);
    return await work(host, repository);
  } finally {
    // The connection goes before the thread it leads to, and the data folder last, because the
    // thread was given that folder to work in.
    host.close();
    await thread.close();
    Object.assign(console, { debug, log, warn });
    rmSync(dataFolder, { recursive: true });
  }
}

export interface VideoScan {
  readonly source: SourceDriver;
  readonly connectionId: string;
  readonly repository: DatabaseRepository;
  readonly events?: AppEventBus;
}

/** Takes all that a source holds into the library; answers the seconds and the films. */
export async function scanVideos({
  source,
  connectionId,
  repository,
  events = new AppEventBus(),
}: VideoScan): Promise<{ seconds: number; films: number }> {
  const { mediaApi } = createBackend(repository);
  const media = new ScraperMediaHelper(mediaApi, repository, events);
  const music = new ScraperMusicHelper(mediaApi, repository);
  const player = { parseMusic: async () => null };
  const scanner = new ScraperService({ events, media, music, player, repository }, new Scope());
  let films = 0;
  // Registered before the scan starts, so that no event is missed. Each completed scan overwrites
  // the count, and it stays 0 if no such event arrives.
  events.on(ScraperCompletedEvent, ({ fields }) => {
    films = fields.successCount;
  });
  const top = { connectionId, thirdPartId: null };
  const { entries } = await source.list(top, { purpose: 'browse', sort: null, mark: null });
  const chosen = { entries, basePath: '', connectionId, collectionId: null } as const;
  // The listing of the top folder is already done here, so the seconds cover the scraping alone.
  const began = performance.now();
  await scanner.startScraping({ source, contentType: 'video', ...chosen });
  return { seconds: (performance.now() - began) / 1000, films };
}
