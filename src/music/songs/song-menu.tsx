/*
 * Builds the menu of one song and runs what is chosen. Options and actions meet in a key: the menu
 * answers with the key of the chosen option, which picks the function from the table. An option
 * with an unknown key does not compile, but an action without an option goes unnoticed.
 */
import { appRouter } from '../../app/navigator';
import { inBackground } from '../../base/in-background';
import type { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicPlaylistRoute } from '../../routes/music-routes';
import { EditMusicRoute } from '../../routes/routes';
import { ActionMenu, type ActionOption } from '../../ui/dialogs/action-menu';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { showMenu } from '../../ui/dialogs/show-menu';
import type { MusicFavorites } from './music-favorites';
import { openAlbumOf, openArtistOf } from './open-song-ways';
import { titleOf } from './song-texts';

export interface SongMenuServices {
  favorites: MusicFavorites;
  repository: Pick<DatabaseRepository, 'removeSongs'>;
}

/**
 * The menu does not wait for an action, so those that start a promise hand it to inBackground or
 * drop it with void.
 */
type Run = (song: ScraperMusicEntity, services: SongMenuServices) => void;

/**
 * Checked with `satisfies` and not annotated, so that the exact keys survive for Action; a
 * Record<string, Run> annotation would widen them to string.
 */
const actions = {
  favorite: ({ path }, { favorites }) => inBackground(favorites.toggle(path)),
  // Its option is disabled; the entry is here so that 'queue' is a valid Action key.
  queue: () => {},
  // Called with the song alone, so the queue is empty and the album route gets null for its
  // tracks.
  album: (song) => openAlbumOf(song),
  artist: (song) => openArtistOf(song),
  playlist: (song) => void appRouter.push(MusicPlaylistRoute({ addTracks: [song] })),
  edit: (song) => void appRouter.push(EditMusicRoute({ musicEntity: song })),
  // The list follows by itself, like after a correction.
  delete: (song, { repository }) =>
    showCommonDialog(
      `是否删除歌曲《${titleOf(song)}》？`,
      () => inBackground(repository.removeSongs([song.path])),
      '删除歌曲',
      { confirmText: '删除', confirmTextColor: 'var(--error)' },
    ),
} satisfies Record<string, Run>;

type Action = keyof typeof actions;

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

/** What can be done with a song; the menu closes before it is done. */
export async function openSongMenu(
  button: HTMLElement,
  song: ScraperMusicEntity,
  services: SongMenuServices,
): Promise<void> {
  // Read once, when the menu opens; a heart changed elsewhere meanwhile does not alter the label,
  // and toggle asks the repository again anyway.
  const options = optionsOf(services.favorites.has(song.path));
  const key = await showMenu<Action>(button, 'below', (close) => (
    <ActionMenu {...{ options, close }} />
  ));
  if (key) actions[key](song, services);
}
