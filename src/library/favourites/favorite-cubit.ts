import { compareStructural, makeObservable, observableRef } from 'mobx';
import { inTurn } from '../../base/in-turn';
import { errorText } from '../../base/mask-secrets';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMediaFavoriteEntity } from '../../database/favourites/scraper-media-favorite-entity';

const PRIORITY = 3;

/** What all pages know of the favourites. Replaced as a whole, never changed. */
export interface FavoriteState {
  readonly isLoading: boolean;
  /** Why the last operation failed; gone with the next one. */
  readonly error: string | null;
  /** Tells once what the last tap on a heart has done. */
  readonly message: string | null;
  /** By media path key. A file that is missing here is no favourite. */
  readonly favoriteStatuses: ReadonlyMap<string, boolean>;
}

/** The hearts of all pages: whoever changes one changes it everywhere. */
export class FavoriteCubit {
  state: FavoriteState = {
    isLoading: false,
    error: null,
    message: null,
    favoriteStatuses: new Map(),
  };

  readonly #inTurn = inTurn();

  constructor(
    private readonly repository: Pick<
      DatabaseRepository,
      'isFavorite' | 'insertFavorite' | 'deleteFavoriteByMediaPath'
    >,
  ) {
    makeObservable(this, { state: observableRef });
  }

  isFavorite(path: string): boolean {
    return this.state.favoriteStatuses.get(path) ?? false;
  }

  checkFavoriteStatus(path: string): Promise<void> {
    return this.checkMultipleFavoriteStatus([path]);
  }

  async checkMultipleFavoriteStatus(paths: readonly string[]): Promise<void> {
    this.#publish({ isLoading: true });
    try {
      const flags = await Promise.all(paths.map((path) => this.repository.isFavorite(path)));
      this.#publish({
        isLoading: false,
        favoriteStatuses: this.#with(paths.map((path, index) => [path, flags[index] ?? false])),
      });
    } catch (error) {
      this.#publish({ isLoading: false, error: errorText(error) });
    }
  }

  /** The hearts of open pages may have changed on another device. */
  checkAgain(): Promise<void> {
    return this.checkMultipleFavoriteStatus([...this.state.favoriteStatuses.keys()]);
  }

  /** Answers the text for the toast. A second tap takes back what the first has done. */
  toggleFavorite(path: string): Promise<string> {
    return this.#inTurn(() => this.#toggle(path));
  }

  async #toggle(path: string): Promise<string> {
    this.#publish({ isLoading: true });
    const wasFavorite = this.isFavorite(path);
    try {
      if (wasFavorite) await this.repository.deleteFavoriteByMediaPath(path);
      else await this.#add(path);
    } catch (error) {
      console.log(`toggleFavorite: ${errorText(error)}`);
      this.#publish({ isLoading: false, error: errorText(error) });
      return '收藏失败';
    }
    const message = wasFavorite ? '已取消收藏' : '已添加到收藏';
    const favoriteStatuses = this.#with([[path, !wasFavorite]]);
    this.#publish({ isLoading: false, favoriteStatuses, message });
    return message;
  }

  async removeFavorites(paths: readonly string[]): Promise<void> {
    for (const path of paths) await this.repository.deleteFavoriteByMediaPath(path);
    this.#publish({ favoriteStatuses: this.#with(paths.map((path) => [path, false])) });
  }

  clearMessage(): void {
    this.#publish({});
  }

  async #add(path: string): Promise<void> {
    // It may have come from another device since the page was opened.
    if (await this.repository.isFavorite(path)) return;
    const favorite = { mediaPath: path, createdAt: Date.now(), priority: PRIORITY };
    await this.repository.insertFavorite(ScraperMediaFavoriteEntity.create(favorite));
  }

  #with(changes: readonly (readonly [string, boolean])[]): ReadonlyMap<string, boolean> {
    return new Map([...this.state.favoriteStatuses, ...changes]);
  }

  /** Error and message hold for one state only, unless they are given again. */
  #publish(changes: Partial<FavoriteState>): void {
    const next = { ...this.state, error: null, message: null, ...changes };
    if (!compareStructural(this.state, next)) this.state = next;
  }
}
