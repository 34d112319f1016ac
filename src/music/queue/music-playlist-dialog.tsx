/*
 * Shows a sheet whose first tab is the queue and whose other tabs are the user's playlists. The
 * queue is read from the player and changed through it; the playlists go through a sheet state
 * that is made for each opening. Both bodies share one list component and differ in the `row`
 * function they give it, which tells for an index whether that song is the current one and what a
 * tap or a removal does.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import Close from '~icons/ic/round-close';
import { locator } from '../../app/locator';
import { inBackground } from '../../base/in-background';
import { Scope } from '../../base/scope';
import { Playlists } from '../../collections/kinds';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { showAddCollectionDialog } from '../../ui/dialogs/add-collection-dialog';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { showSheet } from '../../ui/dialogs/show-sheet';
import { LongList } from '../../ui/lists/long-list';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { Spinner } from '../../ui/spinner';
import { MusicOverlayState } from '../music-overlay-state';
import { MusicPlaybackController } from '../playback/music-playback-controller';
import { MusicStore } from '../songs/music-store';
import { resolveMusicTrackCover } from '../songs/song-cover';
import { SongCover } from '../songs/song-cover-picture';
import { artistAndAlbum, titleOf } from '../songs/song-texts';
import styles from './music-playlist-dialog.module.css';
import { PlaylistSheetState } from './playlist-sheet-state';

/** The queue and the user's playlists. The mini player makes room for them. */
export async function showMusicPlaylistDialog(): Promise<void> {
  // Bounds the life of the sheet's state: whatever the state ties to this scope ends when the
  // sheet does.
  const scope = new Scope();
  const state = new PlaylistSheetState(
    { lists: locator.get(Playlists), store: locator.get(MusicStore) },
    scope,
  );
  const player = locator.get(MusicPlaybackController);
  // Set before the sheet opens and taken back in the `finally`, so an error in the sheet cannot
  // leave the mini player making room for nothing.
  MusicOverlayState.setPlaylistDialogVisible(true);
  try {
    // The cleanup below relies on this promise settling only once the sheet is closed.
    await showSheet((close) => <MusicPlaylistSheet {...{ state, player, close }} />);
  } finally {
    scope.close();
    MusicOverlayState.setPlaylistDialogVisible(false);
  }
}

interface SheetProps {
  state: PlaylistSheetState;
  player: MusicPlaybackController;
  close: () => void;
}

const MusicPlaylistSheet = observer((props: SheetProps) => {
  const { state } = props;
  return (
    <section className={styles.sheet}>
      <header className={styles.header}>
        <h2>{state.selected?.name?.trim() || '播放列表'}</h2>
        <button type="button" aria-label="新建歌单" onClick={() => askName(state)}>
          <AssetPicture name="assets/images/orx/ic_list_add.png" size={24} />
        </button>
        <button type="button" aria-label="删除歌单" onClick={() => askDelete(state)}>
          <AssetPicture name="assets/images/orx/ic_list_delete.png" size={24} />
        </button>
      </header>
      <Tabs state={state} />
      {state.selectedTab === 0 ? <Queue {...props} /> : <Playlist {...props} />}
    </section>
  );
});

function askName(state: PlaylistSheetState): void {
  showAddCollectionDialog((name) => inBackground(state.create(name)), {
    title: '歌单名称',
    hintText: '在此处输入新歌单名称',
    emptyNameToast: '请输入歌单名称',
  });
}

function askDelete(state: PlaylistSheetState): void {
  // Read once, so the confirmation deletes the playlist the user was asked about, even if another
  // tab is selected by then.
  const { selected } = state;
  if (!selected) {
    dialogHost.showToast('请先选择要删除的歌单', 'warning');
    return;
  }
  showCommonDialog(
    '删除后不可恢复，是否继续？',
    () => inBackground(state.deletePlaylist(selected)),
    '删除歌单',
    { confirmTextColor: 'var(--error)' },
  );
}

/**
 * The queue's label is put in front, so each playlist's tab is its index plus one: the playlist at
 * index 2 is tab 3. `selectTab` and the choice of body, where 0 means the queue, count in the same
 * way.
 */
const Tabs = observer(({ state }: { state: PlaylistSheetState }) => (
  <div className={styles.tabs} role="tablist">
    {['播放列表', ...state.playlists.map(({ name }) => name || '未命名歌单')].map((name, tab) => (
      <button
        type="button"
        role="tab"
        // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and a tab is its place
        key={tab}
        aria-selected={state.selectedTab === tab}
        onClick={() => state.selectTab(tab)}
      >
        {name}
      </button>
    ))}
  </div>
));

