/*
 * Joins the favourites from the local database with the collections kept on the backend into one
 * observable list. `load` starts both sources independently, so a slow or failing backend does not
 * hold up the favourites, and `all` follows whichever changes.
 */
import { computed, makeObservable, observableRef, runInAction } from 'mobx';
import type { UserCollectionDetailVo } from '../../backend/collections';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import { itemsOf } from '../../collections/collected-titles';
import type { VideoCollections } from '../../collections/kinds';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/** The collections row: the favourites first, then what the user keeps on the backend. */
export class HomeCollections {
  favorites: readonly UserCollectionDetailVo[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly getFavoriteMedia: () => Promise<ScraperMediaEntity[]>,
    private readonly stored: Pick<VideoCollections, 'shown' | 'isKnown' | 'load'>,
    scope: Scope,
  ) {
    makeObservable(this, { favorites: observableRef, all: computed });
    this.#latest = new Latest(scope);
  }

  get all(): readonly UserCollectionDetailVo[] {
    return [...this.favorites, ...this.stored.shown];
  }

  /** Ends when the favourites are there. The backend is asked until it has answered once. */
  async load(): Promise<void> {
    if (!this.stored.isKnown) void reported(this.stored.load());
    await reported(
      this.#latest.run(async (step) => {
        // An answer replaces the whole array, as `favorites` is observed by reference only.
        const favorites = favoritesCollection(await step(this.getFavoriteMedia()));
        runInAction(() => {
          this.favorites = favorites;
        });
      }),
    );
  }
}

/**
 * Takes every rejection and logs it, so the backend load that is not awaited leaves no unhandled
 * rejection.
 */
async function reported(work: Promise<unknown>): Promise<void> {
  try {
    await work;
  } catch (error) {
    console.error(`加载用户合集失败: ${errorText(error)}`);
  }
}

function favoritesCollection(favorites: ScraperMediaEntity[]): UserCollectionDetailVo[] {
  // With no favourites the result is an empty array, so `all` gets no empty collection in front.
  // Otherwise it holds exactly one, with status 1, which the home section requires to show it.
  if (favorites.length === 0) return [];
  const name = '我的收藏';
  const mediaList = itemsOf(favorites, -1);
  return [{ collectionId: -1, name, sort: 0, status: 1, type: 'favorite', count: null, mediaList }];
}
