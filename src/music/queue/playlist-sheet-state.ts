/*
 * Keeps what the queue sheet shows beside the queue: which playlist is chosen, its entries, and
 * the library songs they lead to. A tab is turned into a playlist id, the id is looked up in the
 * current playlists, and the songs are then loaded into one object that also carries that id.
 * Removing a song works from the contents on show, and compares ids afterwards because the user
 * may have changed tabs meanwhile.
 */
import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import type {
  MusicCollectionRelateMediaVo,
  UserMusicCollectionDetailVo,
} from '../../backend/music-collections';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { Playlists } from '../../collections/kinds';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { entriesOf, songsOf } from '../playlists/playlist-songs';
import type { MusicStore } from '../songs/music-store';

interface PlaylistSheetServices {
  lists: Playlists;
  store: Pick<MusicStore, 'find' | 'load'>;
}

/** What the sheet holds of the playlist whose tab is chosen. */
interface Contents {
  /**
   * Tells whose entries these are, so that a load can see whether they already belong to the
   * chosen playlist.
   */
  readonly id: number;
  readonly entries: readonly MusicCollectionRelateMediaVo[];
  readonly songs: readonly ScraperMusicEntity[];
}

/** The tabs beside the queue: the user's playlists, and the songs of the chosen one. */
export class PlaylistSheetState {
  /** Null is the queue. */
  selectedId: number | null = null;
  isLoading = true;
  contents: Contents | null = null;
  isRemoving = false;
  readonly #songs: Latest;

  constructor(
    private readonly services: PlaylistSheetServices,
    scope: Scope,
  ) {
    // The contents are observed by reference: they must be replaced as a whole, since a change
    // inside the object would redraw nothing.
    makeObservable(this, {
      selectedId: observable,
      isLoading: observable,
      contents: observableRef,
      isRemoving: observable,
    });
    this.#songs = new Latest(scope);
    inBackground(this.#loadPlaylists());
  }

  get playlists(): readonly UserMusicCollectionDetailVo[] {
    return this.services.lists.shown;
  }

  /** None when another page, or another phone, has deleted or hidden it. */
  get selected(): UserMusicCollectionDetailVo | null {
    const { selectedId } = this;
    if (selectedId === null) return null;
    return this.playlists.find(({ collectionId }) => collectionId === selectedId) ?? null;
  }

  /** 0 is the queue, 1 the first playlist. */
  get selectedTab(): number {
    // With playlists 7 and 9 and id 9 chosen, the index is 1 and the tab 2. Once 9 is gone this
    // gives 0, even while selectedId still holds 9.
    return this.selected ? this.playlists.indexOf(this.selected) + 1 : 0;
  }

  selectTab(tab: number): void {
    if (tab === this.selectedTab) return;
    // Tab 2 reads index 1. Tab 0 reads index -1, which holds nothing, and so becomes null, the
    // queue.
    this.selectedId = this.playlists[tab - 1]?.collectionId ?? null;
    inBackground(this.#loadSongs());
  }

  async create(name: string): Promise<void> {
    const texts = { done: '创建成功', failed: '创建失败' };
    await tellOutcome(() => this.services.lists.create(name), texts);
  }

  async deletePlaylist(playlist: UserMusicCollectionDetailVo): Promise<void> {
    const texts = { done: '删除成功', failed: '删除失败' };
    if (!(await tellOutcome(() => this.services.lists.delete(playlist), texts))) return;
    // Both go in one action, so that no observer sees the queue chosen with a playlist's songs
    // still held. A failed deletion has returned before this and keeps the selection.
    runInAction(() => {
      this.selectedId = null;
      this.contents = null;
    });
  }

  /** Takes out every entry of the song, in the playlist that is on show. */
  async removeSong({ path }: ScraperMusicEntity): Promise<void> {
    const { contents } = this;
    if (!contents || this.isRemoving) return;
    const { id: collectionId } = contents;
    // The entries are copied, each with the id of the playlist on show, so the held ones stay
    // unchanged.
    const entries = entriesOf(contents.entries, path).map((entry) => ({ ...entry, collectionId }));
    if (entries.length === 0) return dialogHost.showToast('未找到歌曲关联', 'warning');
    this.isRemoving = true;
    const isRemoved = await tellOutcome(
      () => this.services.lists.remove(entries),
      { done: '已移出歌单', failed: '移除失败' },
      { withOverlay: false },
    );
    runInAction(() => {
      this.isRemoving = false;
    });
    // Passing true is needed: the contents already bear this id, and the load would otherwise
    // return early. After a change of tab there is nothing to reload.
    if (isRemoved && this.selected?.collectionId === collectionId) await this.#loadSongs(true);
  }

  async #loadPlaylists(): Promise<void> {
    const { lists, store } = this.services;
    await Promise.all([lists.show(), store.load()]);
    runInAction(() => {
      this.isLoading = false;
    });
  }

  async #loadSongs(again = false): Promise<void> {
    const { selected } = this;
    const id = selected?.collectionId ?? null;
    // A load still under way is cancelled, or its answer could fill the contents after the user
    // went back to the queue.
    if (!selected || id === null) {
      this.#songs.cancel();
      this.contents = null;
      return;
    }
    if (!again && this.contents?.id === id) return;
    const { lists, store } = this.services;
    // Another playlist's songs go at once; on a reload of the same one they stay on show until the
    // new ones arrive.
    if (this.contents?.id !== id) this.contents = null;
    await this.#songs.run(async (step) => {
      const found = await step(lists.entries(selected));
      // Without an answer, the entries on show are kept, then those that came with the playlist
      // are tried. An empty list is an answer and is shown as empty.
      const entries = found ?? this.contents?.entries ?? selected.musicList ?? [];
      runInAction(() => {
        this.contents = { id, entries, songs: songsOf(entries, store) };
      });
    });
  }
}
