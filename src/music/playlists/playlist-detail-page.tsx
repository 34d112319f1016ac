/*
 * Runs the page of one playlist. A MobX state keeps the playlist's entries as the backend gives
 * them, and the songs to draw are looked up in the music store whenever they are read. The view
 * draws from this state, and its menus call back into it. A change goes to the playlists service
 * first, and its outcome decides what follows: a new name, a reload or the closing of the page.
 * Changes to the shared list of playlists lead to a reload as well.
 */
import { makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import type {
  MusicCollectionRelateMediaVo,
  UserMusicCollectionDetailVo,
} from '../../backend/music-collections';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import { Playlists } from '../../collections/kinds';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicAddRoute, MusicPlaylistDetailRoute } from '../../routes/music-routes';
import { ActionMenu } from '../../ui/dialogs/action-menu';
import { showAddCollectionDialog } from '../../ui/dialogs/add-collection-dialog';
import { ChoiceMenu } from '../../ui/dialogs/choice-menu';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { showMenu } from '../../ui/dialogs/show-menu';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { EmptyNote } from '../../ui/empty-note';
import { Spinner } from '../../ui/spinner';
import { playlistOrders, type SongPageOrder } from '../song-page/page-orders';
import { artistsOf, SongPage } from '../song-page/song-page';
import { MusicStore } from '../songs/music-store';
import { entriesOf, songsOf } from './playlist-songs';

/** One of the user's playlists, as far as its songs are on this phone. */
export class PlaylistDetail {
  isLoading = true;
  name: string;
  sortKey: SongPageOrder = 'added_desc';
  /**
   * Replaced as a whole and not edited in place, because `observableRef` notices only a new array.
   */
  entries: readonly MusicCollectionRelateMediaVo[] = [];
  readonly #latest: Latest;

  constructor(
    readonly collection: UserMusicCollectionDetailVo,
    private readonly services: { lists: Playlists; store: MusicStore },
    scope: Scope,
    private readonly close: () => void,
  ) {
    this.name = collection.name?.trim() || '未命名歌单';
    makeObservable(this, {
      isLoading: observable,
      name: observable,
      sortKey: observable,
      entries: observableRef,
    });
    this.#latest = new Latest(scope);
    // Has to stand after `#latest` is set, since `load` uses it before its first await.
    inBackground(this.load());
    // The queue's sheet over this page changes playlists, too.
    const { lists } = services;
    const isThere = ({ collectionId }: UserMusicCollectionDetailVo) =>
      collectionId === collection.collectionId;
    // A reaction does not run for the value it starts with, so the first load needs its own call
    // above. A list in which this playlist is missing, as after its deletion, starts no load.
    scope.add(
      reaction(
        () => lists.all,
        (all) => all.some(isThere) && inBackground(this.load()),
      ),
    );
  }

  /**
   * A plain getter, not a MobX computed, so it looks up and sorts anew at each read. `songsOf`
   * builds a fresh array, which is why the in-place `sort` leaves `entries` in their own order.
   * Entries without a song in the store drop out, and a song that is listed twice appears twice.
   */
  get songs(): ScraperMusicEntity[] {
    const { compare } = playlistOrders.find(({ key }) => key === this.sortKey)!;
    return songsOf(this.entries, this.services.store).sort(compare);
  }

  /**
   * A description of nothing but spaces counts as none; the artists then come in the order of the
   * entries, not in the chosen sort order.
   */
  get subtitle(): string {
    return this.collection.desc?.trim() || artistsOf(songsOf(this.entries, this.services.store));
  }

