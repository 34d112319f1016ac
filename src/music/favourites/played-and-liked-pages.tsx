/*
 * Draws two pages of songs, the liked and the recently played, through one shared view that knows
 * only the OwnSongs interface. The liked entries are computed from the loaded store and the
 * favourites, while the played ones are read from the database at the start and again after each
 * history event or change of the store's songs. Neither way of removing a song edits the entries
 * itself: the row goes when the computed value or the next load no longer has it. A tap on a row
 * plays the whole list from there.
 */
import { computed, makeObservable, observableRef, reaction, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import Bin from '~icons/ic/round-delete-outline';
import Heart from '~icons/ic/round-favorite';
import { AppEventBus, ScraperMusicHistoryUpdatedEvent } from '../../app/events';
import { locator } from '../../app/locator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import { DatabaseRepository } from '../../database/database-repository';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { MusicFavoriteRoute, MusicHistoryRoute } from '../../routes/music-routes';
import { tellOutcome } from '../../ui/dialogs/tell-outcome';
import { EmptyNote } from '../../ui/empty-note';
import { HeaderText } from '../../ui/header-button';
import { LongList } from '../../ui/lists/long-list';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { playMusicAndOpenNowPlaying } from '../music-playback-helper';
import { MusicFavorites } from '../songs/music-favorites';
import { MusicStore } from '../songs/music-store';
import { MusicTrackItemWidget } from '../songs/music-track-item-widget';
import { resolveMusicTrackCover } from '../songs/song-cover';
import { SongCover } from '../songs/song-cover-picture';
import styles from './played-and-liked-pages.module.css';
import { playedSubtitle, songSubtitle } from './played-texts';

interface ListedSong {
  readonly song: ScraperMusicEntity;
  readonly subtitle: string;
}

/** Songs as the user has left them, here and on all other pages. */
interface OwnSongs {
  readonly title: string;
  readonly emptyText: string;
  /** Null until they are known. */
  readonly entries: readonly ListedSong[] | null;
  readonly remove: { readonly label: string; readonly icon: ReactNode };
  removeSong(song: ScraperMusicEntity): Promise<unknown>;
  /**
   * Optional: the view draws its clear button only for a state that has this method and at least
   * one entry.
   */
  clear?(): Promise<unknown>;
}

class LikedSongs implements OwnSongs {
  readonly title = '音乐收藏';
  readonly emptyText = '暂无收藏';
  readonly remove = { label: '取消收藏', icon: <Heart style={{ color: 'var(--error)' }} /> };

  constructor(
    private readonly favorites: MusicFavorites,
    private readonly store: MusicStore,
  ) {
    makeObservable(this, { entries: computed });
  }

  get entries(): readonly ListedSong[] | null {
    // Null and an empty list differ for the view: null draws the spinner, an empty list the empty
    // text.
    if (!this.store.isLoaded) return null;
    const songs = this.favorites.songsIn(this.store);
    // The subtitle is an empty string, not null, when artist and album are both blank, so the
    // fallback needs || here; ?? would leave the line empty.
    return songs.map((song) => ({ song, subtitle: songSubtitle(song) || '未知歌手' }));
  }

  removeSong(song: ScraperMusicEntity): Promise<unknown> {
    // Names the wanted state instead of toggling, so a second tap before the row is gone asks for
    // the same thing again.
    return this.favorites.setAll([song], false);
  }
}

class PlayedSongs implements OwnSongs {
  readonly title = '最近播放';
  readonly emptyText = '暂无播放记录';
  readonly remove = { label: '删除记录', icon: <Bin /> };
  entries: readonly ListedSong[] | null = null;
  readonly #latest: Latest;

  constructor(
    private readonly repository: DatabaseRepository,
    store: MusicStore,
    events: AppEventBus,
    scope: Scope,
  ) {
    // Tracks the replacement of the array, not changes inside it, so a load has to assign a new
    // one.
    makeObservable(this, { entries: observableRef });
    // One Latest for all loads, since the page, a history event and the store can each start one
    // while another still waits.
    this.#latest = new Latest(scope);
    // Nothing is loaded here yet. The reaction below does not run at the start either, so whoever
    // creates the state must call load once.
    const load = () => inBackground(this.load());
    scope.add(events.on(ScraperMusicHistoryUpdatedEvent, load));
    // Some may have left the library, or have new names.
    scope.add(reaction(() => store.songs, load));
  }

  async load(): Promise<void> {
    const { repository } = this;
    await this.#latest.run(async (step) => {
      const [songs, rows] = await step(
        Promise.all([repository.getHistoryMusic(), repository.getAllMusicHistory()]),
      );
      // Joins the two answers by path. A song without a row in the history gets null as its time
      // and shows its names alone.
      const times = new Map(rows.map(({ mediaPath, watchedAt }) => [mediaPath, watchedAt]));
      // One moment for all rows, so that equal times get equal texts. The texts do not age by
      // themselves: "5 分钟前" stays until the next load.
      const now = Date.now();
      runInAction(() => {
        this.entries = songs.map((song) => ({
          song,
          subtitle: playedSubtitle(song, times.get(song.path) ?? null, now),
        }));
      });
    });
  }

  removeSong({ path }: ScraperMusicEntity): Promise<unknown> {
    return this.repository.deleteMusicHistoryByMediaPath(path);
  }

  clear(): Promise<unknown> {
    const texts = { done: '已清空最近播放', failed: '清空失败' };
    return tellOutcome(() => this.repository.clearAllMusicHistory(true), texts);
  }
}

