import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { StandinControl } from '../../../standins/frame/control';
import { startStandins } from '../../../standins/index';
import type { DriveType } from '../../app/app-user-id-manager';
import { AppEventBus } from '../../app/events';
import { createBackend } from '../../backend/backend';
import { fetched, loggedIn, type MemoryTokens } from '../../backend/backend-fixture';
import { createDatabaseMirror } from '../../backend/database-mirror';
import { Scope } from '../../base/scope';
import type { AppDatabase } from '../../database/app-database';
import { openMemoryDatabase, repositoryOver } from '../../database/testing/open-memory-database';
import { dataOwner } from '../../database/user/data-owner';
import { startScan } from '../../explorer/scan-start';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { keepLogin } from '../../my-sources/drive-login-state';
import { ScraperMediaHelper } from '../../scanner/scraper-media-helper';
import { ScraperMusicHelper } from '../../scanner/scraper-music-helper';
import { ScraperService } from '../../scanner/scraper-service';
import { sendAccountCopies } from '../../sources/accounts/account-copies';
import { SourceRemoval } from '../../sources/accounts/source-removal';
import { Sources } from '../../sources/sources';
import { WebDavManager } from '../../sources/webdav/web-dav-manager';
import { readWholeFolder } from '../../sources/whole-folder';
import { AccountRestore } from '../account-restore';
import { FolderSyncTrackerService } from '../folder-sync-tracker-service';
import { IncrementalSyncService } from '../incremental-sync-service';
import { SourceNews } from '../source-news';
import { SourceWork } from '../source-work';
import { SyncManager } from '../sync-manager';

/**
 * Each new phone logs in with this number, which is what makes them phones of one user.
 */
const PHONE_NUMBER = '13800138000';

/** What outlives the app on a phone. */
interface KeptPhone {
  readonly host: MemoryHost;
  readonly tokens: MemoryTokens;
  /**
   * Stays the same object when the app is opened again; each opening reaches it through `during`
   * with the signal of its own session.
   */
  readonly database: AppDatabase;
}

