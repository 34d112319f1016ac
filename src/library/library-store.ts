import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import {
  type AppEventBus,
  ScraperMediaDeletedEvent,
  ScraperMediaListUpdatedEvent,
  ScraperMediaUpdatedEvent,
} from '../app/events';
import { Gathered } from '../base/gathered';
import { runGivingWay } from '../base/give-way';
import { Latest } from '../base/latest';
import type { Scope } from '../base/scope';
import { mapInSteps } from '../base/steps';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { TitleMap, titleKeyOf } from '../database/library/title-key';

/** A running scan reports every few files; the library is read again at most this often. */
const REST = 1000;

/** How others name something of the library: collections, favourites, what was played. */
interface LibraryItem {
  readonly mediaId: number | null;
  readonly mediaType: string | null;
  readonly path: string | null;
}

/**
 * The user's video library as all pages show it. It follows the events by itself: who wants to know
 * observes `media`, or hears `ScraperMediaListUpdatedEvent`.
 */
export class LibraryStore {
  /** Newest first, one row per title; replaced as a whole. */
  media: readonly ScraperMediaEntity[] = [];
  /** False until the first load has ended. */
  isLoaded = false;
  /** While the accounts are restored the library may be empty for a moment: it stays on show. */
  isAccountSyncing = false;
  /** The library was empty meanwhile; what is on show must be read again at the end. */
  #isOutOfDate = false;
  #byTitle = new TitleMap<ScraperMediaEntity>();
  #byPath: ReadonlyMap<string, ScraperMediaEntity> = new Map();
  readonly #latest: Latest;
  readonly #changes: Gathered;

  constructor(
    private readonly readAll: () => Promise<ScraperMediaEntity[]>,
    private readonly events: AppEventBus,
    scope: Scope,
  ) {
    makeObservable(this, { media: observableRef, isLoaded: observable });
    this.#latest = new Latest(scope);
    this.#changes = new Gathered(() => this.load(true), REST, scope);
    scope.add(
      events.on(ScraperMediaUpdatedEvent, (event) => {
        if (event.concerns('video') || this.#isOutOfDate) this.refresh();
      }),
    );
    scope.add(events.on(ScraperMediaDeletedEvent, () => this.refresh()));
  }

  /** Reads the library again: now, or as soon as it has rested from the last time. */
  refresh(): void {
    this.#changes.request();
  }

  /** Reads the library when it is empty or when the caller insists. */
  async load(force = false): Promise<void> {
    if (!force && this.media.length > 0) return;
    await this.#latest.run(async (step) => {
      const rows = await step(this.readAll());
      if (rows.length === 0 && this.media.length > 0 && this.isAccountSyncing) {
        this.isLoaded = true;
        this.#isOutOfDate = true;
        console.log('_loadData: 同步进行中且本地暂时为空，保留缓存数据');
        return;
      }
      this.#isOutOfDate = false;
      const byTitle = new TitleMap<ScraperMediaEntity>();
      const byPath = new Map<string, ScraperMediaEntity>();
      const keep = (row: ScraperMediaEntity) => {
        byTitle.set(row, row);
        byPath.set(row.path, row);
      };
      await step(runGivingWay(mapInSteps(rows, keep)));
      runInAction(() => {
        this.#byTitle = byTitle;
        this.#byPath = byPath;
        this.media = rows;
        this.isLoaded = true;
      });
      this.events.fire(new ScraperMediaListUpdatedEvent());
    });
  }

  /**
   * The row of a film or series. A file without a match, and one that has another match by now, is
   * found by its path. Views that ask are drawn again with the library.
   */
  find(title: LibraryItem): ScraperMediaEntity | null {
    if (this.media.length === 0) return null;
    const found = titleKeyOf(title) && this.#byTitle.get(title);
    return found ?? this.#byPath.get(title.path ?? '') ?? null;
  }
}
