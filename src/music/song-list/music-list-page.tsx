/*
 * Draws the song list page from a state that is built out of the shared store, favorites and
 * repository and the route's arguments. The header's buttons and the list are observers of their
 * own, so a change of order or songs redraws only the parts that read it. Row taps and the
 * play-all button both end in one function, which hands the whole list and a starting index to the
 * player. Reordering and refreshing go to the state, and the list follows from what it then holds.
 */
import { observer } from 'mobx-react-lite';
import { memo, useRef } from 'react';
import PlayAll from '~icons/ic/round-play-circle-outline';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage, type PageContext } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicLibraryRoute } from '../../routes/music-routes';
import { SearchRoute } from '../../routes/routes';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderButton } from '../../ui/header-button';
import { ListFrame } from '../../ui/lists/list-frame';
import { LongList } from '../../ui/lists/long-list';
import { OrderButton } from '../../ui/lists/order-button';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { playMusicAndOpenNowPlaying } from '../music-playback-helper';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { MoreButton, MusicTrackItemWidget } from '../songs/music-track-item-widget';
import { openSongMenu } from '../songs/song-menu';
import { songOrders } from '../songs/song-orders';
import { artistAndAlbum } from '../songs/song-texts';
import styles from './music-list-page.module.css';
import { MusicListState } from './music-list-state';

const ROW_HEIGHT = 70;

/**
 * Only these two parts of the page's context are used, so whatever supplies them can create the
 * state.
 */
type SongListContext = Pick<PageContext<MusicListState['args']>, 'args' | 'scope'>;

function createMusicList({ args, scope }: SongListContext): MusicListState {
  // The state keeps this object, and the rows later pass it on to the song menu, which needs the
  // favorites and the repository.
  const services = {
    store: locator.get(MusicStore),
    favorites: locator.get(MusicFavorites),
    repository: locator.get(DatabaseRepository),
  };
  return new MusicListState(services, args, scope);
}

interface MusicListProps {
  state: MusicListState;
}

/** The songs with what can be done with them; a tap plays the list from there. */
const MusicListView = observer(({ state }: MusicListProps) => (
  <Page title={state.title} actions={<Actions state={state} />}>
    <Songs state={state} />
  </Page>
));

/**
 * Reads the sort key while drawing, but the songs only on a tap, so new songs alone do not redraw
 * the buttons.
 */
const Actions = observer(({ state }: MusicListProps) => (
  <>
    <HeaderButton label="搜索" icon="ic_search" onTap={() => void appRouter.push(SearchRoute())} />
    <OrderButton
      orders={songOrders}
      current={state.sortKey}
      onChoose={(key) => inBackground(state.chooseOrder(key))}
    />
    <HeaderButton label="播放全部" icon={<PlayAll />} onTap={() => play(state, 0)} />
  </>
));

const Songs = observer(({ state }: MusicListProps) => {
  const list = useRef<HTMLDivElement>(null);
  const { songs, isReady, arrangement, args } = state;
  // Must come before the check for an empty list: the songs start out empty, and a library that is
  // still loading would be called empty.
  if (!isReady) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  if (songs.length === 0) {
    // The note names the source only when the page was opened for one.
    return <EmptyNote>{args.scraperType ? '此来源暂无音乐' : '暂无音乐'}</EmptyNote>;
  }
  // Refreshing turns success into true and a failed reload into false, so the frame gets an
  // outcome and not a rejected promise.
  return (
    <ListFrame
      list={list}
      onRefresh={() =>
        state.reload().then(
          () => true,
          () => false,
        )
      }
    >
      <LongList
        items={songs}
        itemSize={ROW_HEIGHT}
        arrangement={arrangement}
        draw={(song, index) => <SongRow {...{ song, index, state }} />}
      />
      <div className={styles.end} />
    </ListFrame>
  );
});

interface SongRowProps {
  song: ScraperMusicEntity;
  index: number;
  state: MusicListState;
}

/**
 * Memo compares song, index and state one by one, so a row whose three are unchanged is skipped
 * when the list is replaced. If a song is put in at the top, the rows below it get a new index and
 * are drawn again.
 */
const SongRow = memo(({ song, index, state }: SongRowProps) => (
  <MusicTrackItemWidget
    track={song}
    subtitle={artistAndAlbum(song)}
    onTap={() => play(state, index)}
    insets="0 16px"
    hasLine={index > 0}
    trailing={
      <MoreButton onTap={(button) => inBackground(openSongMenu(button, song, state.services))} />
    }
  />
));

/**
 * Takes the songs from the state at the time of the tap. A row that memo has skipped may have been
 * drawn for an earlier list, and would otherwise play that one.
 */
function play({ songs, title }: MusicListState, startIndex: number): void {
  playMusicAndOpenNowPlaying({ tracks: songs, playlistName: title, startIndex });
}

export const MusicListPage = definePage(MusicLibraryRoute, {
  createState: createMusicList,
  view: MusicListView,
});
