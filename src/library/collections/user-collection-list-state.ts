import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { type AppEventBus, CollectionUpdatedEvent } from '../../app/events';
import type { UserCollectionDetailVo, UserCollectionVo } from '../../backend/collections';
import { Refusal } from '../../backend/envelope';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import type { LibraryStore } from '../library-store';
import { mediaOf, readCollections } from './user-collections';

export interface CollectionListServices {
  api: Pick<VelmoraApiService, 'getCollectionList' | 'addCollection' | 'syncCollections'>;
  repository: Pick<DatabaseRepository, 'getFavoriteMedia'>;
  library: Pick<LibraryStore, 'find'>;
  events: AppEventBus;
}

/** The user's collections as the backend keeps them, and his favourites before them. */
export class UserCollectionListState {
  isLoading = true;
  collections: readonly UserCollectionDetailVo[] = [];
  favorites: readonly ScraperMediaEntity[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly services: CollectionListServices,
    scope: Scope,
  ) {
    makeObservable(this, {
      isLoading: observable,
      collections: observableRef,
      favorites: observableRef,
    });
    this.#latest = new Latest(scope);
    scope.add(services.events.on(CollectionUpdatedEvent, () => inBackground(this.load())));
    inBackground(this.load());
  }

  async load(): Promise<void> {
    const { api, repository } = this.services;
    await this.#latest.run(async (step) => {
      const [collections, favorites] = await step(
        Promise.allSettled([readCollections(api), repository.getFavoriteMedia()]),
      );
      runInAction(() => {
        if (collections.status === 'fulfilled') this.collections = collections.value;
        if (favorites.status === 'fulfilled') this.favorites = favorites.value;
        this.isLoading = false;
      });
      for (const answer of [collections, favorites]) {
        if (answer.status === 'rejected') tellFailure(answer.reason);
      }
    });
  }

  mediaOf({ mediaList }: UserCollectionDetailVo): ScraperMediaEntity[] {
    return mediaOf(mediaList, this.services.library);
  }

  async create(name: string): Promise<void> {
    const isCreated = await tellOutcome(() => this.services.api.addCollection({ name }), {
      done: '新增成功',
      refused: '新增失败',
      failed: '新增失败',
    });
    if (isCreated) await this.load();
  }

  async saveOrder(collections: readonly UserCollectionVo[]): Promise<void> {
    const isSaved = await tellOutcome(() => this.services.api.syncCollections(collections), {
      done: '保存成功',
      refused: '保存失败',
      failed: '保存失败',
    });
    if (isSaved) await this.load();
  }
}

function tellFailure(reason: unknown): void {
  const text = reason instanceof Refusal ? reason.message : `获取合集失败: ${errorText(reason)}`;
  dialogHost.showToast(text, 'warning');
}
