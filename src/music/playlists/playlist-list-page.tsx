/*
 * Shows the user's playlists in one of two modes, chosen by whether the route brings songs to add.
 * Without them the shelves lead to their playlists and the order can be edited. With them the
 * shelves can be ticked, and a bar at the bottom adds the songs to the ticked ones and then closes
 * the page with `true`. The playlists themselves live in the shared service; the state here holds
 * little more than the loading flag and the ticks.
 */
import { makeObservable, observable, observableShallow, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import Add from '~icons/ic/round-playlist-add';
import Sort from '~icons/ic/round-swap-vert';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import {
  musicCollectionRelateMediaVo,
  type UserMusicCollectionDetailVo,
  type UserMusicCollectionVo,
} from '../../backend/music-collections';
import { inBackground } from '../../base/in-background';
import { Playlists } from '../../collections/kinds';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import {
  EditMusicOrderRoute,
  MusicPlaylistDetailRoute,
  MusicPlaylistRoute,
} from '../../routes/music-routes';
import { BottomBar } from '../../ui/bottom-bar';
import { Card } from '../../ui/cards/card';
import { CardLine } from '../../ui/cards/card-line';
import { SectionRow } from '../../ui/cards/section-row';
import { showAddCollectionDialog } from '../../ui/dialogs/add-collection-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { EmptyNote } from '../../ui/empty-note';
import { GradientButton } from '../../ui/gradient-button';
import { HeaderButton } from '../../ui/header-button';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { MusicStore } from '../songs/music-store';
import { resolveMusicTrackCover } from '../songs/song-cover';
import styles from './playlist-list-page.module.css';
import { songsOf } from './playlist-songs';

/** The user's playlists; or those to which songs are to be added. */
export class PlaylistList {
  isLoading = true;
  /** In the order in which they were ticked. */
  readonly ticked = new Set<number>();

  /**
   * `songsToAdd` sets the mode: null means browsing. An empty array still gives the adding mode
   * with its ticks, but `addToTicked` turns it down with a toast and `create` treats it like null.
   */
  constructor(
    private readonly services: { lists: Playlists; store: MusicStore },
    readonly songsToAdd: readonly ScraperMusicEntity[] | null,
    private readonly close: (isAdded: true) => void,
  ) {
    makeObservable(this, { isLoading: observable, ticked: observableShallow });
    inBackground(this.load());
  }

  get playlists(): readonly UserMusicCollectionDetailVo[] {
    return this.services.lists.shown;
  }

  /** Nobody knows of none before the backend has answered. */
  get emptyText(): string {
    return this.services.lists.isKnown ? 'No playlist' : '加载歌单失败';
  }

  /**
   * Uses only the entries that came with the playlist, without asking for more; a null list gives
   * no songs. The name inside the body is the imported function, not this method.
   */
  songsOf({ musicList }: UserMusicCollectionDetailVo): ScraperMusicEntity[] {
    return songsOf(musicList ?? [], this.services.store);
  }

  toggle(id: number): void {
    // `delete` answers whether the id was there, so one call both tests and unticks. An id that is
    // ticked again moves to the end of the order.
    if (!this.ticked.delete(id)) this.ticked.add(id);
  }

  async load(): Promise<void> {
    const { lists, store } = this.services;
    // Both have to be there before the spinner goes: the shelves find their songs in the store,
    // and without it they would look empty.
    await Promise.all([lists.show(), store.load()]);
    runInAction(() => {
      this.isLoading = false;
    });
  }

  /** The first playlist that refuses ends it; those before it keep the songs. */
  async addToTicked(): Promise<void> {
    const songs = this.songsToAdd ?? [];
    if (this.ticked.size === 0 || songs.length === 0) {
      dialogHost.showToast(this.ticked.size === 0 ? '请选择歌单' : '没有可添加的歌曲', 'warning');
      return;
    }
    // One after the other, in the order of ticking. With 3, 5 and 8 ticked and 5 refusing, 8 is
    // not asked and the page stays open. The ticks remain, so another attempt begins again at 3.
    for (const id of this.ticked) {
      // No text for success is passed, because success is told once for all of them after the
      // loop.
      if (!(await tellOutcome(() => this.#add(id, songs), { failed: '添加失败' }))) return;
    }
    dialogHost.showToast('添加成功');
    this.close(true);
  }

  async create(name: string): Promise<void> {
    const songs = this.songsToAdd ?? [];
    // Up to two requests count as one outcome: the answer returned is that of the adding if there
    // are songs, otherwise that of the creation.
    const isCreated = await tellOutcome(
      async () => {
        const created = await this.services.lists.create(name);
        const id = created.data.data?.id ?? null;
        // A refusal is returned before the id is looked at, so that it is told as the backend's
        // own answer and not as a missing id.
        if (created.data.success === false || songs.length === 0) return created;
        // Without an id the songs have nowhere to go, so this has to count as a failure although
        // the creation itself was answered with success.
        if (id === null) throw new Error('No playlist id');
        return this.#add(id, songs);
      },
      { done: songs.length > 0 ? 'Created and added' : 'Created', failed: 'Create failed' },
    );
    // A playlist created without songs leaves the page open, since nothing was added that the
    // caller waits for.
    if (isCreated && songs.length > 0) this.close(true);
  }

  async saveOrder(order: readonly UserMusicCollectionVo[]): Promise<void> {
    const texts = { done: 'Saved', failed: 'Save failed' };
    await tellOutcome(() => this.services.lists.saveOrder(order), texts);
  }

  #add(collectionId: number, songs: readonly ScraperMusicEntity[]) {
    // The id travels as text, so 1 becomes '1'. Null is kept apart because `String(null)` would
    // send the word 'null'.
    const entries = songs.map(({ musicId, path }) =>
      musicCollectionRelateMediaVo({
        collectionId,
        musicId: musicId === null ? null : String(musicId),
        path,
      }),
    );
    return this.services.lists.add(collectionId, entries);
  }
}

interface ListProps {
  state: PlaylistList;
}

const PlaylistListView = observer(({ state }: ListProps) => (
  <Page
    title={state.songsToAdd ? '添加到歌单' : '歌单'}
    actions={
      <>
        {!state.songsToAdd && (
          <HeaderButton label="排序" icon={<Sort />} onTap={() => inBackground(editOrder(state))} />
        )}
        <HeaderButton label="新建歌单" icon={<Add />} onTap={() => askName(state)} />
      </>
    }
  >
    <PlaylistSections state={state} />
    {state.songsToAdd && state.playlists.length > 0 && (
      <BottomBar isOver>
        <span className={styles.chosen}>
          已选择 {state.ticked.size} 个歌单
          <small>将 {state.songsToAdd.length} 首歌曲加入所选歌单</small>
        </span>
        <GradientButton onClick={() => inBackground(state.addToTicked())} padding="9px 22px">
          确认添加
        </GradientButton>
      </BottomBar>
    )}
  </Page>
));

async function editOrder(state: PlaylistList): Promise<void> {
  // The spread hands over a copy, so rearranging it cannot touch the service's own list.
  const order = await appRouter.push(EditMusicOrderRoute({ collections: [...state.playlists] }));
  // Nothing is saved when the order page is left without a result.
  if (order) await state.saveOrder(order);
}

function askName(state: PlaylistList): void {
  showAddCollectionDialog((name) => inBackground(state.create(name)), {
    title: '歌单名称',
    hintText: '在此处输入新歌单名称',
    emptyNameToast: '请输入歌单名称',
  });
}

const PlaylistSections = observer(({ state }: ListProps) => {
  const { isLoading, playlists } = state;
  // While loading, the spinner shows even if the service already knows some playlists.
  if (isLoading || playlists.length === 0) {
    return <EmptyNote>{isLoading ? <Spinner /> : state.emptyText}</EmptyNote>;
  }
  return (
    <div className={styles.list}>
      {playlists.map((playlist, index) => (
        <Shelf key={playlist.collectionId ?? `${index}`} {...{ playlist, state }} />
      ))}
    </div>
  );
});

interface PlaylistProps extends ListProps {
  playlist: UserMusicCollectionDetailVo;
}

const Shelf = observer(({ playlist, state }: PlaylistProps) => {
  const { collectionId: id, name } = playlist;
  // The set compares objects, so a song listed twice is drawn once, as long as the store gives the
  // same object for the same path.
  const songs = [...new Set(state.songsOf(playlist))];
  const open = () => void appRouter.push(MusicPlaylistDetailRoute({ collection: playlist }));
  // The playlist's own count goes first and can be higher than the number of cards, which leave
  // out songs that the store does not find.
  const all = { text: `全部 ${playlist.count ?? songs.length}`, open };
  // Without an id there is nothing to tick: `choice` is false, and spreading false below adds no
  // props, so the row has no tick. The test is against null, so an id of 0 would still count.
  const choice = id !== null && { isChosen: state.ticked.has(id), toggle: () => state.toggle(id) };
  return (
    <SectionRow
      title={name || 'Untitled playlist'}
      height={196}
      {...(state.songsToAdd ? choice && { choice } : { all })}
    >
      {songs.length > 0 ? (
        <CardLine items={songs} shape="square" draw={drawSong} />
      ) : (
        <Nothing onTap={state.songsToAdd ? undefined : open} />
      )}
    </SectionRow>
  );
});

/**
 * Without `onTap` it is a disabled button with a plain note, as in the adding mode, where a tap
 * must not lead away from the page.
 */
const Nothing = ({ onTap }: { onTap?: () => void }) => (
  <button type="button" className={styles.empty} disabled={!onTap} onClick={onTap}>
    {onTap && <Add />}
    {onTap ? '添加歌曲' : '暂无歌曲'}
  </button>
);

const drawSong = (song: ScraperMusicEntity) => (
  <Card
    shape="square"
    picture={{ url: resolveMusicTrackCover(song) }}
    title={song.title?.trim() || 'Unknown song'}
    subtitle={song.artist?.trim() || 'Unknown artist'}
  />
);

export const MusicCollectionListPage = definePage(MusicPlaylistRoute, {
  createState: ({ args, close }) =>
    new PlaylistList(
      { lists: locator.get(Playlists), store: locator.get(MusicStore) },
      args.addTracks,
      close,
    ),
  view: PlaylistListView,
});
