/*
 * Holds what a page about one artist shows and does. Songs, albums and the fallback picture are
 * derived from the store, so a change there reaches them with no copy to update. The constructor
 * starts loading the store and the cover side by side and waits for neither, so the page must cope
 * with empty lists at first. Deleting closes the page only after both the songs and their hearts
 * are gone.
 */
import { computed, makeObservable, observable, runInAction } from 'mobx';
import { preference } from '../../app/preference';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { behindBox } from '../../ui/dialogs/behind-box';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { AllFavorites } from '../songs/all-favorites';
import type { MusicFavorites } from '../songs/music-favorites';
import type { MusicStore } from '../songs/music-store';
import { MusicAlbumGroup, MusicArtistGroup } from '../songs/song-groups';

interface ArtistArgs {
  readonly artist: string;
  /**
   * Null stands for the store's songs under the artist's name; a list limits the page to the songs
   * with these paths.
   */
  readonly tracks: readonly ScraperMusicEntity[] | null;
}

interface ArtistServices {
  store: MusicStore;
  favorites: MusicFavorites;
  repository: Pick<DatabaseRepository, 'removeSongs' | 'unlikeSongs'>;
  api: Pick<VelmoraApiService, 'getArtistCover'>;
}

/** What the library has of one artist. */
export class ArtistState {
  mode: 'song' | 'album' = 'song';
  /** The artist's own picture, where the backend has one. */
  coverUrl = '';
  readonly heart: AllFavorites;

  constructor(
    private readonly args: ArtistArgs,
    private readonly services: ArtistServices,
    private readonly scope: Scope,
    private readonly close: (isDeleted: true) => void,
  ) {
    makeObservable(this, {
      mode: observable,
      coverUrl: observable,
      songs: computed,
      albums: computed,
    });
    const { store, favorites } = services;
    this.heart = new AllFavorites(favorites, () => this.songs, {
      liked: '已收藏该歌手全部歌曲',
      unliked: '已取消收藏该歌手全部歌曲',
      failedToLike: '操作失败',
      failedToUnlike: '操作失败',
    });
    inBackground(Promise.all([store.load(), this.#loadCover()]));
  }

  get title(): string {
    return this.args.artist.trim() || '未知歌手';
  }

  get favorites(): MusicFavorites {
    return this.services.favorites;
  }

  /** The newest first. Songs that left the library do so here, too. */
  get songs(): ScraperMusicEntity[] {
    const { store } = this.services;
    const { artist, tracks } = this.args;
    const name = artist.trim().toLowerCase();
    // Given tracks serve as paths only: each is looked up again, which brings its present row and
    // drops it if the store has none. Otherwise names are compared trimmed and in lower case, so '
    // ANN ' matches 'ann', and a song without an artist matches an empty name.
    const songs = tracks
      ? tracks.flatMap(({ path }) => store.find(path) ?? [])
      : store.songs.filter((song) => (song.artist ?? '').trim().toLowerCase() === name);
    // Both branches make a new array, so sorting in place leaves the store's list alone. A song
    // without a date counts as 0.
    return songs.sort((one, other) => (other.createdAt ?? 0) - (one.createdAt ?? 0));
  }

  get albums(): MusicAlbumGroup[] {
    return MusicAlbumGroup.groupFromLibrary(this.songs);
  }

  get image(): string {
    return this.coverUrl || MusicArtistGroup.coverSource({ artist: '', tracks: this.songs });
  }

  /** Takes the artist's songs out of the library; the files stay. */
  async delete(): Promise<void> {
    const { repository, favorites } = this.services;
    // Paths and hearts are noted before anything is removed, as both are read from live state that
    // can change with the removal.
    const paths = this.songs.map(({ path }) => path);
    const hearts = paths.filter((path) => favorites.has(path));
    try {
      await behindBox(null, async () => {
        await repository.removeSongs(paths);
        // They went with their songs, and the account hears of it.
        await repository.unlikeSongs(hearts);
      });
    } catch (error) {
      dialogHost.showToast(`删除失败: ${errorText(error)}`, 'warning');
      return;
    }
    dialogHost.showToast('删除成功');
    this.close(true);
  }

  /** Asked for once: the address is kept. Without one, the songs have pictures of their own. */
  async #loadCover(): Promise<void> {
    const artist = this.args.artist.trim();
    if (!artist) return;
    const kept = coverPreference(artist);
    let cover = (await kept.get()).trim();
    if (!cover) {
      const { data: answer } = await this.services.api.getArtistCover({ artist });
      cover = answer.data?.coverUrl?.trim() ?? '';
      // An empty answer is not kept, so the next visit asks again.
      if (cover) await kept.set(cover);
    }
    // The page may have closed during the requests; a cover that was found is kept all the same.
    if (this.scope.closed) return;
    runInAction(() => {
      this.coverUrl = cover;
    });
  }
}

const coverPreference = (artist: string) =>
  preference<string>(`music_artist_cover_cache_${artist.toLowerCase()}`, '歌手封面', '', {
    // A stored value that is no text counts as no cover.
    read: (value) => (typeof value === 'string' ? value : ''),
    write: (value) => value,
  });
