import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { StandinControl } from '../../../standins/frame/control';
import { startStandins } from '../../../standins/index';
import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import { fetched, loggedIn } from '../../backend/backend-fixture';
import { toJsonText } from '../../base/json';
import { openMemoryDatabase } from '../../database/testing/open-memory-database';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { sendAccountCopies } from '../accounts/account-copies';
import type { SourceDriver } from '../source-driver';
import { Sources } from '../sources';
import { WebDavManager } from '../webdav/web-dav-manager';

/** The real drivers of the cloud drives over their stand-in servers. */
export async function startDrives() {
  const dataFolder = await mkdtemp(join(tmpdir(), 'drives-'));
  const standins = await startStandins({ dataFolder, say: () => {} });
  const { settings } = standins;
  const host = new MemoryHost({ settings, http: fetched });
  setHost(host);
  const { mediaApi: backend } = await loggedIn('13800138000');
  const { repository, database } = await openMemoryDatabase();
  sendAccountCopies(repository, backend);
  const { signal } = new AbortController();
  const webDav = new WebDavManager(database.webDavConnectionDao, signal);
  const sources = new Sources({ host, repository, backend, signal, webDav });

  /** Signs in as a user would, on the drive's own page. */
  async function signIn(type: DriveType): Promise<SourceDriver> {
    const source = sources.of(type);
    const { address, fetchToken, fetchAccount } = source.signIn!;
    const page = await (await fetch(address('state'))).text();
    // The link is HTML-escaped, so `&amp;` has to become `&` before parsing: from
    // `?a=1&amp;code=2` the URL would get a parameter named `amp;code`, and `code` would be null.
    const callback = new URL(/href="([^"]+)"/.exec(page)![1]!.replaceAll('&amp;', '&'));
    // The answer is not needed, as the code stands in the address itself.
    await fetch(callback);
    const code = callback.searchParams.get('code')!;
    const { accessToken, refreshToken, expiresIn, answer } = await fetchToken('state', code);
    // Saved before the account is asked for, because `fetchAccount` is handed no token.
    await repository.driveLogin(type).save(accessToken, refreshToken, expiresIn);
    const account = (await fetchAccount())!;
    await AppUserIdManager.setAppUserIdByType(type, account.id);
    const copy = { accountName: account.name, configInfo: toJsonText(answer) };
    // Carries the same account id that was just stored for this drive type.
    await backend.addResourceLibraryAccount({ ...copy, type, appUserId: account.id });
    return source;
  }

  return {
    host,
    repository,
    backend,
    sources,
    signIn,
    /** Faults and written requests of the server behind a setting, e.g. "pan115ApiAddress". */
    control: (name: string) => new StandinControl(settings[name]!),
    /** Puts files on a drive; a "/" at the end makes a folder. */
    addFiles: async (name: string, paths: readonly string[]) => {
      const body = JSON.stringify({ paths });
      await fetch(`${settings[name]}/standin/files`, { method: 'POST', body });
    },
    async close() {
      // The servers were given this folder for their data, so they stop before it goes.
      await standins.close();
      await rm(dataFolder, { recursive: true, force: true });
    },
  };
}
export type TestDrives = Awaited<ReturnType<typeof startDrives>>;