const Queue = observer(({ player, close }: SheetProps) => {
  const { playlist, currentIndex } = player.state;
  // `useState` keeps the value of the first render. The list opens at the current song, but does
  // not jump when the player moves on to another.
  const [firstIndex] = useState(currentIndex);
  return (
    <Songs
      songs={playlist}
      emptyText="播放列表为空"
      firstIndex={firstIndex}
      row={(index) => ({
        isCurrent: index === currentIndex,
        removal: '从队列移除',
        onTap: () => {
          inBackground(player.playTrackAt(index));
          close();
        },
        onRemove: () => inBackground(player.removeTrackAt(index)),
      })}
    />
  );
});

const Playlist = observer(({ state, player, close }: SheetProps) => {
  const { contents, selected } = state;
  // The spinner stands in both while the sheet loads and while the selected playlist has no
  // contents yet, so the code below can rely on `contents`.
  if (!contents || state.isLoading) {
    return (
      <div className={styles.empty}>
        <Spinner />
      </div>
    );
  }
  const { songs } = contents;
  // Songs are matched by path, because a place in the queue says nothing about a place in this
  // playlist. A song that stands here twice is marked twice, and without a current song no row is.
  const current = player.currentTrack?.path;
  return (
    <Songs
      songs={songs}
      emptyText="歌单为空，去音乐库添加歌曲"
      row={(index) => ({
        isCurrent: songs[index]!.path === current,
        removal: '从歌单移除',
        onTap: () => {
          close();
          // The whole playlist is handed over with the tapped index, so playback starts there with
          // the other songs around it.
          player.startTracks(songs, { playlistName: selected?.name ?? null, startIndex: index });
        },
        onRemove: () => inBackground(state.removeSong(songs[index]!)),
        isLocked: state.isRemoving,
      })}
    />
  );
});

interface RowActions {
  isCurrent: boolean;
  removal: string;
  onTap: () => void;
  onRemove: () => void;
  /**
   * Disables the removal button while an earlier removal is still under way; the queue leaves it
   * out, so its buttons stay enabled.
   */
  isLocked?: boolean;
}

interface SongsProps {
  songs: readonly ScraperMusicEntity[];
  emptyText: string;
  row: (index: number) => RowActions;
  /** Where the list begins to show. */
  firstIndex?: number;
}

/**
 * Serves both the list's layout and the first scroll position, which would miss its row if the two
 * used different heights.
 */
const ROW_HEIGHT = 64;

const Songs = ({ songs, emptyText, row, firstIndex = 0 }: SongsProps) => {
  // The element is kept in state and not in a ref object, so that its arrival renders again and
  // runs the effect. This matters when the songs are empty at first and the list appears later.
  const [list, setList] = useState<HTMLDivElement | null>(null);
  useEffect(() => {
    // Leaves two rows visible above the first one: index 10 gives (10 - 2) * 64 = 512. For index 0
    // the result is -128, which the browser clamps to 0.
    if (list) list.scrollTop = (firstIndex - 2) * ROW_HEIGHT;
  }, [list, firstIndex]);
  // Has to stay below the hooks, which React needs in the same order at each render, with songs or
  // without.
  if (songs.length === 0) return <p className={styles.empty}>{emptyText}</p>;
  return (
    <div ref={setList} className={styles.list}>
      <LongList
        items={songs}
        itemSize={ROW_HEIGHT}
        draw={(song, index) => <SongRow {...{ song, index }} {...row(index)} />}
      />
    </div>
  );
};

/**
 * Playing and removing are two buttons side by side, since a button must not contain another. The
 * number counts from one with at least two digits, so index 0 shows as 01. `|| undefined` leaves
 * the attribute off for other rows, where false would be written out as text.
 */
const SongRow = (props: { song: ScraperMusicEntity; index: number } & RowActions) => (
  <div className={styles.row} data-current={props.isCurrent || undefined}>
    <button type="button" className={styles.song} onClick={props.onTap}>
      <span className={styles.number}>{String(props.index + 1).padStart(2, '0')}</span>
      <SongCover cover={resolveMusicTrackCover(props.song)} size={48} />
      <span className={styles.texts}>
        <span className={styles.title}>{titleOf(props.song)}</span>
        <span className={styles.subtitle}>
          {artistAndAlbum(props.song) || '未知歌手 - 未知专辑'}
        </span>
      </span>
    </button>
    <button
      type="button"
      className={styles.remove}
      aria-label={props.removal}
      disabled={props.isLocked}
      onClick={props.onRemove}
    >
      <Close />
    </button>
  </div>
);
