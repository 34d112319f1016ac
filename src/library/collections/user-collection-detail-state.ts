/*
 * Holds what the page of one collection shows and carries out its changes. load fills either the
 * favourites or the backend's entries, and media derives the sorted rows from them whenever it is
 * read. The selection consists of keys, which removeSelected turns back into rows and, for a
 * backend collection, into entries. Changes on the backend or to the hearts go through
 * tellOutcome, and the state follows only when that reports success.
 */
import { makeObservable, observable, observableRef, observableShallow, runInAction } from 'mobx';
import type { CollectionRelateMediaVo, UserCollectionDetailVo } from '../../backend/collections';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { VideoCollections } from '../../collections/kinds';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import type { FavoriteCubit } from '../favourites/favorite-cubit';
import type { LibraryStore } from '../library-store';
import { mediaOf } from './collection-media';
import { type CollectionOrder, collectionOrders } from './collection-orders';
import { selectionKey } from './collection-picker';

interface CollectionDetailServices {
  collections: VideoCollections;
  repository: Pick<DatabaseRepository, 'getFavoriteMedia'>;
  hearts: Pick<FavoriteCubit, 'checkMultipleFavoriteStatus' | 'removeFavorites'>;
  library: Pick<LibraryStore, 'find'>;
}

/** One collection of the user: those of its titles that the library has. */
export class UserCollectionDetailState {
  title: string;
  sortKey: CollectionOrder = 'added_desc';
  isLoading = true;
  isSelecting = false;
  /**
   * Keys from selectionKey, not rows, so a choice does not depend on row objects that a load may
   * replace.
   */
  readonly selected = new Set<string>();
  /**
   * Observed by reference, like favorites: assign a new array, since a change inside the old one
   * would go unnoticed. load fills one of the two and leaves the other empty.
   */
  items: readonly CollectionRelateMediaVo[] = [];
  favorites: readonly ScraperMediaEntity[] = [];
  readonly #latest: Latest;

  constructor(
    readonly collection: UserCollectionDetailVo,
    private readonly services: CollectionDetailServices,
    scope: Scope,
    private readonly close: () => void,
  ) {
    // Only a missing name is replaced; an empty one stays empty.
    this.title = collection.name ?? '合集';
    makeObservable(this, {
      title: observable,
      sortKey: observable,
      isLoading: observable,
      isSelecting: observable,
      selected: observableShallow,
      items: observableRef,
      favorites: observableRef,
    });
    this.#latest = new Latest(scope);
  }

  /** The phone's own favourites, which no backend keeps as a collection. */
  get isFavorites(): boolean {
    return this.collection.type === 'favorite';
  }

  /** Titles that leave the library leave the page, too. */
  get media(): ScraperMediaEntity[] {
    // The assertion relies on collectionOrders having an entry for every CollectionOrder; a key
    // without one would fail here.
    const { compare } = collectionOrders.find(({ key }) => key === this.sortKey)!;
    // A title may have several files, of which only one has the heart.
    const media = this.isFavorites
      ? [...this.favorites]
      : mediaOf(this.items, this.services.library);
    // sort works in place, which is why the favourites are copied above; mediaOf already builds a
    // new array.
    return media.sort(compare);
  }

  async load(): Promise<void> {
    const { collection, services } = this;
    await this.#latest.run(async (step) => {
      const favorites = this.isFavorites ? await step(this.#readFavorites()) : [];
      const items = this.isFavorites ? [] : await step(services.collections.entries(collection));
      // One action for all three fields, so no observer sees new favourites beside old entries or
      // a finished load without its data.
      runInAction(() => {
        this.favorites = favorites;
        // When entries answers null, the list that came with the collection stands in, and without
        // that an empty one. An empty answer is not null and does empty the page.
        this.items = items ?? collection.mediaList ?? [];
        this.isLoading = false;
      });
    });
  }

  async #readFavorites(): Promise<ScraperMediaEntity[]> {
    const { repository, hearts } = this.services;
    const favorites = await repository.getFavoriteMedia();
    // Other pages then see which of them lose their hearts here.
    await hearts.checkMultipleFavoriteStatus(favorites.map(({ path }) => path));
    return favorites;
  }

  setSelecting(isSelecting: boolean): void {
    // Cleared both ways: a new selection starts with nothing chosen, and a cancelled one leaves
    // nothing behind for the next.
    this.selected.clear();
    this.isSelecting = isSelecting;
  }

  selectAll(): void {
    for (const media of this.media) this.selected.add(selectionKey(media));
  }

  toggle(media: ScraperMediaEntity): void {
    const key = selectionKey(media);
    // delete answers whether the key was there, so one call both tests and removes: a first tap
    // adds the key, a second takes it out.
    if (!this.selected.delete(key)) this.selected.add(key);
  }

  async removeSelected(): Promise<void> {
    // Goes through the current rows, so a key whose title has meanwhile left the library removes
    // nothing.
    const chosen = this.media.filter((media) => this.selected.has(selectionKey(media)));
    if (chosen.length === 0) {
      dialogHost.showToast('请选择要移出的影片', 'warning');
      return;
    }
    const texts = { done: '移出成功', failed: '移出失败' };
    // After a failure the selection stays as it was, ready for another try.
    if (!(await tellOutcome(() => this.#remove(chosen), texts))) return;
    this.setSelecting(false);
    await this.load();
  }

  async #remove(chosen: readonly ScraperMediaEntity[]) {
    const { collections, hearts, library } = this.services;
    if (this.isFavorites) return hearts.removeFavorites(chosen.map(({ path }) => path));
    // A title may have got another match since it came into the collection.
    const rows = new Set<ScraperMediaEntity | null>(chosen);
    // The set compares objects by identity, so find must answer the very row that media held. An
    // entry without a row gives null, which is never in the set, and therefore stays in the
    // collection. Several entries that lead to one chosen row all go.
    return collections.remove(this.items.filter((item) => rows.has(library.find(item))));
  }

  async rename(name: string): Promise<void> {
    const { collection, services } = this;
    const texts = { done: '重命名成功', failed: '重命名失败' };
    // The new title is shown only after success; until then, and after a failure, the old one
    // stands.
    if (await tellOutcome(() => services.collections.rename(collection, name), texts)) {
      runInAction(() => {
        this.title = name;
      });
    }
  }

  async delete(): Promise<void> {
    const { collection, services } = this;
    const texts = { done: '删除成功', failed: '删除失败' };
    if (await tellOutcome(() => services.collections.delete(collection), texts)) this.close();
  }
}