/** Phones of one user, against the stand-in servers. One of them is in use at a time. */
export async function startPhones({ http = fetched } = {}) {
  const dataFolder = await mkdtemp(join(tmpdir(), 'phones-'));
  const standins = await startStandins({ dataFolder, say: () => {} });
  const { settings } = standins;

  /** `last`: the same phone, whose app was closed and is opened again. */
  async function openPhone(last?: KeptPhone) {
    const host = last?.host ?? new MemoryHost({ settings, http });
    // Opening a phone also puts it in use; to go on with another, call `use` on that one first.
    setHost(host);
    const events = new AppEventBus();
    // Only a new phone logs in. One that is opened again goes on with its old tokens, as an app
    // would after a restart.
    const tokens = last?.tokens ?? (await loggedIn(PHONE_NUMBER)).tokens;
    // Closing this scope is how a test closes the app: the backend, the database access, the
    // sources, the scanner and the source work are all tied to it or its signal.
    const session = new Scope();
    const { signal } = session;
    const { mediaApi: backend } = createBackend(tokens, signal);
    const mirror = createDatabaseMirror(backend);
    const fire = (event: object) => events.fire(event);
    const { database } = last ?? (await openMemoryDatabase());
    const { repository } = repositoryOver(database.during(signal), { mirror, fire });
    // A new database is claimed by name alone, as the user id is not known yet; `start` claims it
    // again with what the backend says of the user.
    if (!last) await dataOwner.claim({ userId: null, userName: PHONE_NUMBER }, repository);
    sendAccountCopies(repository, backend);
    const webDav = new WebDavManager(database.webDavConnectionDao, signal);
    const sources = new Sources({ host, repository, backend, signal, webDav });
    const media = new ScraperMediaHelper(backend, repository, events);
    const music = new ScraperMusicHelper(backend, repository);
    const player = { parseMusic: async () => null };
    const scanner = new ScraperService({ repository, events, media, music, player }, session);
    const work = new SourceWork(session);
    const removal = new SourceRemoval({ repository, events, stopScans: work.stop });
    // One tracker service for the news, the incremental sync, the restore and `scan`, which
    // replaces a method on this very object.
    const trackers = new FolderSyncTrackerService(repository, backend, sources.find);
    const news = new SourceNews({ repository, backend, events, media, music, trackers, work });
    const incremental = new IncrementalSyncService({ repository, trackers, media, news, work });

    return {
      host,
      tokens,
      database,
      events,
      repository,
      backend,
      media,
      sources,
      scanner,
      removal,
      trackers,
      news,
      session,
      /** The others rest meanwhile. */
      use: () => setHost(host),

      /** As at a start of the app: the login, then the main page. */
      async start(page = new Scope()): Promise<void> {
        setHost(host);
        const user = { info: (await backend.getUserInfo()).data.data, loggedInAt: Date.now() };
        const library = { isAccountSyncing: false };
        const services = { user, backend, repository, events, library, media, removal };
        if (user.info) await dataOwner.claim(user.info, repository);
        // Opened only when the data has an owner, and not awaited yet, so that it runs beside the
        // restore. The wait below keeps `start` from ending before it is done.
        const told = (await dataOwner.key()) === null ? null : repository.outbox.open();
        await new AccountRestore({ ...services, trackers, news, sources }).run(page);
        await told;
      },
      // Builds a new manager for each refresh and drops its progress reports.
      refresh() {
        const services = { repository, sources, incremental, events, media, news, work };
        return new SyncManager(services).syncAll(() => {});
      },

      /** On the drive's own page. */
      async signIn(type: DriveType): Promise<void> {
        const { signIn } = sources.of(type);
        const page = await (await fetch(signIn!.address('state'))).text();
        // The first link of the login page is taken as the user's consent. In HTML an ampersand is
        // written `&amp;`; left as it is, `?state=state&amp;code=x` would give a parameter called
        // `amp;code`, and `code` would not be found below.
        const callback = new URL(/href="([^"]+)"/.exec(page)![1]!.replaceAll('&amp;', '&'));
        // The link is visited before the token is asked for, as a browser would do it.
        await fetch(callback);
        const code = callback.searchParams.get('code')!;
        const token = await signIn!.fetchToken('state', code);
        // `keepLogin` also steers the pages, and there are none here, so these do nothing.
        const pages = { replaceBy() {}, close() {} };
        await keepLogin(type, signIn!, token, { repository, events, ...pages } as never);
      },

      /** Chooses a folder of the first list for the library. */
      async scan(type: DriveType, name: string): Promise<void> {
        const source = sources.of(type);
        const top = await readWholeFolder(source, { connectionId: '', thirdPartId: null });
        // A name that is not in the first list gives no entries, and nothing warns of it here.
        const entries = top.filter((entry) => entry.name === name);
        const place = { connectionId: '', basePath: '', collectionId: null } as const;
        const request = { source, entries, contentType: 'video', ...place } as const;
        // Holds the running scan so that this method can wait for it; it stays resolved if no scan
        // is started.
        let scanned: Promise<void> = Promise.resolve();
        const startScraping = (chosen: typeof request) => (scanned = scanner.startScraping(chosen));
        // Bound before the method is replaced; looked up later, it would be the replacement
        // calling itself.
        const reported = trackers.reportUserTrackedFolders.bind(trackers);
        const told = new Promise<void>((resolve) => {
          // Resolves once the backend report has been answered, so `scan` goes on waiting if no
          // report is made or it fails. The replacement stays afterwards: the next scan wraps it
          // again, and resolving the older promise a second time does nothing.
          trackers.reportUserTrackedFolders = async (...folders) => {
            const answer = await reported(...folders);
            resolve();
            return answer;
          };
        });
        await startScan(
          { library: repository, scanner: { startScraping }, trackers, news } as never,
          request,
        );
        // Both must be done before the next step of a test, or it could meet a library or a
        // tracked folder that is only half there.
        await Promise.all([scanned, told]);
      },

      /** The keys of all films, in their order. */
      async films(): Promise<string[]> {
        // Read straight from the table and sorted, so that the lists of two phones can be compared
        // as they are.
        const rows = await database.connection.query<{ path: string }>(
          'SELECT path FROM scraper_media ORDER BY path',
        );
        return rows.map(({ path }) => path);
      },
    };
  }

  return {
    openPhone,
    control: (name: string) => new StandinControl(settings[name]!),
    addFiles: async (name: string, paths: readonly string[]) => {
      await fetch(`${settings[name]}/standin/files`, {
        method: 'POST',
        body: JSON.stringify({ paths }),
      });
    },
    removeFile: async (name: string, path: string) => {
      // Encodes the path, which may hold slashes, spaces and Chinese characters.
      const query = new URLSearchParams({ path });
      await fetch(`${settings[name]}/standin/files?${query}`, { method: 'DELETE' });
    },
    async close() {
      // The servers stop before the folder they were given is removed.
      await standins.close();
      await rm(dataFolder, { recursive: true, force: true });
    },
  };
}
/**
 * Taken from what the functions return, so a member added to a phone is in the type at once.
 */
export type Phones = Awaited<ReturnType<typeof startPhones>>;
export type Phone = Awaited<ReturnType<Phones['openPhone']>>;
