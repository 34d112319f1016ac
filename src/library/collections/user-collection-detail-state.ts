import { makeObservable, observable, observableRef, observableShallow, runInAction } from 'mobx';
import { type AppEventBus, CollectionUpdatedEvent } from '../../app/events';
import type { CollectionRelateMediaVo, UserCollectionDetailVo } from '../../backend/collections';
import { checkSuccess, Refusal } from '../../backend/envelope';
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
import { type CollectionOrder, collectionOrders } from './collection-orders';
import { selectionKey } from './collection-picker';
import { mediaOf, toWrite } from './user-collections';

export interface CollectionDetailServices {
  api: Pick<
    VelmoraApiService,
    'getCollectionMediaPage' | 'removeCollectionMedia' | 'syncCollections' | 'deleteCollections'
  >;
  repository: Pick<DatabaseRepository, 'deleteFavoriteByMediaPath'>;
  library: Pick<LibraryStore, 'find'>;
  events: AppEventBus;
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
    const { collectionId, mediaList } = this.collection;
    await this.#latest.run(async (step) => {
      let items = mediaList ?? [];
      if (!this.isFavorites && collectionId === null) dialogHost.showToast('合集ID无效', 'warning');
      else if (!this.isFavorites) {
        const [answer] = await step(Promise.allSettled([this.#readItems(collectionId!)]));
        if (answer.status === 'fulfilled') items = answer.value;
        else {
          dialogHost.showToast(`获取合集失败: ${errorText(answer.reason)}`, 'warning');
        }
      }
      runInAction(() => {
        this.items = items;
        this.isLoading = false;
      });
    });
  }

  /** When the backend refuses a page, those before it are shown. */
  async #readItems(collectionId: number): Promise<CollectionRelateMediaVo[]> {
    const items: CollectionRelateMediaVo[] = [];
    for (let page = 1, pages = 1; page <= pages; page++) {
      const { data: answer } = await this.services.api.getCollectionMediaPage({
        collectionId,
        page,
      });
      try {
        checkSuccess(answer, '获取合集详情失败');
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        dialogHost.showToast(error.message, 'warning');
        break;
      }
      items.push(...(answer.data?.records ?? []));
      pages = answer.data?.pages ?? page;
    }
    return items;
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
    this.services.events.fire(new CollectionUpdatedEvent());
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
    const isRemoved = await tellOutcome(() => this.services.api.removeCollectionMedia(chosen), {
      done: '移出成功',
      refused: '移出失败',
      failed: '移出失败',
    });
    if (isRemoved) await this.load();
    return isRemoved;
  }

  async rename(name: string): Promise<void> {
    const isRenamed = await this.#change(
      () => this.services.api.syncCollections([toWrite(this.collection, { name })]),
      { done: '重命名成功', refused: '重命名失败', failed: '重命名失败' },
    );
    if (!isRenamed) return;
    runInAction(() => {
      this.title = name;
    });
    this.services.events.fire(new CollectionUpdatedEvent());
  }

  async delete(): Promise<void> {
    const isDeleted = await this.#change(
      (collectionId) => this.services.api.deleteCollections({ collectionId }),
      { done: '删除成功', refused: '删除失败', failed: '删除失败' },
    );
    if (!isDeleted) return;
    this.services.events.fire(new CollectionUpdatedEvent());
    this.close();
  }

  async #change(
    work: (id: number) => ReturnType<VelmoraApiService['deleteCollections']>,
    texts: Parameters<typeof tellOutcome>[1],
  ): Promise<boolean> {
    const { collectionId } = this.collection;
    if (collectionId !== null) return tellOutcome(() => work(collectionId), texts);
    dialogHost.showToast('合集ID无效', 'warning');
    return false;
  }
}
