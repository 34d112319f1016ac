/*
 * Lays out the music tab: a header above shelves for the library, playlists, albums, artists and
 * favourites, all read from one MusicHomeState. The observers redraw when that state changes, and
 * apart from the library's, a shelf appears only once it has something to show. A tap on a song
 * plays it within its list. Most ways to other pages go through openFrom, which asks again for
 * playlists that are still unknown when the user returns; album and artist cards open their pages
 * themselves.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import HistoryIcon from '~icons/ic/round-history';
import { AppEventBus } from '../../app/events';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import type { Route } from '../../app/route';
import { inBackground } from '../../base/in-background';
import type { Scope } from '../../base/scope';
import { Playlists } from '../../collections/kinds';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import {
  MusicAddRoute,
  MusicAlbumListRoute,
  MusicArtistListRoute,
  MusicFavoriteRoute,
  MusicHistoryRoute,
  MusicLibraryRoute,
  MusicPlaylistDetailRoute,
  MusicPlaylistRoute,
} from '../../routes/music-routes';
import { MusicSearchRoute } from '../../routes/routes';
import { ScraperTaskService } from '../../scanner/scraper-task-service';
import { Card } from '../../ui/cards/card';
import { SectionRow } from '../../ui/cards/section-row';
import { Page } from '../../ui/page';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { AlbumCard, ArtistCard } from '../groups/group-cards';
import { playMusicAndOpenNowPlaying } from '../music-playback-helper';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { resolveMusicTrackCover } from '../songs/song-cover';
import styles from './music-content-screen.module.css';
import { MusicHomeState, type PlaylistCard, SHOWN } from './music-home-state';

/**
 * Limits the cards only; the queue that a tap starts holds all favourites.
 */
const FAVORITES_SHOWN = 20;
const HEIGHT = 196;

/**
 * Takes the shared services from the locator. The subscriptions that the state makes live in the
 * given scope, so it should be the scope of whoever shows the tab.
 */
export function createMusicHome(scope: Scope): MusicHomeState {
  return new MusicHomeState(
    {
      store: locator.get(MusicStore),
      hearts: locator.get(MusicFavorites),
      repository: locator.get(DatabaseRepository),
      lists: locator.get(Playlists),
      scans: locator.get(ScraperTaskService),
      events: locator.get(AppEventBus),
    },
    scope,
  );
}

interface HomeProps {
  state: MusicHomeState;
}

/** The shelves follow by themselves; the network may be back by the time the user is. */
async function openFrom<Args, Result>(
  state: MusicHomeState,
  route: Route<Args, Result>,
): Promise<void> {
  // Waits here until the user has come back from the page, so the question below is not asked
  // while that page is still open.
  await appRouter.push(route);
  // Costs nothing once the playlists are known, as askForPlaylists then returns without a request.
  await state.askForPlaylists();
}

/** The music tab. */
export const MusicContentScreen = observer(({ state }: HomeProps) => (
  <Page header={<Header state={state} />}>
    <div className={styles.shelves} data-under-player>
      <LibraryShelf state={state} />
      {state.playlists.length > 0 && <PlaylistShelf state={state} />}
      {state.shelves.albums.length > 0 && <AlbumShelf state={state} />}
      {state.shelves.artists.length > 0 && <ArtistShelf state={state} />}
      {state.favorites.length > 0 && <FavoriteShelf state={state} />}
    </div>
  </Page>
));

/**
 * The reload button stays active while its icon turns: during a scan or a reload, a tap brings a
 * toast instead of a second reload.
 */
const Header = observer(({ state }: HomeProps) => (
  <header className={styles.header}>
    <AssetPicture name="assets/images/home_logo.png" size={28} />
    <span>{state.headerText}</span>
    <button type="button" aria-label="搜索" onClick={() => void appRouter.push(MusicSearchRoute())}>
      <AssetPicture name="assets/images/ic_search.png" size={24} />
    </button>
    <button
      type="button"
      aria-label="添加音乐"
      onClick={() => inBackground(openFrom(state, MusicAddRoute()))}
    >
      <AssetPicture name="assets/images/ic_folder_add.png" size={24} />
    </button>
    <button type="button" aria-label="重新加载" onClick={() => inBackground(state.reload())}>
      <AssetPicture
        name="assets/images/ic_loading.png"
        size={24}
        className={state.isTurning ? styles.turning : undefined}
      />
    </button>
  </header>
));

interface ShelfProps<Args, Result> extends HomeProps {
  title: string;
  count: number | null;
  all: Route<Args, Result>;
  children: ReactNode;
}

