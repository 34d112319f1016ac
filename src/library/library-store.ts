import { makeObservable, observable, observableRef } from 'mobx';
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
import type { ScraperMediaEntity } from '../database/entities/scraper-media-entity';
import { type LibraryMemory, mediaKey } from '../database/library-memory';

/** A running scan reports every few files; the library is read again at most this often. */
const REST = 1000;

/**
 * The video library that all pages show. It follows the events by itself: who wants to know observes
 * `media`, or hears `ScraperMediaListUpdatedEvent`.
 */
export class LibraryStore {
  /** Newest first, one row per title; replaced as a whole. */
  media: readonly ScraperMediaEntity[];
  /** False until the first load has ended. */
  isLoaded: boolean;
  /** While the accounts are restored the library may be empty for a moment: it stays on show. */
  isAccountSyncing = false;
  readonly #latest = new Latest();
  readonly #changes: Gathered;

  constructor(
    private readonly readAll: () => Promise<ScraperMediaEntity[]>,
    private readonly memory: LibraryMemory,
    private readonly events: AppEventBus,
    scope: Scope,
  ) {
    makeObservable(this, { media: observableRef, isLoaded: observable });
    this.media = memory.myAllScraperMediaList;
    this.isLoaded = this.media.length > 0;
    this.#changes = new Gathered(() => this.load(true), REST, scope);
    scope.add(events.on(ScraperMediaUpdatedEvent, () => this.refresh()));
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
      this.isLoaded = true;
      if (rows.length === 0 && this.media.length > 0 && this.isAccountSyncing) {
        console.log('_loadData: 同步进行中且本地暂时为空，保留缓存数据');
        return;
      }
      await step(runGivingWay(mapInSteps(rows, (row) => this.#index(row))));
      this.memory.myAllScraperMediaList = rows;
      this.media = rows;
      this.events.fire(new ScraperMediaListUpdatedEvent());
    });
  }

  #index(row: ScraperMediaEntity): void {
    if (row.mediaId !== null) this.memory.mediaById.set(mediaKey(row), row);
  }

  /** The row of a film or series. */
  find(title: { mediaId: number | null; mediaType: string | null }): ScraperMediaEntity | null {
    return (title.mediaId !== null && this.memory.mediaById.get(mediaKey(title))) || null;
  }
}
