/*
 * Keeps the list of one library and grows it page by page under a chosen order and filter. load()
 * empties the list and starts at the first page, loadMore() appends the next one, and both go
 * through #loadPage. They share one Latest, so a new load takes the place of a page still under
 * way. A failed load replaces the list by a message, while a failed further page keeps the items
 * and waits for another try. The genres are fetched beside this and do not hold up the list.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { PageContext } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import type { EmbyItem } from '../../media-servers/emby-item';
import { ItemQuery, PAGE_SIZE } from '../../media-servers/item-query';
import type { ServiceType } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { ChipChoice } from '../../ui/lists/chip-choice';
import { type ListedItem, toListedItem } from '../server-cards';
import type { ServerPageServices } from '../server-page-services';
import { yearsOf } from './years';

/**
 * The part before the comma is the field to sort by, the part after it the direction. A key
 * without a second part means ascending; #query takes them apart.
 */
export const serverListOrders = [
  { key: 'SortName', label: '按标题(A-Z)' },
  { key: 'SortName,Descending', label: '按标题(Z-A)' },
  { key: 'ProductionYear,Descending', label: '上映年份(新-旧)' },
  { key: 'ProductionYear', label: '上映年份(旧-新)' },
  { key: 'CommunityRating,Descending', label: '按评分(高-低)' },
  { key: 'CommunityRating', label: '按评分(低-高)' },
  { key: 'DateCreated,Descending', label: '入库顺序(新-旧)' },
  { key: 'DateCreated', label: '入库顺序(旧-新)' },
] as const;
type ServerListOrder = (typeof serverListOrders)[number]['key'];

interface ServerListArgs {
  readonly connectionId: string;
  readonly parentId: string;
  readonly title: string;
  readonly mediaType: string;
  readonly serviceType: ServiceType;
}

/** The films or the series of one library, page by page as the user comes to them. */
export class ServerListState {
  connection: EmbyConnectionEntity | null = null;
  items: readonly ListedItem[] = [];
  isLoading = true;
  /** Why there is nothing to see. */
  failure: string | null = null;
  hasMore = true;
  isLoadingMore = false;
  /** The next page waits for another try of the user's. */
  hasMoreFailed = false;
  order: ServerListOrder = 'SortName';
  genres: readonly EmbyItem[] = [];
  readonly chosenGenres = new ChipChoice();
  readonly chosenYears = new ChipChoice();
  /**
   * The page to ask for next, counted from 0. It moves on only after a page has been added, so a
   * failed one is asked for again.
   */
  #page = 0;
  readonly #listing: Latest;

  constructor(
    readonly services: ServerPageServices,
    readonly context: Pick<PageContext<ServerListArgs>, 'args' | 'scope' | 'close'>,
  ) {
    makeObservable(this, {
      connection: observableRef,
      items: observableRef,
      isLoading: observable,
      failure: observable,
      hasMore: observable,
      isLoadingMore: observable,
      hasMoreFailed: observable,
      order: observable,
      genres: observableRef,
    });
    this.#listing = new Latest(context.scope);
    inBackground(this.load());
  }

  /** From the first page on. */
  readonly load = async (): Promise<void> => {
    this.isLoading = true;
    this.failure = null;
    // Emptied before the request, so that items of the old order or filter are not mixed with the
    // new ones.
    this.items = [];
    this.isLoadingMore = false;
    this.hasMoreFailed = false;
    this.#page = 0;
    // Asked for again at each load until there are some, which makes up for a server that was away
    // at first.
    if (this.genres.length === 0) inBackground(this.#loadGenres());
    try {
      await this.#loadPage();
    } catch (error) {
      this.#fail(error);
    }
  };

  readonly chooseOrder = (order: ServerListOrder): void => {
    // Set before load(), because #query reads the order when the request is built.
    this.order = order;
    inBackground(this.load());
  };

  /** One page at a time; a new order or filter takes its place. */
  readonly loadMore = async (): Promise<void> => {
    if (this.isLoading || this.isLoadingMore || !this.hasMore) return;
    // Set before the first await, so a second call in the same moment is turned away by the check
    // above.
    this.isLoadingMore = true;
    this.hasMoreFailed = false;
    try {
      await this.#loadPage();
    } catch (error) {
      // Only a toast: failure stays null, since it would hide the items that are already there.
      dialogHost.showToast(`加载数据失败: ${errorText(error)}`, 'warning');
      runInAction(() => {
        this.isLoadingMore = false;
        this.hasMoreFailed = true;
      });
    }
  };

  async #loadPage(): Promise<void> {
    await this.#listing.run(async (step) => {
      const connection = await step(this.#findConnection());
      // The query is built after the connection has been found, with the order, choices and page
      // number of that moment.
      const { Items } = await step(this.services.servers.getItem(connection, this.#query()));
      runInAction(() => {
        this.connection = connection;
        // A new array is needed, because observableRef notices a new reference but not a push into
        // the old one.
        this.items = [...this.items, ...Items.map(toListedItem)];
        // A short page is the last one. If the library ends with a full page, one more empty page
        // is needed to find that out.
        this.hasMore = Items.length >= PAGE_SIZE;
        this.isLoading = false;
        this.isLoadingMore = false;
      });
      this.#page++;
    });
  }

  #query(): ItemQuery {
    // 'ProductionYear,Descending' gives that field and direction. 'ProductionYear' alone leaves
    // direction undefined, which becomes Ascending below.
    const [sortBy = '', direction] = this.order.split(',');
    const { parentId, mediaType } = this.context.args;
    return ItemQuery.normal({
      ...{ page: this.#page, parentId, mediaType, sortBy, filters: '' },
      sortOrder: direction === 'Descending' ? 'Descending' : 'Ascending',
      genreIds: this.chosenGenres.isAll ? '' : this.chosenGenres.selected.join(','),
      years: this.chosenYears.isAll ? '' : yearsOf(this.chosenYears.selected),
    });
  }

  #fail(error: unknown): void {
    const text = `加载失败: ${errorText(error)}`;
    dialogHost.showToast(text, 'warning');
    runInAction(() => {
      this.failure = text;
      this.isLoading = false;
    });
  }

  async #findConnection(): Promise<EmbyConnectionEntity> {
    // Kept once the first page has been shown. Before that, the page and the genres each look it
    // up for themselves.
    if (this.connection) return this.connection;
    const { connectionId, serviceType } = this.context.args;
    const { repository } = this.services;
    const found = await repository.getMediaServerConnection(connectionId, serviceType);
    // Thrown, so that load() shows it as a failure with a retry, while the page stays open.
    if (!found) throw new Error('连接信息不存在');
    return found;
  }

  /** Without them the list can still be narrowed by years. */
  async #loadGenres(): Promise<void> {
    const connection = await this.#findConnection();
    const { Items } = await this.services.servers.getGenres(connection, this.context.args.parentId);
    // This runs outside #listing, so it has to check the scope itself. A new order need not stop
    // it, since the genres belong to the library.
    if (!this.context.scope.closed) runInAction(() => (this.genres = Items));
  }
}
