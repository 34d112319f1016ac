import { makeObservable, observable, observableRef, observableShallow, runInAction } from 'mobx';
import type { CollectionRelateMediaVo, UserCollectionDetailVo } from '../../backend/collections';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { VideoCollections } from '../../collections/kinds';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import type { LibraryStore } from '../library-store';
import { mediaOf } from './collection-media';
import { type CollectionOrder, collectionOrders } from './collection-orders';
import { selectionKey } from './collection-picker';

interface CollectionDetailServices {
  collections: VideoCollections;
  repository: Pick<DatabaseRepository, 'deleteFavoriteByMediaPath'>;
  library: Pick<LibraryStore, 'find'>;
}

/** One collection of the user: those of its titles that the library has. */
export class UserCollectionDetailState {
  title: string;
  sortKey: CollectionOrder = 'added_desc';
  isLoading = true;
  isSelecting = false;
  readonly selected = new Set<string>();
  items: readonly CollectionRelateMediaVo[] = [];
  readonly #latest: Latest;

  constructor(
    readonly collection: UserCollectionDetailVo,
    private readonly services: CollectionDetailServices,
    scope: Scope,
    private readonly close: () => void,
  ) {
    this.title = collection.name ?? '合集';
    makeObservable(this, {
      title: observable,
      sortKey: observable,
      isLoading: observable,
      isSelecting: observable,
      selected: observableShallow,
      items: observableRef,
    });
    this.#latest = new Latest(scope);
    inBackground(this.load());
  }

  /** The phone's own favourites, which no backend keeps as a collection. */
  get isFavorites(): boolean {
    return this.collection.type === 'favorite';
  }

  /** Titles that leave the library leave the page, too. */
  get media(): ScraperMediaEntity[] {
    const { compare } = collectionOrders.find(({ key }) => key === this.sortKey)!;
    return mediaOf(this.items, this.services.library).sort(compare);
  }

  async load(): Promise<void> {
    const { collection, services } = this;
    await this.#latest.run(async (step) => {
      const items = this.isFavorites ? null : await step(services.collections.entries(collection));
      runInAction(() => {
        this.items = items ?? collection.mediaList ?? [];
        this.isLoading = false;
      });
    });
  }

  setSelecting(isSelecting: boolean): void {
    this.selected.clear();
    this.isSelecting = isSelecting;
  }

  selectAll(): void {
    for (const media of this.media) this.selected.add(selectionKey(media));
  }

  toggle(media: ScraperMediaEntity): void {
    const key = selectionKey(media);
    if (!this.selected.delete(key)) this.selected.add(key);
  }

  async removeSelected(): Promise<void> {
    const chosen = this.items.filter(({ mediaId, mediaType, path }) =>
      this.selected.has(selectionKey({ mediaId, mediaType, path: path ?? '' })),
    );
    if (chosen.length === 0) {
      dialogHost.showToast('请选择要移出的影片', 'warning');
      return;
    }
    if (this.isFavorites) await this.#removeFavorites(chosen);
    else if (!(await this.#removeItems(chosen))) return;
    this.setSelecting(false);
  }

  async #removeFavorites(chosen: readonly CollectionRelateMediaVo[]): Promise<void> {
    for (const { path } of chosen) {
      if (path) await this.services.repository.deleteFavoriteByMediaPath(path);
    }
    dialogHost.showToast('移出成功');
    runInAction(() => {
      this.items = this.items.filter((item) => !chosen.includes(item));
    });
  }

  async #removeItems(chosen: readonly CollectionRelateMediaVo[]): Promise<boolean> {
    const texts = { done: '移出成功', failed: '移出失败' };
    const isRemoved = await tellOutcome(() => this.services.collections.remove(chosen), texts);
    if (isRemoved) await this.load();
    return isRemoved;
  }

  async rename(name: string): Promise<void> {
    const { collection, services } = this;
    const texts = { done: '重命名成功', failed: '重命名失败' };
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
