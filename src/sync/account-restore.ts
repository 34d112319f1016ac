import {
  AccountStatusUpdatedEvent,
  type AppEventBus,
  ScraperMediaUpdatedEvent,
} from '../app/events';
import type { CurrentUser } from '../backend/current-user';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { isCancelled } from '../base/http/http-client';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import type { Restored } from '../sources/accounts/source-kind';
import { sourceKind } from '../sources/accounts/source-kinds';
import type { SourceRemoval } from '../sources/accounts/source-removal';
import type { Sources } from '../sources/sources';
import {
  listAccounts,
  type RestorableAccount,
  readConfig,
  withOneAccountPerDrive,
} from './account-list';
import { syncUserAccountDelete } from './account-removals';
import { syncLocalAccountsToServer } from './account-upload';
import type { FolderSyncTrackerService } from './folder-sync-tracker-service';
import { PlayedAndLiked } from './played-and-liked';
import type { SourceNews } from './source-news';

export interface RestoreServices {
  readonly user: Pick<CurrentUser, 'info' | 'loggedInAt'>;
  readonly backend: VelmoraApiService;
  readonly repository: DatabaseRepository;
  readonly events: AppEventBus;
  /** Keeps showing the library while it may be empty for a moment. */
  readonly library: { isAccountSyncing: boolean };
  readonly media: Pick<ScraperMediaHelper, 'deleteAllMedia'>;
  readonly removal: Pick<SourceRemoval, 'removeConnectionById' | 'hasRemoved'>;
  readonly trackers: Pick<FolderSyncTrackerService, 'syncUserTrackedFolders'>;
  readonly news: SourceNews;
  readonly sources: Pick<Sources, 'of'>;
}

/**
 * Brings the phone in line with the user's account: his sources, what was scanned from them, what he
 * played and liked. Another phone of his thus becomes the same one.
 */
export class AccountRestore {
  /** The list of accounts is as old as the login: later it would undo what was changed here since. */
  #hasConnected = false;
  /** Large libraries are not read again for nothing. */
  #hasChanged = false;

  constructor(private readonly services: RestoreServices) {}

  /** Whenever the main page is set up; it ends with the page, and never fails. */
  async run(page: Scope): Promise<void> {
    if (page.closed) return;
    const { library, events } = this.services;
    library.isAccountSyncing = true;
    this.#hasChanged = false;
    try {
      await this.#run(page.signal);
    } catch (error) {
      if (!page.closed && !isCancelled(error)) {
        console.error(`检查用户账号失败: ${errorText(error)}`);
      }
    } finally {
      library.isAccountSyncing = false;
      events.fire(new ScraperMediaUpdatedEvent(this.#hasChanged ? null : 'none'));
    }
  }

  async #run(signal: AbortSignal): Promise<void> {
    const { services } = this;
    const { info, loggedInAt } = services.user;
    const listed = listAccounts(info, loggedInAt);
    const knowsRemovals = await syncUserAccountDelete(services, listed, signal);
    signal.throwIfAborted();
    void services.trackers.syncUserTrackedFolders();
    await this.#restore(await withOneAccountPerDrive(listed), signal);
    await new PlayedAndLiked(services, signal).syncFavoriteAndHistory();
    signal.throwIfAborted();
    // What was removed elsewhere and is still here would come back everywhere.
    if (knowsRemovals) await syncLocalAccountsToServer(services, listed);
  }

  /** All sources are there at once; what was found at them follows. */
  async #restore(accounts: readonly RestorableAccount[], signal: AbortSignal): Promise<void> {
    const { events } = this.services;
    const usable: RestorableAccount[] = [];
    const changes = new Set<new () => object>();
    for (const account of accounts) {
      signal.throwIfAborted();
      const restored = await this.refreshUserAccount(account);
      const event = restored?.isChanged && sourceKind(account.type)?.event;
      if (event) changes.add(event);
      if (restored?.isNew) changes.add(AccountStatusUpdatedEvent);
      if (restored?.isUsable) usable.push(account);
    }
    this.#hasConnected = true;
    for (const Change of changes) events.fire(new Change());
    for (const account of usable) await this.#syncResults(account, signal);
  }

  /** Connects one source; null when that is not possible. */
  async refreshUserAccount(account: RestorableAccount): Promise<Restored | null> {
    const { type, appUserId, configInfo } = account;
    const kind = sourceKind(type);
    if (!kind?.restore || configInfo === null) return null;
    const connectionId = kind.family === 'drive' ? '' : (appUserId ?? '');
    if (this.services.removal.hasRemoved(type, connectionId)) return null;
    try {
      console.log(`refreshUserAccount: ${type}`);
      if (this.#hasConnected) return { isNew: false, isUsable: true };
      const config = readConfig(configInfo);
      return await kind.restore(this.services.repository, { ...account, config });
    } catch (error) {
      const place = `type=${type}, appUserId=${appUserId}`;
      console.log(`refreshUserAccount failed, ${place}, error=${errorText(error)}`);
      return null;
    }
  }

  async #syncResults({ type, appUserId }: RestorableAccount, signal: AbortSignal): Promise<void> {
    const kind = sourceKind(type)!;
    if (kind.family === 'server' || !appUserId) return;
    const connectionId = kind.family === 'drive' ? '' : appUserId;
    const connected = await kind.connected(this.services.repository);
    signal.throwIfAborted();
    // The user may have removed it meanwhile.
    if (!connected.some(({ id }) => id === connectionId)) return;
    const hasChanged = await this.services.news.read({ type, connectionId }, appUserId, signal);
    this.#hasChanged ||= hasChanged;
  }
}
