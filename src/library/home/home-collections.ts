import { makeObservable, observableRef } from 'mobx';
import type { UserCollectionDetailVo } from '../../backend/collections';
import { isSuccess } from '../../backend/envelope';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/** What this row asks of the backend. */
export interface CollectionService {
  getCollectionList(): Promise<{
    data: { success: boolean | null; code: number | null; data: UserCollectionDetailVo[] | null };
  }>;
}

/** The collections row: the favourites first, then what the user keeps on the backend. */
export class HomeCollections {
  #favorites: readonly UserCollectionDetailVo[] = [];
  #stored: readonly UserCollectionDetailVo[] = [];
  #isStale = true;
  all: readonly UserCollectionDetailVo[] = [];
  readonly #latest: Latest;
  readonly #asking: Latest;

  constructor(
    private readonly getFavoriteMedia: () => Promise<ScraperMediaEntity[]>,
    private readonly service: CollectionService,
    scope: Scope,
  ) {
    makeObservable(this, { all: observableRef });
    this.#latest = new Latest(scope);
    this.#asking = new Latest(scope);
  }

  /**
   * Ends when the favourites are there; what the backend keeps follows. A change of the library
   * changes the favourites only; then the backend is left alone.
   */
  async load({ changed = false } = {}): Promise<void> {
    this.#isStale ||= changed;
    await reported(
      this.#latest.run(async (step) => {
        this.#favorites = favoritesCollection(await step(this.getFavoriteMedia()));
        this.#show();
        if (this.#isStale) void reported(this.#loadStored());
      }),
    );
  }

  async #loadStored(): Promise<void> {
    await this.#asking.run(async (step) => {
      const { data: answer } = await step(this.service.getCollectionList());
      if (!isSuccess(answer)) return;
      this.#stored = answer.data ?? [];
      this.#isStale = false;
      this.#show();
    });
  }

  #show(): void {
    this.all = [...this.#favorites, ...this.#stored];
  }
}

async function reported(work: Promise<unknown>): Promise<void> {
  try {
    await work;
  } catch (error) {
    console.error(`加载用户合集失败: ${errorText(error)}`);
  }
}

function favoritesCollection(favorites: ScraperMediaEntity[]): UserCollectionDetailVo[] {
  if (favorites.length === 0) return [];
  const mediaList = favorites.map(({ mediaId, mediaType, sourceType, path }) => ({
    collectionId: -1,
    mediaId,
    mediaType,
    sourceType,
    path,
  }));
  const name = '我的收藏';
  return [{ collectionId: -1, name, sort: 0, status: 1, type: 'favorite', count: null, mediaList }];
}
