import { computed, makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { type AppEventBus, ScraperMusicHistoryUpdatedEvent } from '../../app/events';
import type { UserMusicCollectionDetailVo } from '../../backend/music-collections';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { Playlists } from '../../collections/kinds';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import type { ScraperTaskService } from '../../scanner/scraper-task-service';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { songsOf } from '../playlists/playlist-songs';
import type { MusicFavorites } from '../songs/music-favorites';
import type { MusicStore } from '../songs/music-store';
import {
  libraryAlbums,
  libraryArtists,
  type MusicAlbumGroup,
  type MusicArtistGroup,
} from '../songs/song-groups';
import { prepareSongList } from '../songs/song-orders';
import { tagPlaylists } from './tag-playlists';

type Songs = readonly ScraperMusicEntity[];

/** A card of the playlists' shelf. */
export interface PlaylistCard {
  readonly name: string;
  readonly trackCount: number;
  readonly coverTrack: ScraperMusicEntity | null;
  /** Null for a playlist that only the songs' tags name. */
  readonly collection: UserMusicCollectionDetailVo | null;
}

interface Shelves {
  readonly albums: readonly MusicAlbumGroup[];
  readonly artists: readonly MusicArtistGroup[];
}

/** So many songs and groups a shelf shows. */
export const SHOWN = 30;

interface MusicHomeServices {
  store: MusicStore;
  hearts: Pick<MusicFavorites, 'songsIn'>;
  repository: Pick<DatabaseRepository, 'getAllScraperMusic' | 'countPlayedMusic'>;
  lists: Pick<Playlists, 'shown' | 'isKnown' | 'load'>;
  scans: Pick<ScraperTaskService, 'continueMusicScans'>;
  events: AppEventBus;
}

/** An overview of the music: a shelf for each way to it. */
export class MusicHomeState {
  scannedCount = 0;
  isScanning = false;
  isReloading = false;
  shelves: Shelves = { albums: [], artists: [] };
  /** Null until they have been counted. */
  playedCount: number | null = null;
  /** Those of the first shelf: soon there, while a large library is still being read. */
  firstSongs: Songs = [];
  readonly #grouping: Latest;
  readonly #counting: Latest;

  constructor(
    private readonly services: MusicHomeServices,
    scope: Scope,
  ) {
    makeObservable(this, {
      scannedCount: observable,
      isScanning: observable,
      isReloading: observable,
      shelves: observableRef,
      playlists: computed,
      favorites: computed,
      playedCount: observable,
      firstSongs: observableRef,
    });
    const { store, events } = services;
    this.#grouping = new Latest(scope);
    this.#counting = new Latest(scope);
    if (!store.isLoaded) inBackground(Promise.all([this.#loadFirstSongs(), this.#countPlayed()]));
    inBackground(store.load());
    scope.add(
      reaction(
        () => store.isLoaded && store.songs,
        (songs) =>
          songs &&
          inBackground(
            Promise.all([
              this.#group(songs),
              this.#countPlayed(),
              this.askForPlaylists(),
              prepareSongList(songs),
            ]),
          ),
        { fireImmediately: true },
      ),
    );
    scope.add(events.on(ScraperMusicHistoryUpdatedEvent, () => inBackground(this.#countPlayed())));
    scope.add(
      events.onScan('music', {
        progress: ({ fields }) =>
          runInAction(() => {
            const { type, progress, scannedCount } = fields;
            const isOver = type === 'error' || type === 'completed';
            this.isScanning = !isOver && progress >= 0 && progress < 1;
            if (scannedCount > 0) this.scannedCount = scannedCount;
          }),
        completed: () => {
          runInAction(() => {
            this.isScanning = false;
          });
          inBackground(store.reload());
        },
      }),
    );
  }

  /** Null until all have been read. */
  get songCount(): number | null {
    return this.services.store.isLoaded ? this.songs.length : null;
  }

  get songs(): Songs {
    return this.services.store.songs;
  }

  get newestSongs(): Songs {
    return this.services.store.isLoaded ? this.songs.slice(0, SHOWN) : this.firstSongs;
  }

  async #loadFirstSongs(): Promise<void> {
    this.firstSongs = await this.services.repository.getAllScraperMusic(SHOWN);
  }

  /** Those of the account; as long as they are not known, those that the songs' tags name. */
  get playlists(): readonly PlaylistCard[] {
    const { lists, store } = this.services;
    if (!lists.isKnown) return cardsOfTags(store.songs);
    return lists.shown.map((collection) => toCard(collection, store));
  }

  /** The last heart comes first. */
  get favorites(): Songs {
    const { hearts, store } = this.services;
    return hearts.songsIn(store);
  }

  get isTurning(): boolean {
    return this.isScanning || this.isReloading;
  }

  /** Nothing until the songs have been counted: a large library is not empty meanwhile. */
  get headerText(): string {
    const stored = this.songCount;
    if (stored === null) return '';
    const scanned = this.isScanning ? this.scannedCount : Math.max(this.scannedCount, stored);
    return scanned < 1 ? `已入库 ${stored} 首` : `已扫描 ${scanned} 首，已入库 ${stored} 首`;
  }

  async reload(): Promise<void> {
    if (this.isTurning) {
      dialogHost.showToast('正在刮削中，请稍后再试', 'warning');
      return;
    }
    this.isReloading = true;
    try {
      const { store, lists, scans } = this.services;
      // Without an answer the playlists stay as they are.
      await Promise.all([store.reload(), lists.load().catch(() => {})]);
      // Who has no films has no other way to the tags of a scan that was broken off.
      inBackground(scans.continueMusicScans());
    } finally {
      runInAction(() => {
        this.isReloading = false;
      });
    }
  }

  /** Unless they are known. Without an answer the songs' own tags make do. */
  async askForPlaylists(): Promise<void> {
    const { lists } = this.services;
    if (!lists.isKnown) await lists.load().catch(() => {});
  }

  async #countPlayed(): Promise<void> {
    await this.#counting.run(async (step) => {
      const count = await step(this.services.repository.countPlayedMusic());
      runInAction(() => {
        this.playedCount = count;
      });
    });
  }

  async #group(songs: Songs): Promise<void> {
    await this.#grouping.run(async (step) => {
      const albums = await step(libraryAlbums.get(songs));
      const artists = await step(libraryArtists.get(songs));
      runInAction(() => {
        this.shelves = { albums, artists };
      });
    });
  }
}

function toCard(collection: UserMusicCollectionDetailVo, store: MusicStore): PlaylistCard {
  const { name, count, musicList } = collection;
  return {
    name: name?.trim() || '未命名歌单',
    trackCount: count ?? musicList?.length ?? 0,
    coverTrack: songsOf(musicList ?? [], store)[0] ?? null,
    collection,
  };
}

function cardsOfTags(songs: Songs): PlaylistCard[] {
  return [...tagPlaylists(songs)].map(([name, tracks]) => ({
    name,
    trackCount: tracks.length,
    coverTrack: tracks[0] ?? null,
    collection: null,
  }));
}
