import { AppUserIdManager } from '../app/app-user-id-manager';
import {
  AccountStatusUpdatedEvent,
  type AppEventBus,
  ScraperMediaUpdatedEvent,
} from '../app/events';
import type { CurrentUser } from '../backend/current-user';
import { isSuccess } from '../backend/envelope';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { isCancelled } from '../base/http/http-client';
import { inTurn } from '../base/in-turn';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import { accountName } from '../database/logins/account-operations';
import type { AccountPlace } from '../database/user/waiting-changes';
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
  /** A removal that is done twice would undo what was added between. */
  readonly #inTurn = inTurn();

  constructor(private readonly services: RestoreServices) {}

  /** Whenever the main page is set up; it ends with the page, and never fails. */
  async run(page: Scope): Promise<void> {
    if (page.closed) return;
    const { library, events, repository } = this.services;
    const told = repository.outbox.hearRemovalsBy((places) =>
      this.#hearRemovals(places, page.signal),
    );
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
    await told;
  }

  /** For what was left in the outbox, at the start or long after it. Answers whether all was heard. */
  async #hearRemovals(places: readonly AccountPlace[], signal: AbortSignal): Promise<boolean> {
    const { services } = this;
    // The list of the login may still hold what was removed since, which would then be passed over.
    const listedAt = Date.now();
    const { data: answer } = await services.backend.getUserInfo();
    if (!isSuccess(answer) || !answer.data) return false;
    const version = await AppUserIdManager.getAccountMaxVersion();
    const isHeard = await this.#removeSources(
      listAccounts(answer.data, listedAt),
      listedAt,
      signal,
    );
    if ((await AppUserIdManager.getAccountMaxVersion()) !== version) {
      services.events.fire(new AccountStatusUpdatedEvent());
    }
    if (!isHeard) return false;
    const each = new Map(places.map((place) => [accountName(place.type, place.account), place]));
    const heard = Array.from(each.values(), (place) => services.news.readRemovals(place, signal));
    return !(await Promise.all(heard)).includes(false);
  }

  #removeSources(accounts: readonly RestorableAccount[], listedAt: number, signal: AbortSignal) {
    return this.#inTurn(() => syncUserAccountDelete(this.services, { accounts, listedAt }, signal));
  }

  async #run(signal: AbortSignal): Promise<void> {
    const { services } = this;
    const { info, loggedInAt } = services.user;
    const listed = listAccounts(info, loggedInAt);
    const knowsRemovals = await this.#removeSources(listed, loggedInAt, signal);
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
