/*
 * Carries removals made on the user's other devices over to this one. `followRemovals` reads the
 * backend's log through the object built here and hands its entries to `apply`, which leaves
 * things as they are, removes one source or empties a library. The version kept by
 * `AppUserIdManager` is read before and after, and null means that this list was never read. A
 * removal that fails here becomes a `NotRemoved` and ends in the answer false, while an error of
 * the backend reaches the caller.
 */
import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import { ACCOUNT_LOG, ALL_VIDEOS } from '../backend/database-mirror';
import type { UserOperateLog } from '../backend/scan-results';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { ALL_FILES, RemovedFiles } from '../database/library/removed-files';
import { accountName } from '../database/logins/account-operations';
import { logcatd } from '../host/log';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import type { SourceRemoval } from '../sources/accounts/source-removal';
import type { RestorableAccount } from './account-list';
import { followRemovals } from './removal-log';

interface AccountRemovalServices {
  readonly backend: Pick<VelmoraApiService, 'getUserOperateLogs'>;
  readonly repository: Pick<
    DatabaseRepository,
    'deleteAllScraperMusic' | 'driveLogin' | 'isAccountAdded' | 'outbox'
  >;
  readonly media: Pick<ScraperMediaHelper, 'deleteAllMedia'>;
  readonly events: Pick<AppEventBus, 'fire'>;
  readonly removal: Pick<SourceRemoval, 'removeConnectionById'>;
}

const OPERATIONS = 'deviceDelete,allDelete,allMusicDelete';

/**
 * Removes the sources, and empties the libraries, that other devices of the user have removed and
 * emptied. `accounts` were connected at `listedAt`, whatever was done before. Answers whether all of it
 * was done; fails when the backend cannot be asked.
 */
export async function syncUserAccountDelete(
  services: AccountRemovalServices,
  { accounts, listedAt }: { accounts: readonly RestorableAccount[]; listedAt: number },
  signal: AbortSignal,
): Promise<boolean> {
  // Read before the log is followed: `apply` needs to know whether this is the first reading, and
  // the end compares it with the new version.
  const lastVersion = await AppUserIdManager.getAccountMaxVersion();
  // `apply` lowers the case of an entry's type, as `listAccounts` did for these, so both sides
  // give equal names.
  const connected = new Set(
    accounts.map(({ type, appUserId }) => accountName(type, appUserId ?? '')),
  );
  const log = {
    name: ACCOUNT_LOG,
    readsFirstPageOnly: true,
    readVersion: AppUserIdManager.getAccountMaxVersion,
    keepVersion: AppUserIdManager.setAccountMaxVersion,
    ask: (page: { page: number; pageSize: number; version: number }) =>
      services.backend.getUserOperateLogs({ ...page, operateType: OPERATIONS }),
    async apply(entry: UserOperateLog, own: { take(removed: string): boolean }) {
      const { repository } = services;
      const type = entry.scraperType.toLowerCase();
      const account = accountName(type, entry.appUserId);
      if (entry.operateType === 'deviceDelete') {
        // A listed account outlives an older entry: removed on Monday, added again on Tuesday and
        // listed on Wednesday, it stays. `own.take` stands first, so it is asked for listed
        // accounts too.
        if (own.take(account) || connected.has(account)) return;
        // The list may be older than a login on this phone, so the database is asked as well.
        if (await repository.isAccountAdded(type, entry.appUserId, listedAt)) return;
        return removeSource(services, entry, accounts);
      }
      // Who never read this list has nothing that is older than what it says.
      if (lastVersion === null) return;
      // Only an entry from another kind of device empties the library here. After a phone's
      // `allMusicDelete` nothing changes.
      if (entry.deviceType !== 'phone') return emptyLibrary(services, entry);
      // The films stay on this phone, but must not get back to the one that was emptied.
      if (entry.operateType === 'allDelete' && !own.take(ALL_VIDEOS)) {
        await repository.outbox.drop('title');
      }
    },
  };
  let isDone = false;
  try {
    isDone = await followRemovals(log, signal);
  } catch (error) {
    // `isDone` is still false at this point, so the caller learns that something is left to do.
    if (!(error instanceof NotRemoved)) throw error;
    console.log(`删除用户账号失败: ${errorText(error)}`);
  }
  if (signal.aborted) return false;
  const version = await AppUserIdManager.getAccountMaxVersion();
  // With 0 in place of null the next run is no longer a first reading, and obeys entries that
  // empty a library. An unfinished run must not get there.
  if (version === null && isDone) await AppUserIdManager.setAccountMaxVersion(0);
  if (version !== lastVersion) console.log(`删除用户账号成功，版本: ${version}`);
  return isDone;
}

/** Something here resisted; the backend is well. */
class NotRemoved extends Error {}

async function removeSource(
  { repository, removal }: AccountRemovalServices,
  { scraperType, appUserId }: UserOperateLog,
  accounts: readonly RestorableAccount[],
): Promise<void> {
  const type = scraperType.toLowerCase();
  if (isDriveType(type)) {
    const owner = await AppUserIdManager.getDriveOwner(type);
    // A log-out forgets the owner and leaves his songs: without any account they are all dead.
    const isInUse =
      accounts.some((account) => account.type === type) ||
      (await repository.driveLogin(type).get()) !== null;
    // With a known owner 'A', an entry for 'B' changes nothing. With no owner, one listed account
    // or a kept login is enough to stop the removal.
    if (owner ? owner.id !== appUserId : isInUse) return;
  }
  if (!(await removal.removeConnectionById(type, appUserId))) {
    throw new NotRemoved(accountName(type, appUserId));
  }
}

async function emptyLibrary(
  { repository, media, events }: AccountRemovalServices,
  { operateType, version }: UserOperateLog,
): Promise<void> {
  try {
    if (operateType === 'allDelete') {
      await media.deleteAllMedia({ isDeleteSyncTracker: true });
    } else if (operateType === 'allMusicDelete') {
      await repository.deleteAllScraperMusic();
      const everything = { withContents: true, isEverywhere: true };
      await RemovedFiles.remember('music', [ALL_FILES], everything);
      events.fire(new ScraperMediaUpdatedEvent('music'));
    } else return;
  } catch (error) {
    // Wrapped, because the caller would take a bare error for one of the backend and fail as a
    // whole.
    throw new NotRemoved(errorText(error));
  }
  logcatd(`${operateType}成功，版本: ${version}`);
}
