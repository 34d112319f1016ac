/*
 * Draws the page of one artist from an `ArtistState`: picture and title, a switch between songs
 * and albums, a row to play all, and the list below. The parts are observers that read the state
 * directly, so a change redraws those that use it. Head and rows scroll in one element, which the
 * song list needs before it can be drawn. The menu leads to adding songs or, after a question, to
 * the deletion, which the state carries out.
 */
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import { MusicAddRoute, MusicArtistDetailRoute } from '../../routes/music-routes';
import { ActionMenu } from '../../ui/dialogs/action-menu';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { showMenu } from '../../ui/dialogs/show-menu';
import { LongList } from '../../ui/lists/long-list';
import { PictureBar } from '../../ui/picture-bar';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { AlbumCard } from '../groups/group-cards';
import { playMusicAndOpenNowPlaying } from '../music-playback-helper';
import { PlayAllRow } from '../song-page/song-page';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { MoreButton, MusicTrackItemWidget } from '../songs/music-track-item-widget';
import { openHeartMenu } from '../songs/song-heart-menu';
import { artistAndAlbum } from '../songs/song-texts';
import { ArtistState } from './artist-state';
import styles from './music-artist-detail-page.module.css';

interface ArtistProps {
  state: ArtistState;
}

/**
 * Together with `HEAD` this gives a row its place: the third starts at 480 + 2 * 70 = 620 in the
 * scrolling page. Both have to change along with what is drawn, or the list reckons with wrong
 * places.
 */
const ROW_HEIGHT = 70;
/** Above the rows, as in the style sheet. */
const HEAD = 480;

const ArtistView = observer(({ state }: ArtistProps) => {
  // Kept as state and not in a ref: once the element is mounted, `setPage` causes another render,
  // and only then can `Songs` get it as its scroller. Until that render the song mode draws no
  // list.
  const [page, setPage] = useState<HTMLDivElement | null>(null);
  // Only an address that begins with http, in capitals or not, is drawn as the large picture;
  // `PictureBar` gets the image whatever it is.
  return (
    <div className={styles.frame}>
      <div className={styles.picture}>
        {/^http/i.test(state.image) && (
          <CachedImageWidget imageUrl={state.image} placeholderView={<i />} errorView={<i />} />
        )}
      </div>
      <div ref={setPage} className={styles.page}>
        <PictureBar
          picture={state.image}
          usualColor="#2a5a84"
          onMore={(button) => inBackground(openArtistMenu(button, state))}
        />
        <header className={styles.header}>
          <h1>{state.title}</h1>
          <Modes state={state} />
          <PlayAll state={state} />
        </header>
        {state.mode === 'album' ? <Albums state={state} /> : page && <Songs {...{ state, page }} />}
      </div>
    </div>
  );
});

/**
 * With `as const` each `mode` keeps its literal type and can be assigned to `state.mode`; a plain
 * string could not.
 */
const modes = [
  { mode: 'song', label: '单曲' },
  { mode: 'album', label: '专辑' },
] as const;

const Modes = observer(({ state }: ArtistProps) => (
  <div className={styles.modes} role="tablist">
    {modes.map(({ mode, label }) => (
      <button
        key={mode}
        type="button"
        role="tab"
        aria-selected={state.mode === mode}
        onClick={() => {
          state.mode = mode;
        }}
      >
        {label}
      </button>
    ))}
  </div>
));

const PlayAll = observer(({ state }: ArtistProps) => {
  const { songs, heart, mode } = state;
  // Three songs in two albums read "共3首" in the song mode and "共2张" in the album mode. Only this
  // text follows the mode: playing and the heart work on all the songs in both.
  const count = mode === 'song' ? `共${songs.length}首` : `共${state.albums.length}张`;
  return (
    <PlayAllRow
      count={count}
      play={songs.length > 0 ? () => play(state, 0) : undefined}
      heart={{
        isOn: heart.isOn,
        isBusy: heart.isBusy,
        toggle: () => inBackground(heart.toggle()),
      }}
    />
  );
});

/**
 * Hands over the whole list in the order shown, so `startIndex` must be a place in `songs`. With
 * five songs, a tap on the third row passes 2, and the two before it are still among the tracks.
 */
function play({ songs, title }: ArtistState, startIndex: number): void {
  playMusicAndOpenNowPlaying({ tracks: songs, startIndex, playlistName: title });
}

const Songs = observer(({ state, page }: ArtistProps & { page: HTMLDivElement }) => {
  const { songs } = state;
  if (songs.length === 0) return <Nothing>暂无歌曲</Nothing>;
  return (
    <LongList
      items={songs}
      itemSize={ROW_HEIGHT}
      scroller={page}
      startMargin={HEAD}
      draw={(song, index) => (
        <MusicTrackItemWidget
          track={song}
          subtitle={artistAndAlbum(song) || '未知信息'}
          onTap={() => play(state, index)}
          insets="0 16px"
          hasLine={index > 0}
          subtitleStyle={{ color: 'rgb(255 255 255 / 60%)' }}
          trailing={
            <MoreButton
              onTap={(button) => inBackground(openHeartMenu(button, song, state.favorites))}
            />
          }
        />
      )}
    />
  );
});

const Albums = observer(({ state }: ArtistProps) => {
  // The key of a card joins album and artist, as two groups may share a title. The line break
  // between them keeps 'ab' with 'c' apart from 'a' with 'bc'.
  const { albums } = state;
  if (albums.length === 0) return <Nothing>暂无专辑</Nothing>;
  return (
    <div className={styles.albums}>
      {albums.map((group) => (
        <AlbumCard key={`${group.album}\n${group.artist}`} group={group} shape="cover" />
      ))}
    </div>
  );
});

const Nothing = ({ children }: { children: ReactNode }) => (
  <p className={styles.nothing}>{children}</p>
);

/**
 * Waits for the menu's choice and acts on the two keys; any other outcome leaves everything as it
 * was.
 */
async function openArtistMenu(button: HTMLElement, state: ArtistState): Promise<void> {
  const options = [
    { key: 'add', label: '从文件夹添加歌曲', icon: 'assets/images/ic_folder_add.png' },
    {
      key: 'delete',
      label: '删除歌手',
      icon: 'assets/images/orx/ic_list_delete.png',
      isDangerous: true,
    },
  ] as const;
  const key = await showMenu<'add' | 'delete'>(button, 'below', (close) => (
    <ActionMenu options={options} close={close} />
  ));
  if (key === 'add') void appRouter.push(MusicAddRoute());
  // The deletion sits in the dialog's callback, so choosing the entry changes nothing by itself.
  // Its errors need no handling here, since `delete` shows them in a toast.
  if (key === 'delete') {
    showCommonDialog(
      '删除后将移除该歌手下的全部本地歌曲，是否继续？',
      () => inBackground(state.delete()),
      '删除歌手',
      { confirmTextColor: 'var(--error)' },
    );
  }
}

/**
 * The locator is used only here: `ArtistState` takes its services as arguments, which lets its
 * test pass others.
 */
export const MusicArtistDetailPage = definePage(MusicArtistDetailRoute, {
  createState: ({ args, scope, close }) =>
    new ArtistState(
      args,
      {
        store: locator.get(MusicStore),
        favorites: locator.get(MusicFavorites),
        repository: locator.get(DatabaseRepository),
        api: locator.get(VelmoraApiService),
      },
      scope,
      close,
    ),
  view: ArtistView,
  isDarkAtTop: () => true,
});
