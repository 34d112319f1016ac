/*
 * Opens a menu at a song's button and carries out what is chosen. The keys of one table of actions
 * give the type of the menu's options, so a row cannot name an action that does not exist. The
 * menu only returns a key; the song and the list's state are joined to it afterwards.
 */
import { appRouter } from '../../app/navigator';
import { inBackground } from '../../base/in-background';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicPlaylistRoute } from '../../routes/music-routes';
import { EditMusicRoute } from '../../routes/routes';
import { ActionMenu, type ActionOption } from '../../ui/dialogs/action-menu';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { showMenu } from '../../ui/dialogs/show-menu';
import { openAlbumOf, openArtistOf } from '../songs/open-song-ways';
import { titleOf } from '../songs/song-texts';
import type { MusicListState } from './music-list-state';

/**
 * With "satisfies" each entry is checked against the signature while the exact keys are kept; a
 * plain Record annotation would widen them to string.
 */
const actions = {
  favorite: (song, state) => inBackground(state.toggleFavorite(song)),
  // Does nothing, as its row is disabled and only tells that the song is in the queue. The entry
  // has to exist for the key to be allowed.
  queue: () => {},
  album: (song) => openAlbumOf(song),
  artist: (song) => openArtistOf(song),
  playlist: (song) => void appRouter.push(MusicPlaylistRoute({ addTracks: [song] })),
  edit: (song) => void appRouter.push(EditMusicRoute({ musicEntity: song })),
  // Deletes nothing by itself: the song goes only from the dialog's confirm callback.
  delete: (song, state) =>
    showCommonDialog(
      `是否删除歌曲《${titleOf(song)}》？`,
      () => inBackground(state.deleteSong(song)),
      '删除歌曲',
      { confirmText: '删除', confirmTextColor: 'var(--error)' },
    ),
} satisfies Record<string, (song: ScraperMusicEntity, state: MusicListState) => void>;

type Action = keyof typeof actions;

/**
 * Only the heart's label and icon depend on the favorite; the key stays the same, since one toggle
 * serves both ways.
 */
function optionsOf(isFavorite: boolean): ActionOption<Action>[] {
  const heart = isFavorite
    ? { label: '取消收藏', icon: 'assets/images/orx/ic_like.png', iconColor: '#ff2f2f' }
    : { label: '收藏', icon: 'assets/images/ic_like_line.png' };
  return [
    { key: 'favorite', ...heart },
    {
      key: 'queue',
      label: '已在播放队列',
      icon: 'assets/images/orx/ic_list.png',
      isDisabled: true,
    },
    { key: 'album', label: '查看专辑', icon: 'assets/images/orx/ic_almub.png' },
    { key: 'artist', label: '查看歌手', icon: 'assets/images/orx/ic_singer.png' },
    { key: 'playlist', label: '添加至歌单', icon: 'assets/images/orx/ic_list_add.png' },
    { key: 'edit', label: '手动修正信息', icon: 'assets/images/orx/ic_edit.png' },
    {
      key: 'delete',
      label: '删除歌曲',
      icon: 'assets/images/orx/ic_list_delete.png',
      isDangerous: true,
    },
  ];
}

/** What can be done with a song of the list; the menu closes before it is done. */
export async function openSongMenu(
  button: HTMLElement,
  song: ScraperMusicEntity,
  state: MusicListState,
): Promise<void> {
  // Whether the song is a favorite is asked when the menu is drawn, not when the row was.
  const key = await showMenu<Action>(button, 'below', (close) => (
    <ActionMenu options={optionsOf(state.isFavorite(song))} close={close} />
  ));
  // Without a key, nothing was chosen and nothing is done.
  if (key) actions[key](song, state);
}
