/*
 * Holds the list of favourites for one page and brings the shared hearts up to date with it. A
 * load reads the list first, then has the hearts checked for its paths, and only then shows the
 * rows, so that no new card appears before its heart has been looked up.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { Latest } from '../../base/latest';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { FavoriteCubit } from './favorite-cubit';

/** The favourite films and series. What loses its heart here stays until the next load. */
export class FavoritePageState {
  isLoading = false;
  media: readonly ScraperMediaEntity[] = [];
  readonly #latest: Latest;

  constructor(
    private readonly repository: Pick<DatabaseRepository, 'getFavoriteMedia'>,
    readonly hearts: FavoriteCubit,
    scope: Scope,
  ) {
    makeObservable(this, { isLoading: observable, media: observableRef });
    this.#latest = new Latest(scope);
  }

  ofType(mediaType: 'movie' | 'tv'): ScraperMediaEntity[] {
    // A row with any other type, or with none, appears in neither list.
    return this.media.filter((media) => media.mediaType === mediaType);
  }

  async load(): Promise<void> {
    // The spinner is for an empty page only; rows that are already shown stay in place during a
    // reload.
    this.isLoading = this.media.length === 0;
    await this.#latest.run(async (step) => {
      // allSettled turns a failure into a value, so both outcomes reach the action below that ends
      // the loading.
      const [answer] = await step(Promise.allSettled([this.repository.getFavoriteMedia()]));
      if (answer.status === 'fulfilled') {
        await step(this.hearts.checkMultipleFavoriteStatus(answer.value.map(({ path }) => path)));
      } else dialogHost.showToast(`加载收藏失败: ${errorText(answer.reason)}`, 'warning');
      runInAction(() => {
        // After a failure the former rows stay. List and flag change in one action, so the page is
        // never drawn between the two.
        if (answer.status === 'fulfilled') this.media = answer.value;
        this.isLoading = false;
      });
    });
  }

  /** A failure shows by the heart that stays as it was. */
  async toggle({ path }: ScraperMediaEntity): Promise<void> {
    await this.hearts.toggleFavorite(path);
    this.hearts.clearMessage();
  }
}
