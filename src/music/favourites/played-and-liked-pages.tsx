import { makeObservable, observableRef, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import Bin from '~icons/ic/round-delete-outline';
import Heart from '~icons/ic/round-favorite';
import { locator } from '../../app/locator';
import { definePage, type PageContext } from '../../app/page';
import { inBackground } from '../../base/in-background';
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
import { MusicTrackItemWidget } from '../songs/music-track-item-widget';
import { resolveMusicTrackCover } from '../songs/song-cover';
import { SongCover } from '../songs/song-cover-picture';
import styles from './played-and-liked-pages.module.css';
import { playedSubtitle, songSubtitle } from './played-texts';

/** In what the pages of favourites and of the history differ. */
interface SongListKind {
  readonly title: string;
  readonly emptyText: string;
  /** Each song with its second line. */
  read(): Promise<readonly ListedSong[]>;
  readonly remove: { readonly label: string; readonly icon: ReactNode };
  removeSong(path: string): Promise<unknown>;
  clear?(): Promise<void>;
}

interface ListedSong {
  readonly song: ScraperMusicEntity;
  readonly subtitle: string;
}

/** Songs as the user has left them: read when the page opens, and after each of his changes. */
class OwnSongs {
  entries: readonly ListedSong[] | null = null;

  constructor(readonly kind: SongListKind) {
    makeObservable(this, { entries: observableRef });
  }

  async load(): Promise<void> {
    const entries = await this.kind.read();
    runInAction(() => {
      this.entries = entries;
    });
  }

  async remove(path: string): Promise<void> {
    await this.kind.removeSong(path);
    await this.load();
  }

  async clear(): Promise<void> {
    await tellOutcome(async () => this.kind.clear?.(), {
      done: '已清空最近播放',
      failed: '清空失败',
    });
    await this.load();
  }
}

const OwnSongsView = observer(({ state }: { state: OwnSongs }) => {
  const { kind, entries } = state;
  return (
    <Page
      title={kind.title}
      actions={
        kind.clear &&
        entries &&
        entries.length > 0 && (
          <HeaderText onTap={() => inBackground(state.clear())}>清空</HeaderText>
        )
      }
    >
      {entries?.length ? (
        <Songs {...{ state, entries }} />
      ) : (
        <EmptyNote>{entries ? kind.emptyText : <Spinner />}</EmptyNote>
      )}
    </Page>
  );
});

const Songs = ({ state, entries }: { state: OwnSongs; entries: readonly ListedSong[] }) => {
  const { title: playlistName, remove } = state.kind;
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
                  onClick={() => inBackground(state.remove(song.path))}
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

const openSongs =
  (kind: () => SongListKind) =>
  ({ drawWhen }: PageContext) => {
    const state = new OwnSongs(kind());
    drawWhen(state.load());
    return state;
  };

function likedSongs(): SongListKind {
  const favorites = locator.get(MusicFavorites);
  return {
    title: '音乐收藏',
    emptyText: '暂无收藏',
    async read() {
      await favorites.load();
      const songs = await locator.get(DatabaseRepository).getFavoriteMusic();
      return songs.map((song) => ({ song, subtitle: songSubtitle(song) || '未知歌手' }));
    },
    remove: { label: '取消收藏', icon: <Heart style={{ color: 'var(--error)' }} /> },
    removeSong: (path) => favorites.toggle(path),
  };
}

function playedSongs(): SongListKind {
  const repository = locator.get(DatabaseRepository);
  return {
    title: '最近播放',
    emptyText: '暂无播放记录',
    async read() {
      const [songs, rows] = await Promise.all([
        repository.getHistoryMusic(),
        repository.getAllMusicHistory(),
      ]);
      const times = new Map(rows.map(({ mediaPath, watchedAt }) => [mediaPath, watchedAt]));
      const now = Date.now();
      return songs.map((song) => ({
        song,
        subtitle: playedSubtitle(song, times.get(song.path) ?? null, now),
      }));
    },
    remove: { label: '删除记录', icon: <Bin /> },
    removeSong: (path) => repository.deleteMusicHistoryByMediaPath(path),
    clear: () => repository.clearAllMusicHistory(true),
  };
}

export const MusicFavoritePage = definePage(MusicFavoriteRoute, {
  createState: openSongs(likedSongs),
  view: OwnSongsView,
});

export const MusicHistoryPage = definePage(MusicHistoryRoute, {
  createState: openSongs(playedSongs),
  view: OwnSongsView,
});