/**
 * While the count is null the link reads "全部" without a number, so a library that is still being
 * read is not shown as having 0 songs.
 */
const Shelf = <Args, Result>({ state, title, count, all, children }: ShelfProps<Args, Result>) => (
  <SectionRow
    title={title}
    all={{ text: `全部 ${count ?? ''}`, open: () => inBackground(openFrom(state, all)) }}
    height={HEIGHT}
  >
    {children}
  </SectionRow>
);

/**
 * Drawn even for an empty library, because it holds the button to the recently played songs.
 */
const LibraryShelf = observer(({ state }: HomeProps) => {
  // Until the store is loaded these are the first songs read ahead, afterwards the first 30 of the
  // store. Cards and queue use this same array, so the index fits both, and the queue ends with
  // the shelf.
  const songs = state.newestSongs;
  return (
    <Shelf state={state} title="音乐库" count={state.songCount} all={MusicLibraryRoute()}>
      <button
        type="button"
        className={styles.recent}
        onClick={() => inBackground(openFrom(state, MusicHistoryRoute()))}
      >
        <span>
          <HistoryIcon />
        </span>
        <b>最近播放</b>
        <small>全部 {state.playedCount}</small>
      </button>
      {songs.map((song, index) => (
        <SongCard key={song.path} song={song} play={() => play(songs, index, '音乐库')} />
      ))}
    </Shelf>
  );
});

/**
 * The cut starts at the front, so a card's index is also valid in the full list. With 50
 * favourites there are 20 cards, and the third one starts a queue of 50 at index 2.
 */
const FavoriteShelf = observer(({ state }: HomeProps) => (
  <Shelf state={state} title="收藏" count={state.favorites.length} all={MusicFavoriteRoute()}>
    {state.favorites.slice(0, FAVORITES_SHOWN).map((song, index) => (
      <SongCard key={song.path} song={song} play={() => play(state.favorites, index, '音乐收藏')} />
    ))}
  </Shelf>
));

function play(tracks: readonly ScraperMusicEntity[], startIndex: number, playlistName: string) {
  playMusicAndOpenNowPlaying({ tracks, startIndex, playlistName });
}

/**
 * Titles and artists made of blanks count as missing too: they are trimmed before the fallback is
 * chosen.
 */
const SongCard = ({ song, play }: { song: ScraperMusicEntity; play: () => void }) => (
  <Card
    shape="square"
    picture={{ url: resolveMusicTrackCover(song) }}
    title={song.title?.trim() || '未知曲目'}
    subtitle={song.artist?.trim() || '未知歌手'}
    onTap={play}
  />
);

const PlaylistShelf = observer(({ state }: HomeProps) => {
  // A playlist known only from the songs' tags has no collection to give to the detail page, so
  // its card leads to the list of playlists.
  const open = ({ collection }: PlaylistCard) =>
    collection
      ? openFrom(state, MusicPlaylistDetailRoute({ collection }))
      : openFrom(state, MusicPlaylistRoute());
  // Cards without a collection have no id, so their place on the shelf serves as the key.
  return (
    <Shelf state={state} title="歌单" count={state.playlists.length} all={MusicPlaylistRoute()}>
      {state.playlists.slice(0, SHOWN).map((playlist, index) => (
        <Card
          key={playlist.collection?.collectionId ?? `${index}`}
          shape="square"
          picture={{ url: playlist.coverTrack && resolveMusicTrackCover(playlist.coverTrack) }}
          title={playlist.name}
          subtitle={`${playlist.trackCount}首`}
          onTap={() => inBackground(open(playlist))}
        />
      ))}
    </Shelf>
  );
});

const AlbumShelf = observer(({ state }: HomeProps) => {
  // The heading counts all albums while the cards stop at SHOWN: 45 albums give "全部 45" above 30
  // cards.
  const { albums } = state.shelves;
  return (
    <Shelf state={state} title="专辑" count={albums.length} all={MusicAlbumListRoute()}>
      {albums.slice(0, SHOWN).map((group) => (
        <AlbumCard key={`${group.album}\n${group.artist}`} group={group} shape="square" />
      ))}
    </Shelf>
  );
});

const ArtistShelf = observer(({ state }: HomeProps) => {
  // Albums and artists are replaced together in one assignment of shelves, so this shelf and the
  // albums' come from the same grouping.
  const { artists } = state.shelves;
  return (
    <Shelf state={state} title="艺术家" count={artists.length} all={MusicArtistListRoute()}>
      {artists.slice(0, SHOWN).map((group) => (
        <ArtistCard key={group.artist} group={group} shape="square" />
      ))}
    </Shelf>
  );
});