const OwnSongsView = observer(({ state }: { state: OwnSongs }) => {
  const { title, entries, emptyText } = state;
  // The assertion holds because the button that calls this is drawn only if clear exists. It is
  // called on the state, as the method needs its this.
  const clear = () => inBackground(state.clear!());
  return (
    <Page
      title={title}
      actions={state.clear && entries?.length ? <HeaderText onTap={clear}>清空</HeaderText> : null}
    >
      {entries?.length ? (
        <Songs {...{ state, entries }} />
      ) : (
        <EmptyNote>{entries ? emptyText : <Spinner />}</EmptyNote>
      )}
    </Page>
  );
});

const Songs = ({ state, entries }: { state: OwnSongs; entries: readonly ListedSong[] }) => {
  const { title: playlistName, remove } = state;
  // Keeps the order and length of the entries, so a row's index is also its place in the queue:
  // the third row starts at index 2.
  const tracks = entries.map(({ song }) => song);
  return (
    <div className={styles.list}>
      <LongList
        items={entries}
        itemSize={78}
        startMargin={8}
        draw={({ song, subtitle }, startIndex) => (
          <div className={styles.card}>
            <MusicTrackItemWidget
              track={song}
              subtitle={subtitle}
              onTap={() => playMusicAndOpenNowPlaying({ tracks, startIndex, playlistName })}
              insets="8px 10px"
              afterCover={<SecondCover song={song} />}
              trailing={
                <button
                  type="button"
                  className={styles.remove}
                  aria-label={remove.label}
                  onClick={() => inBackground(state.removeSong(song))}
                >
                  {remove.icon}
                </button>
              }
            />
          </div>
        )}
      />
    </div>
  );
};

const SecondCover = ({ song }: { song: ScraperMusicEntity }) => (
  <SongCover
    cover={resolveMusicTrackCover(song)}
    size={48}
    borderRadius={8}
    defaultAsset="assets/images/genre_music.png"
  />
);

export const MusicFavoritePage = definePage(MusicFavoriteRoute, {
  createState({ drawWhen }) {
    const store = locator.get(MusicStore);
    // The state is returned before the store has loaded; until then its entries are null.
    drawWhen(store.load());
    return new LikedSongs(locator.get(MusicFavorites), store);
  },
  view: OwnSongsView,
});

export const MusicHistoryPage = definePage(MusicHistoryRoute, {
  createState({ scope, drawWhen }) {
    const repository = locator.get(DatabaseRepository);
    const state = new PlayedSongs(
      repository,
      locator.get(MusicStore),
      locator.get(AppEventBus),
      scope,
    );
    // The first load, which the constructor leaves to its caller.
    drawWhen(state.load());
    return state;
  },
  view: OwnSongsView,
});
