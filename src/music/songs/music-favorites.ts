import { observable, reaction, runInAction } from 'mobx';
import { inBackground } from '../../base/in-background';
import { inTurn } from '../../base/in-turn';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import { ScraperMusicFavoriteEntity } from '../../database/favourites/scraper-music-favorite-entity';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { MusicStore } from './music-store';

/** The hearts of all music pages: whoever changes one changes it everywhere. */
export class MusicFavorites {
  /** The last one given comes last. */
  readonly #paths = observable.set<string>();
  /** What was read before a change must not undo it. */
  readonly #inTurn = inTurn();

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

  /** Hearts go with their songs, and come from other devices: whenever the library has changed. */
  follow(store: Pick<MusicStore, 'songs'>, scope: Scope): void {
    const load = () => inBackground(this.#inTurn(() => this.#load()));
    scope.add(reaction(() => store.songs, load, { fireImmediately: true }));
  }

  /** Those of the library, the last one given first. */
  songsIn(store: Pick<MusicStore, 'find'>): ScraperMusicEntity[] {
    return [...this.#paths].reverse().flatMap((path) => store.find(path) ?? []);
  }

  hasAll(songs: readonly ScraperMusicEntity[]): boolean {
    return songs.length > 0 && songs.every(({ path }) => this.has(path));
  }

  /** Gives all of them a heart, or takes all away. A song that stands there twice counts once. */
  setAll(songs: readonly ScraperMusicEntity[], isFavorite: boolean): Promise<void> {
    return this.#inTurn(async () => {
      const others = new Map(
        songs.filter(({ path }) => this.has(path) !== isFavorite).map((song) => [song.path, song]),
      );
      if (isFavorite) await this.repository.likeSongs([...others.values()], Date.now());
      else await this.repository.unlikeSongs([...others.keys()]);
      await this.#load();
    });
  }

  /** Answers whether the song is a favourite now; null: it has left the library. */
  toggle(mediaPath: string): Promise<boolean | null> {
    return this.#inTurn(async () => {
      const { repository } = this;
      const wasFavorite = await repository.isMusicFavorite(mediaPath);
      if (wasFavorite) {
        await repository.deleteMusicFavoriteByMediaPath(mediaPath);
      } else {
        const liked = ScraperMusicFavoriteEntity.create({ mediaPath, createdAt: Date.now() });
        await repository.insertMusicFavorite(liked);
      }
      const isFavorite = await repository.isMusicFavorite(mediaPath);
      runInAction(() => (isFavorite ? this.#paths.add(mediaPath) : this.#paths.delete(mediaPath)));
      return isFavorite || wasFavorite ? isFavorite : null;
    });
  }

  async #load(): Promise<void> {
    const songs = await this.repository.getFavoriteMusic();
    runInAction(() => this.#paths.replace(songs.map(({ path }) => path).reverse()));
  }
}
