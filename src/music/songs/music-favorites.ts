import { observable, runInAction } from 'mobx';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMusicFavoriteEntity } from '../../database/favourites/scraper-music-favorite-entity';

/** The hearts of all music pages: whoever changes one changes it everywhere. */
export class MusicFavorites {
  readonly #paths = observable.set<string>();

  constructor(
    private readonly repository: Pick<
      DatabaseRepository,
      | 'getFavoriteMusic'
      | 'isMusicFavorite'
      | 'insertMusicFavorite'
      | 'deleteMusicFavoriteByMediaPath'
    >,
  ) {}

  has(path: string): boolean {
    return this.#paths.has(path);
  }

  /** What another device has liked counts from the next load on. */
  async load(): Promise<void> {
    const songs = await this.repository.getFavoriteMusic();
    runInAction(() => this.#paths.replace(songs.map(({ path }) => path)));
  }

  /** Answers whether the song is a favourite now: one that has left the library cannot become one. */
  async toggle(mediaPath: string): Promise<boolean> {
    const { repository } = this;
    if (await repository.isMusicFavorite(mediaPath)) {
      await repository.deleteMusicFavoriteByMediaPath(mediaPath);
    } else {
      const liked = ScraperMusicFavoriteEntity.create({ mediaPath, createdAt: Date.now() });
      await repository.insertMusicFavorite(liked);
    }
    const isFavorite = (await repository.isMusicFavorite(mediaPath)) ?? false;
    runInAction(() => (isFavorite ? this.#paths.add(mediaPath) : this.#paths.delete(mediaPath)));
    return isFavorite;
  }
}
