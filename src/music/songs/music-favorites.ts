import { observable, runInAction } from 'mobx';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMusicFavoriteEntity } from '../../database/favourites/scraper-music-favorite-entity';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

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
      | 'likeSongs'
      | 'unlikeSongs'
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

  hasAll(songs: readonly ScraperMusicEntity[]): boolean {
    return songs.length > 0 && songs.every(({ path }) => this.has(path));
  }

  /** Gives all of them a heart, or takes all away. A song that stands there twice counts once. */
  async setAll(songs: readonly ScraperMusicEntity[], isFavorite: boolean): Promise<void> {
    const others = new Map(
      songs.filter(({ path }) => this.has(path) !== isFavorite).map((song) => [song.path, song]),
    );
    if (isFavorite) await this.repository.likeSongs([...others.values()], Date.now());
    else await this.repository.unlikeSongs([...others.keys()]);
    await this.load();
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
