import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import {
  type AppEventBus,
  ScraperMediaListUpdatedEvent,
  ScraperMediaUpdatedEvent,
} from '../../app/events';
import { listOrder } from '../../app/preferences';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { VideoCollections } from '../../collections/kinds';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import type { ListContentArgs } from '../../routes/routes';
import { sourceKind } from '../../sources/accounts/source-kinds';
import { askBehindBox } from '../../ui/dialogs/behind-box';
import { CollectionPicker } from '../collections/collection-picker';
import type { LibraryStore } from '../library-store';
import { ListFilters } from './list-filters';
import { PersonMedia } from './person-media';
import { inOrder, type ListOrder, prepareOrders } from './sort-orders';
import { passing, prepareTextTests, type TextTest } from './text-columns';

/** A running scan reports every few files. */
const REST = 30_000;
/** The first cards are there by then. */
const PREPARE_AFTER = 1000;

export interface ListContentServices {
  library: Pick<LibraryStore, 'media' | 'isLoaded' | 'load'>;
  /** All titles of one source, also those that another source has newer files of. */
  titlesOf(
    scraperType: string,
    connectionId: string | null,
  ): Promise<readonly ScraperMediaEntity[]>;
  events: AppEventBus;
  api: Pick<VelmoraApiService, 'getPersonRelateMedias'>;
  collections: Pick<VideoCollections, 'add'>;
  /** Asks the backend again about the files that it did not know. */
  rescanUnknownMedia(signal?: AbortSignal): Promise<void>;
}

/** The library as a grid of posters, narrowed by what the page was opened with and by the user. */
export class ListContentState {
  displayed: readonly ScraperMediaEntity[] = [];
  /** False until there is something to say about the list. */
  isReady = false;
  sortKey: ListOrder = 'added_desc';
  /** Counts the user's changes of order or filter: each shows the list from its top. */
  arrangement = 0;
  readonly filters: ListFilters;
  readonly person: PersonMedia | null;
  /** Only when the page was opened to fill a collection. */
  readonly picker: CollectionPicker | null;
  readonly #refreshing: Latest;
  #lastThrottled = Number.NEGATIVE_INFINITY;
  #isRearranging = false;

  constructor(
    private readonly services: ListContentServices,
    readonly args: ListContentArgs,
    scope: Scope,
    close: () => void = () => {},
  ) {
    makeObservable(this, {
      displayed: observableRef,
      isReady: observable,
      sortKey: observable,
      arrangement: observable,
    });
    const { events, api, collections } = services;
    this.#refreshing = new Latest(scope);
    this.filters = new ListFilters(args);
    this.person = args.personId ? new PersonMedia(api, args.personId) : null;
    this.picker = args.isAddCollection ? new CollectionPicker(args, collections, close) : null;

    inBackground(this.refreshList());
    inBackground(this.loadPerson());
    // Without a library there is no home tab, which loads it otherwise.
    if (!services.library.isLoaded) inBackground(services.library.load());
    scope.add(events.on(ScraperMediaListUpdatedEvent, () => inBackground(this.refreshList())));
    scope.add(
      events.on(ScraperMediaUpdatedEvent, (event) => {
        if (event.concerns('video')) this.#refreshNowAndThen();
      }),
    );
    if (args.scraperType === null) {
      scope.after(PREPARE_AFTER, () => inBackground(this.#prepareChoices()));
    }
  }

  async #prepareChoices(): Promise<void> {
    const { media } = this.services.library;
    await prepareTextTests(media);
    await prepareOrders(media);
  }

  /** Without a way back: the main page's tab, and lists that were opened like it. */
  get isTab(): boolean {
    const { isShowBack, personId, mediaType, genreId, genreIds } = this.args;
    const isWhole = mediaType === 'all' && genreId === null && genreIds === null;
    return isWhole && !isShowBack && personId === null;
  }

  /** Shows the library as it is now, in the stored order. */
  async refreshList(): Promise<void> {
    const { library } = this.services;
    await this.#refreshing.run(async (step) => {
      const { media, isLoaded } = library;
      console.log(`ListPage: refreshList sourceList: ${media.length}`);
      const sortKey = listOrder.last ?? (await step(listOrder.get()));
      const listed = await step(this.#ofSource() ?? media);
      const tests = this.#tests();
      const passes = tests.length > 0 ? await step(passing(listed, tests)) : null;
      const rows = await step(inOrder(listed, sortKey, passes));
      runInAction(() => {
        this.sortKey = sortKey;
        this.displayed = this.person ? rows.filter(this.person.includes) : rows;
        this.isReady = isLoaded;
        if (this.#isRearranging) this.arrangement++;
        this.#isRearranging = false;
      });
    });
  }

  /** Null where the list is not that of one source. */
  #ofSource(): Promise<readonly ScraperMediaEntity[]> | null {
    const { scraperType, connectionId } = this.args;
    if (scraperType === null) return null;
    const isShare = sourceKind(scraperType)?.family === 'share';
    return this.services.titlesOf(scraperType, isShare ? connectionId : null);
  }

  #tests(): TextTest[] {
    const { mediaType, scraperType } = this.args;
    const tests = this.filters.tests();
    // A source's list shows all its media types.
    if (scraperType === null && mediaType !== 'all') {
      tests.push({ of: 'mediaType', fits: (type) => type === mediaType });
    }
    return tests;
  }

  #refreshNowAndThen(): void {
    const now = Date.now();
    if (now - this.#lastThrottled < REST) {
      console.log('ListPage: Refresh throttled, skipping...');
      return;
    }
    this.#lastThrottled = now;
    inBackground(this.refreshList());
  }

  async chooseOrder(key: ListOrder): Promise<void> {
    this.sortKey = key;
    const saved = listOrder.set(key).then(
      () => console.log(`排序偏好已保存: ${key}`),
      (error) => console.log(`保存排序偏好失败: ${error}`),
    );
    await Promise.all([saved, this.applyFilters()]);
  }

  /** The chips say what is wanted; the list follows when the user confirms. */
  async applyFilters(): Promise<void> {
    this.#isRearranging = true;
    await this.refreshList();
  }

  async loadPerson(): Promise<void> {
    if (!this.person) return;
    await this.person.load();
    await this.refreshList();
  }

  /** Thousands of files take minutes; whoever leaves can have the rest looked up later. */
  async rescanUnknown(): Promise<void> {
    await askBehindBox(null, (signal) => this.services.rescanUnknownMedia(signal));
  }
}
