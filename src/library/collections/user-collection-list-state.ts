/*
 * Holds what the list of collections shows. The favourites are kept here, whereas the collections
 * are read straight from the shared VideoCollections, which also carries out creating and
 * reordering. The first load starts in the constructor, and isLoading ends when both reads are
 * done.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { UserCollectionDetailVo, UserCollectionVo } from '../../backend/collections';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { VideoCollections } from '../../collections/kinds';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import type { LibraryStore } from '../library-store';
import { mediaOf } from './collection-media';

interface CollectionListServices {
  collections: VideoCollections;
  repository: Pick<DatabaseRepository, 'getFavoriteMedia'>;
  library: Pick<LibraryStore, 'find'>;
}

/** The user's collections as the backend keeps them, and his favourites before them. */
export class UserCollectionListState {
  isLoading = true;
  favorites: readonly ScraperMediaEntity[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly services: CollectionListServices,
    scope: Scope,
  ) {
    makeObservable(this, { isLoading: observable, favorites: observableRef });
    this.#latest = new Latest(scope);
    // Must come last: loadFavorites uses #latest at once, and the fields have to be observable
    // before the results arrive.
    inBackground(this.load());
  }

  get collections(): readonly UserCollectionDetailVo[] {
    // Not a copy, so whatever the service puts into shown is what the page gets at its next
    // reading.
    return this.services.collections.shown;
  }

  async load(): Promise<void> {
    // Both reads run side by side, and the flag below waits for the slower one.
    await Promise.all([this.loadFavorites(), this.services.collections.show()]);
    runInAction(() => {
      this.isLoading = false;
    });
  }

  async loadFavorites(): Promise<void> {
    // load and the uncovering of the page both come here, so two reads can overlap; both go
    // through the same Latest.
    await this.#latest.run(async (step) => {
      const favorites = await step(this.services.repository.getFavoriteMedia());
      runInAction(() => {
        this.favorites = favorites;
      });
    });
  }

  mediaOf({ mediaList }: UserCollectionDetailVo): ScraperMediaEntity[] {
    return mediaOf(mediaList, this.services.library);
  }

  async create(name: string): Promise<void> {
    const texts = { done: '新增成功', failed: '新增失败' };
    // The outcome is not used and nothing is loaded afterwards: a new collection appears only
    // through the service's own shown list. The same holds for saveOrder.
    await tellOutcome(() => this.services.collections.create(name), texts);
  }

  async saveOrder(order: readonly UserCollectionVo[]): Promise<void> {
    const texts = { done: '保存成功', failed: '保存失败' };
    await tellOutcome(() => this.services.collections.saveOrder(order), texts);
  }
}
