/*
 * Makes one switch out of the hearts of many songs. Whether it is on is worked out from the shared
 * favourites at each read, while a toggle writes all the songs in one call and reports the outcome
 * in a toast.
 */
import { makeObservable, observable, runInAction } from 'mobx';
import { errorText } from '../../base/mask-secrets';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { MusicFavorites } from './music-favorites';

interface Texts {
  readonly liked: string;
  readonly unliked: string;
  readonly failedToLike: string;
  readonly failedToUnlike: string;
}

/** One heart for many songs: it is full when all of them have one. */
export class AllFavorites {
  isBusy = false;

  constructor(
    private readonly favorites: MusicFavorites,
    private readonly songs: () => readonly ScraperMusicEntity[],
    private readonly texts: Texts,
  ) {
    makeObservable(this, { isBusy: observable });
  }

  /**
   * An empty list counts as off, since hasAll asks for at least one song.
   */
  get isOn(): boolean {
    return this.favorites.hasAll(this.songs());
  }

  readonly toggle = async (): Promise<void> => {
    const songs = this.songs();
    if (songs.length === 0 || this.isBusy) return;
    const { texts } = this;
    // Settled before the write, which changes isOn. If 2 of 3 songs have a heart, isOn is false
    // and the third gets one, too.
    const likes = !this.isOn;
    this.isBusy = true;
    try {
      await this.favorites.setAll(songs, likes);
      dialogHost.showToast(likes ? texts.liked : texts.unliked);
    } catch (error) {
      const text = likes ? texts.failedToLike : texts.failedToUnlike;
      dialogHost.showToast(`${text}: ${errorText(error)}`, 'warning');
    } finally {
      runInAction(() => {
        this.isBusy = false;
      });
    }
  };
}
