import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type {
  MusicCollectionRelateMediaVo,
  UserMusicCollectionDetailVo,
} from '../../backend/music-collections';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import {
  entriesOf,
  readEntries,
  readPlaylists,
  songsOf,
  toastFailure,
} from '../playlists/read-playlists';
import type { MusicStore } from '../songs/music-store';

export interface PlaylistSheetServices {
  api: Pick<
    VelmoraApiService,
    | 'getMusicCollectionList'
    | 'getMusicCollectionPage'
    | 'addMusicCollection'
    | 'deleteMusicCollection'
    | 'removeMusicFromCollection'
  >;
  store: Pick<MusicStore, 'find' | 'load'>;
}

/** What the sheet holds of the playlist whose tab is chosen. */
interface Contents {
  readonly id: number;
  readonly entries: readonly MusicCollectionRelateMediaVo[];
  readonly songs: readonly ScraperMusicEntity[];
}

/** The tabs beside the queue: the user's playlists, and the songs of the chosen one. */
export class PlaylistSheetState {
  /** 0 is the queue, 1 the first playlist. */
  selectedTab = 0;
  playlists: readonly UserMusicCollectionDetailVo[] = [];
  isLoading = true;
  contents: Contents | null = null;
  isRemoving = false;
  readonly #lists: Latest;
  readonly #songs: Latest;

  constructor(
    private readonly services: PlaylistSheetServices,
    scope: Scope,
  ) {
    makeObservable(this, {
      selectedTab: observable,
      playlists: observableRef,
      isLoading: observable,
      contents: observableRef,
      isRemoving: observable,
    });
    this.#lists = new Latest(scope);
    this.#songs = new Latest(scope);
    inBackground(this.#loadPlaylists());
  }

  get selected(): UserMusicCollectionDetailVo | null {
    return this.playlists[this.selectedTab - 1] ?? null;
  }

  selectTab(tab: number): void {
    if (tab === this.selectedTab) return;
    this.selectedTab = tab;
    inBackground(this.#loadSongs());
  }

  async create(name: string): Promise<void> {
    const isCreated = await tellOutcome(() => this.services.api.addMusicCollection({ name }), {
      done: '创建成功',
      refused: '创建失败',
      failed: '创建失败',
    });
    if (isCreated) await this.#loadPlaylists();
  }

  async deletePlaylist(collectionId: number): Promise<void> {
    const isDeleted = await tellOutcome(
      () => this.services.api.deleteMusicCollection({ collectionId }),
      { done: '删除成功', refused: '删除失败', failed: '删除失败' },
    );
    if (!isDeleted) return;
    runInAction(() => {
      this.selectedTab = 0;
      this.contents = null;
    });
    await this.#loadPlaylists();
  }

  /** Takes out every entry of the song, in the playlist that is on show. */
  async removeSong({ path }: ScraperMusicEntity): Promise<void> {
    const { contents } = this;
    if (!contents || this.isRemoving) return;
    const entries = entriesOf(contents.entries, path);
    if (entries.length === 0) return dialogHost.showToast('未找到歌曲关联', 'warning');
    this.isRemoving = true;
    const { id: collectionId } = contents;
    const isRemoved = await tellOutcome(
      () =>
        this.services.api.removeMusicFromCollection(
          entries.map((entry) => ({ ...entry, collectionId })),
        ),
      { done: '已移出歌单', refused: '移除失败', failed: '移除失败' },
      { withOverlay: false },
    );
    runInAction(() => {
      this.isRemoving = false;
    });
    if (isRemoved && this.selected?.collectionId === collectionId) await this.#loadSongs(true);
  }

  async #loadPlaylists(): Promise<void> {
    await this.#lists.run(async (step) => {
      this.isLoading = true;
      const { api, store } = this.services;
      const [lists] = await step(Promise.allSettled([readPlaylists(api), store.load()]));
      const playlists = valueOrToast(lists) ?? this.playlists;
      runInAction(() => {
        this.playlists = playlists;
        if (this.selectedTab > playlists.length) this.selectedTab = 0;
        this.isLoading = false;
      });
      inBackground(this.#loadSongs(true));
    });
  }

  async #loadSongs(again = false): Promise<void> {
    const id = this.selected?.collectionId ?? null;
    if (id === null) {
      this.#songs.cancel();
      this.contents = null;
      return;
    }
    if (!again && this.contents?.id === id) return;
    const { api, store } = this.services;
    if (this.contents?.id !== id) this.contents = null;
    await this.#songs.run(async (step) => {
      const [answer] = await step(Promise.allSettled([readEntries(api, id)]));
      const entries = valueOrToast(answer) ?? this.contents?.entries ?? [];
      runInAction(() => {
        this.contents = { id, entries, songs: songsOf(entries, store) };
      });
    });
  }
}

/** Nobody hears of the failure of a question that no longer matters: it does not come here. */
function valueOrToast<T>(answer: PromiseSettledResult<T>): T | null {
  if (answer.status === 'fulfilled') return answer.value;
  toastFailure(answer.reason);
  return null;
}
