import { makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import type { AppEventBus } from '../../app/events';
import type { UserCollectionDetailVo } from '../../backend/collections';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { CollectionPicker } from '../collections/collection-picker';
import { readCollections } from '../collections/user-collections';
import type { LibraryStore } from '../library-store';
import { type MediaSearchResult, searchMediaAdvanced } from './media-search';
import { searchIndex } from './search-index';

export interface SearchServices {
  library: Pick<LibraryStore, 'media' | 'load'>;
  events: AppEventBus;
  api: Pick<VelmoraApiService, 'addCollectionMedia' | 'getCollectionList' | 'addCollection'>;
}

interface SearchArgs {
  isAddMode: boolean;
  collectionId: number | null;
}

type Wanted = 'all' | 'movie' | 'tv';

/** A search that takes longer says so. */
const PATIENCE = 100;

/** Of the newest titles, the best rated ones are recommended. */
const NEWEST = 100;
const RECOMMENDED = 4;

/** Searches the library; or chooses titles for a collection, when it was opened to do so. */
export class SearchState {
  text = '';
  /** What was searched for last; "" shows recommendations. */
  query = '';
  isSearching = false;
  found: readonly MediaSearchResult[] = [];
  collections: readonly UserCollectionDetailVo[] = [];
  readonly picker: CollectionPicker | null;
  readonly #latest: Latest;
  /** Belongs to the last search: one that it has replaced says nothing any more. */
  #waiting: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly services: SearchServices,
    readonly args: SearchArgs,
    scope: Scope,
    close: () => void,
  ) {
    makeObservable(this, {
      text: observable,
      query: observable,
      isSearching: observable,
      found: observableRef,
      collections: observableRef,
    });
    const { library, api, events } = services;
    this.#latest = new Latest(scope);
    this.picker = args.isAddMode
      ? new CollectionPicker(args.collectionId, api, events, close, '请选择合集')
      : null;
    inBackground(library.load());
    scope.add(
      reaction(
        () => library.media,
        (media) => inBackground(searchIndex.prepare(media)),
        // The user still has to type.
        { fireImmediately: true },
      ),
    );
    if (args.isAddMode) inBackground(this.loadCollections());
  }

  recommended(wanted: Wanted): ScraperMediaEntity[] {
    const fits = isWanted(wanted);
    const newest: ScraperMediaEntity[] = [];
    for (const media of this.services.library.media) {
      if (newest.length === NEWEST) break;
      if (fits(media)) newest.push(media);
    }
    newest.sort((one, other) => (other.voteAverage ?? 0) - (one.voteAverage ?? 0));
    return newest.slice(0, RECOMMENDED);
  }

  results(wanted: Wanted): readonly MediaSearchResult[] {
    const fits = isWanted(wanted);
    return wanted === 'all' ? this.found : this.found.filter(({ media }) => fits(media));
  }

  type(text: string): void {
    this.text = text;
  }

  clear(): void {
    this.text = '';
    inBackground(this.search());
  }

  /** Typing alone searches nothing. */
  async search(): Promise<void> {
    const query = this.text;
    const show = (found: readonly MediaSearchResult[]) => {
      clearTimeout(this.#waiting);
      runInAction(() => {
        this.query = query;
        this.found = found;
        this.isSearching = false;
      });
    };
    // Mostly the answer is there at once, and takes the place of the last one.
    clearTimeout(this.#waiting);
    this.#waiting = setTimeout(() => (this.isSearching = true), PATIENCE);
    try {
      await this.#latest.run(async (step) => {
        const { media } = this.services.library;
        show(query ? await step(searchMediaAdvanced(media, query)) : []);
      });
    } catch (error) {
      show([]);
      throw error;
    }
  }

  async loadCollections(): Promise<void> {
    try {
      const collections = await readCollections(this.services.api);
      runInAction(() => {
        this.collections = collections;
      });
    } catch (error) {
      console.error(`加载合集列表失败: ${errorText(error)}`);
    }
  }

  /** The new collection is the chosen one. */
  async createCollection(name: string): Promise<void> {
    let id: number | null = null;
    const isCreated = await tellOutcome(
      async () => {
        const answer = await this.services.api.addCollection({ name });
        id = answer.data.data?.id ?? null;
        return answer;
      },
      { done: '新增成功', refused: '新增失败', failed: '新增失败' },
    );
    if (!isCreated) return;
    await this.loadCollections();
    const isThere = this.collections.some(({ collectionId }) => collectionId === id);
    if (isThere && this.picker) this.picker.collectionId = id;
  }
}

function isWanted(wanted: Wanted): (media: ScraperMediaEntity) => boolean {
  return ({ mediaType }) => wanted === 'all' || mediaType === wanted;
}