  async load(): Promise<void> {
    const { collection, services } = this;
    await this.#latest.run(async (step) => {
      // The store has to be loaded as well before the spinner goes, since the songs are found in
      // it by path.
      const [entries] = await step(
        Promise.all([services.lists.entries(collection), services.store.load()]),
      );
      runInAction(() => {
        // Stands in when the service gives no entries: the first load falls back on the songs that
        // came with the playlist, a later one keeps what is shown. `isLoading` tells the two
        // apart, so it must be read before it is cleared below.
        const known = this.isLoading ? (collection.musicList ?? []) : this.entries;
        this.entries = entries ?? known;
        this.isLoading = false;
      });
    });
  }

  async rename(name: string): Promise<void> {
    const { collection, services } = this;
    const texts = { done: '重命名成功', failed: '重命名失败' };
    if (await tellOutcome(() => services.lists.rename(collection, name), texts)) {
      // The code after an await no longer belongs to an action, so the change needs its own. It is
      // made only on success, and a refused name never shows.
      runInAction(() => {
        this.name = name;
      });
    }
  }

  async delete(): Promise<void> {
    const { collection, services } = this;
    const texts = { done: '删除成功', failed: '删除失败' };
    // The page stays open when the deletion fails.
    if (await tellOutcome(() => services.lists.delete(collection), texts)) this.close();
  }

  /** Takes out each of the song's entries. */
  async removeSong({ path }: ScraperMusicEntity): Promise<void> {
    const { collectionId } = this.collection;
    // Each entry is copied and given this playlist's id, whatever id it carried. With the paths a,
    // b, a, removing a sends two entries in one request.
    const entries = entriesOf(this.entries, path).map((entry) => ({ ...entry, collectionId }));
    if (entries.length === 0) {
      dialogHost.showToast('未找到歌曲关联', 'warning');
      return;
    }
    const texts = { done: '已移出歌单', failed: '移除失败' };
    if (await tellOutcome(() => this.services.lists.remove(entries), texts)) await this.load();
  }
}

const PlaylistDetailView = observer(({ state }: { state: PlaylistDetail }) =>
  state.isLoading ? (
    <EmptyNote>
      <Spinner />
    </EmptyNote>
  ) : (
    <SongPage
      title={state.name}
      subtitle={state.subtitle}
      image={state.collection.imageUrl?.trim() ?? ''}
      songs={state.songs}
      emptyText="歌单暂无歌曲"
      openMenu={(button) => inBackground(openPlaylistMenu(button, state))}
      openSongMenu={(button, song) => inBackground(openSongMenu(button, song, state))}
    />
  ),
);

/**
 * `as const` keeps the keys as literals, from which `openPlaylistMenu` takes the type of its
 * answer; a new entry here needs a branch there.
 */
const options = [
  { key: 'order', label: '排序方式', icon: 'assets/images/icon_sort.png' },
  { key: 'add', label: '从文件夹添加歌曲', icon: 'assets/images/ic_folder_add.png' },
  { key: 'rename', label: '重命名歌单', icon: 'assets/images/orx/ic_edit.png' },
  {
    key: 'delete',
    label: '删除歌单',
    icon: 'assets/images/orx/ic_list_delete.png',
    isDangerous: true,
  },
] as const;

async function openPlaylistMenu(button: HTMLElement, state: PlaylistDetail): Promise<void> {
  const key = await showMenu<(typeof options)[number]['key']>(button, 'below', (close) => (
    <ActionMenu options={options} close={close} />
  ));
  // The second menu hangs on the same button, and opens only after the first has given its answer.
  if (key === 'order') await chooseOrder(button, state);
  if (key === 'add') void appRouter.push(MusicAddRoute());
  if (key === 'rename') askName(state);
  if (key === 'delete') askToDelete(state);
}

async function chooseOrder(button: HTMLElement, state: PlaylistDetail): Promise<void> {
  const key = await showMenu<SongPageOrder>(button, 'below', (close) => (
    <ChoiceMenu choices={playlistOrders} current={state.sortKey} rowHeight={40} close={close} />
  ));
  // A menu closed without a choice leaves the order as it was.
  if (key) state.sortKey = key;
}

function askName(state: PlaylistDetail): void {
  showAddCollectionDialog((name) => inBackground(state.rename(name)), {
    title: '重命名歌单',
    hintText: '歌单名称',
    emptyNameToast: '请输入歌单名称',
    name: state.name,
  });
}

function askToDelete(state: PlaylistDetail): void {
  showCommonDialog('删除后不可恢复，是否继续？', () => inBackground(state.delete()), '删除歌单', {
    confirmTextColor: 'var(--error)',
  });
}

async function openSongMenu(
  button: HTMLElement,
  song: ScraperMusicEntity,
  state: PlaylistDetail,
): Promise<void> {
  const icon = 'assets/images/orx/ic_list_delete.png';
  const key = await showMenu<'remove'>(button, 'below', (close) => (
    <ActionMenu options={[{ key: 'remove', label: '移出此歌单', icon }]} close={close} />
  ));
  // The menu has a single entry, so any key at all means removal.
  if (key) await state.removeSong(song);
}

export const MusicCollectionDetailPage = definePage(MusicPlaylistDetailRoute, {
  createState: ({ args, scope, close }) =>
    new PlaylistDetail(
      args.collection,
      { lists: locator.get(Playlists), store: locator.get(MusicStore) },
      scope,
      () => close(),
    ),
  view: PlaylistDetailView,
  isDarkAtTop: ({ isLoading }) => !isLoading,
});
