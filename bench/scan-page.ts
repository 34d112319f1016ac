/*
 * Builds the app's parts for a scan without a browser: a host thread serves folders, database and
 * backend, and this thread does the work that the page would do. openScanPage wires them together
 * and hands back an object with which a caller signs in to a drive, scans and closes. Its scans
 * share one database and one temporary folder, so films of an earlier scan are still there in the
 * next. The caller has to close it, since the console stays silent and the folder stays on disk
 * until then.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppUserIdManager, type DriveType } from '../src/app/app-user-id-manager';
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
import type { SourceDriver } from '../src/sources/source-driver';
import { Sources } from '../src/sources/sources';
import { WebDavManager } from '../src/sources/webdav/web-dav-manager';
import { DriveTokens } from '../standins/backend/drive-tokens';
import { Store } from '../standins/frame/store';
import { startHostThread, watchTasks } from './page-thread';

/** The page as far as a scan needs it: folders, database and backend lie behind the host's sockets. */
export async function openScanPage(prepare: (storageFolder: string) => void = () => {}) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-scan-'));
  const storageFolder = join(folder, 'storage');
  // The storage is filled before the host starts; only its parent folder exists so far, so prepare
  // has to create it when it writes there.
  prepare(storageFolder);
  const dataFolder = join(folder, 'data');
  // The path is resolved beside page-thread.ts, which imports it.
  const thread = await startHostThread('./scan-host.ts', { dataFolder, storageFolder });
  const host = await connectHost(thread.place, () => ({
    onBack: () => () => {},
    onVisibility: () => () => {},
  }));
  setHost(host);
  const { debug, log, warn } = console;
  console.debug = console.log = console.warn = () => {};

  const database = await openAppDatabase(host);
  const { repository } = repositoryOver(database);
  await repository.saveToken('access', 'refresh', 7200);
  const { mediaApi: backend } = createBackend(repository);
  // The controller is not kept, so this signal never aborts.
  const { signal } = new AbortController();
  const sources = new Sources({
    host,
    repository,
    backend,
    signal,
    webDav: new WebDavManager(database.webDavConnectionDao, signal),
  });
  return {
    host,
    storageFolder,
    database,
    repository,
    sources,
    backend,

    /** As after a login on the drive's page. */
    async signIn(type: DriveType): Promise<SourceDriver> {
      // The data folder is the one that scan-host gives to the standins; the store is open just
      // long enough to issue a token.
      const store = new Store(join(dataFolder, 'standins.db'));
      const token = new DriveTokens(store).issue(type);
      store.close();
      const { access_token, refresh_token, expires_in } = token;
      await repository.driveLogin(type).save(access_token, refresh_token, expires_in);
      await AppUserIdManager.setAppUserIdByType(type, '1');
      return sources.of(type);
    },

    /** Scans all that the source shows first; fails unless so many films come into the library. */
    async scan(source: SourceDriver, films: number, connectionId = '', isRestart = false) {
      // A bus for each scan keeps the events of an earlier one out of successCount.
      const events = new AppEventBus();
      const media = new ScraperMediaHelper(backend, repository, events);
      const music = new ScraperMusicHelper(backend, repository);
      const player = { parseMusic: async () => null };
      const services = { events, media, music, player, repository };
      const scanner = new ScraperService(services, new Scope());
      let successCount = 0;
      events.on(ScraperCompletedEvent, ({ fields }) => {
        successCount = fields.successCount;
      });
      // The pages read the library again whenever they hear of new films.
      const pages = new Scope();
      new LibraryStore(() => repository.getAllScraperMedia(), events, pages);

      const top = { connectionId, thirdPartId: null };
      const { entries } = await source.list(top, { purpose: 'browse', sort: null, mark: null });
      // Counting first allows several scans: with 100 films before and 150 after, stored is 50.
      const before = (await repository.getAllScraperMedia()).length;
      // Listing the top and counting are done by now and stay out of both figures.
      const stopWatching = watchTasks();
      const start = performance.now();
      const chosen = { entries, basePath: '', connectionId, collectionId: null } as const;
      await scanner.startScraping({ source, contentType: 'video', isRestart, ...chosen });
      const seconds = (performance.now() - start) / 1000;
      const longestTask = stopWatching();
      pages.close();
      const stored = (await repository.getAllScraperMedia()).length - before;
      // Handled and stored films are checked apart, so 50 handled but 49 stored fails as well.
      if (successCount !== films || stored !== films) {
        throw new Error(`${successCount} of ${films} films were handled, ${stored} stored`);
      }
      return { seconds, longestTask };
    },

    async close() {
      host.close();
      await thread.close();
      Object.assign(console, { debug, log, warn });
      // The thread must have ended before the folder with its files is deleted.
      rmSync(folder, { recursive: true });
    },
  };
}
