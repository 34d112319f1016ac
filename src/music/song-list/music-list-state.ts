/*
 * Turns the store's library into the sorted, perhaps filtered list that the page shows. A reaction
 * passes each new library on to be sorted in the saved order, while a choice by the user sorts it
 * in the new one; both run through the same Latest and end in one method that writes the fields.
 * If an order is already known and its sorted list at hand, the page is filled at once, without
 * waiting.
 */
import { makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { musicListOrder } from '../../app/preferences';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { MusicStore } from '../songs/music-store';
import type { SongMenuServices } from '../songs/song-menu';
import { inOrder, prepareOrders, type SongOrder, sortedBefore } from '../songs/song-orders';

/** The first rows are there by then. */
const PREPARE_AFTER = 1000;

interface MusicListServices extends SongMenuServices {
  store: MusicStore;
}

interface MusicListArgs {
  scraperType: string | null;
  /**
   * Counts only together with a scraperType; alone it filters nothing.
   */
  connectionId: string | null;
  title: string | null;
}

/** The songs of the library, or of one source, in the order that the user has chosen. */
export class MusicListState {
  songs: readonly ScraperMusicEntity[] = [];
  isReady = false;
  sortKey: SongOrder = 'added_desc';
  /** Counts the user's changes of order: each shows the list from its top. */
  arrangement = 0;
  readonly title: string;
  readonly #latest: Latest;

  constructor(
    readonly services: MusicListServices,
    readonly args: MusicListArgs,
    scope: Scope,
  ) {
    makeObservable(this, {
      songs: observableRef,
      isReady: observable,
      sortKey: observable,
      arrangement: observable,
    });
    const { store } = services;
    this.title = args.title ?? '音乐库';
    this.#latest = new Latest(scope);
    const order = musicListOrder.last;
    const songs = order && sortedBefore(store.songs, order);
    // Fills the list before the first drawing, so no spinner is shown. The reaction below still
    // runs and settles the order by the saved preference.
    if (songs && store.isLoaded) this.#fill(songs, order);
    inBackground(store.load());
    // Gives false until the store has loaded, and the effect skips that. An empty library is still
    // an array and passes, so the page becomes ready. It must fire at once, because a store that
    // is already loaded may bring no later change.
    scope.add(
      reaction(
        () => store.isLoaded && store.songs,
        (songs) => songs && inBackground(this.#show(songs)),
        { fireImmediately: true },
      ),
    );
    scope.after(PREPARE_AFTER, () => inBackground(prepareOrders(store.songs)));
  }

  async chooseOrder(key: SongOrder): Promise<void> {
    // Saving starts first but is awaited last, so the list does not wait for it.
    const saved = musicListOrder.set(key);
    await this.#show(this.services.store.songs, key);
    await saved;
  }

  /**
   * Writes no songs here; the reaction picks them up when the store's list is replaced.
   */
  reload(): Promise<void> {
    return this.services.store.reload();
  }

  async #show(library: readonly ScraperMusicEntity[], chosen?: SongOrder): Promise<void> {
    await this.#latest.run(async (step) => {
      const sortKey = chosen ?? (await step(musicListOrder.get()));
      const songs = await step(inOrder(library, sortKey));
      runInAction(() => {
        this.#fill(songs, sortKey);
        // Only a choice by the user counts. A changed library leaves the number alone, so the list
        // is not sent to its top.
        if (chosen) this.arrangement++;
      });
    });
  }

  #fill(songs: readonly ScraperMusicEntity[], sortKey: SongOrder): void {
    this.sortKey = sortKey;
    // Filtering keeps the order, so the library is sorted as a whole and the songs of one source
    // are picked afterwards.
    this.songs = this.args.scraperType ? songs.filter(this.#isOfSource) : songs;
    this.isReady = true;
  }

  /**
   * An arrow function keeps its "this" when handed to filter. Without a connectionId, all songs of
   * the scraperType pass; with one, both must match.
   */
  readonly #isOfSource = (song: ScraperMusicEntity): boolean => {
    const { scraperType, connectionId } = this.args;
    return (
      song.scraperType === scraperType && (!connectionId || song.connectionId === connectionId)
    );
  };
}
