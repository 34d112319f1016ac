/*
 * Draws an album or playlist page: a picture, the names, a play-all row and a long list of songs,
 * all inside one element that scrolls. The caller hands in songs, texts and menus, and the page
 * itself keeps nothing but that element. A tap on a row and a tap on the play-all button end in
 * the same helper, which passes the whole list, a start index and the title on to the player. The
 * play-all row is exported separately and takes a ready count text and an optional action.
 */
import { type ReactNode, useState } from 'react';
import FullHeart from '~icons/ic/round-favorite';
import Heart from '~icons/ic/round-favorite-border';
import Play from '~icons/ic/round-play-circle';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { LongList } from '../../ui/lists/long-list';
import { PictureBar } from '../../ui/picture-bar';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { Spinner } from '../../ui/spinner';
import { playMusicAndOpenNowPlaying } from '../music-playback-helper';
import { MoreButton, MusicTrackItemWidget } from '../songs/music-track-item-widget';
import { SongCover } from '../songs/song-cover-picture';
import { artistAndAlbum } from '../songs/song-texts';
import styles from './song-page.module.css';

type Songs = readonly ScraperMusicEntity[];

/**
 * The object is spread into the button's props and toggle is then called without it, so the
 * members have to be own properties and toggle must not rely on `this`.
 */
interface HeartOfAll {
  readonly isOn: boolean;
  readonly isBusy: boolean;
  toggle(): void;
}

interface SongPageProps {
  title: string;
  subtitle: string;
  /** A web address, or "". */
  image: string;
  /**
   * The order shown is also the order played, because a row's index serves as the start index.
   */
  songs: Songs;
  emptyText: string;
  heart?: HeartOfAll;
  openMenu: (button: HTMLElement) => void;
  openSongMenu: (button: HTMLElement, song: ScraperMusicEntity) => void;
}

/**
 * The list is given this as the size of a row and begins HEADER + 72 = 364 into the scrolled page,
 * so changes to the row or header styles have to be matched here.
 */
const ROW_HEIGHT = 70;

/** Songs that belong together, an album or a playlist, below their picture. */
export const SongPage = (props: SongPageProps) => {
  const { title, subtitle, image, songs } = props;
  // Held in state and not in a plain ref: setting it draws the page again, and only then can the
  // list be given the element it scrolls in.
  const [page, setPage] = useState<HTMLDivElement | null>(null);
  return (
    <div className={styles.frame}>
      <div className={styles.background}>
        {isOnWeb(image) && (
          <CachedImageWidget imageUrl={image} placeholderView={<i />} errorView={<i />} />
        )}
      </div>
      <div ref={setPage} className={styles.page}>
        <PictureBar picture={image} usualColor="#4c6b78" onMore={props.openMenu} />
        <header className={styles.header}>
          <span className={styles.poster}>
            <SongCover cover={image} size={124} borderRadius={8} defaultAsset={DEFAULT} />
            <SongCover cover={image} size={124} borderRadius={8} defaultAsset={DEFAULT} />
          </span>
          <span className={styles.names}>
            <h1>{title}</h1>
            <p>{subtitle}</p>
          </span>
        </header>
        <div className={styles.sheet}>
          <PlayAll {...props} />
          {songs.length === 0 && <p className={styles.empty}>{props.emptyText}</p>}
          {page && (
            <LongList
              items={songs}
              itemSize={ROW_HEIGHT}
              scroller={page}
              startMargin={HEADER + 72}
              draw={(song, index) => <Row {...{ song, index, props }} />}
            />
          )}
        </div>
      </div>
    </div>
  );
};

/**
 * The component above may read this constant because it runs only after the module has been
 * evaluated.
 */
const DEFAULT = 'assets/images/genre_music.png';
/** As in the style sheet, without the status bar. */
const HEADER = 292;

interface PlayAllProps {
  title: string;
  songs: Songs;
  heart?: HeartOfAll;
}

/**
 * With no songs the action stays undefined, which disables the button, so playback is not started
 * with an empty list.
 */
const PlayAll = ({ title, songs, heart }: PlayAllProps) => (
  <PlayAllRow
    count={`共${songs.length}首`}
    play={songs.length > 0 ? () => play(songs, 0, title) : undefined}
    heart={heart}
  />
);

interface PlayAllRowProps {
  count: string;
  play?: () => void;
  heart?: HeartOfAll;
}

export const PlayAllRow = ({ count, play, heart }: PlayAllRowProps) => (
  <div className={styles.all}>
    <button type="button" className={styles.play} disabled={!play} onClick={play}>
      <Play />
      <span>
        <b>播放全部</b>
        <small>{count}</small>
      </span>
    </button>
    {heart && <AllHeart {...heart} />}
  </div>
);

/**
 * While the change runs, a spinner replaces the heart and the button is disabled, so a second tap
 * cannot start another change.
 */
const AllHeart = ({ isOn, isBusy, toggle }: HeartOfAll): ReactNode => (
  <button
    type="button"
    className={styles.heart}
    aria-label="收藏全部"
    aria-pressed={isOn}
    disabled={isBusy}
    onClick={toggle}
  >
    {isBusy ? <Spinner size={18} /> : isOn ? <FullHeart /> : <Heart />}
  </button>
);

/**
 * A tap plays the whole list from this row on: the third row passes index 2 together with all the
 * songs.
 */
const Row = ({
  song,
  index,
  props,
}: {
  song: ScraperMusicEntity;
  index: number;
  props: SongPageProps;
}) => (
  <MusicTrackItemWidget
    track={song}
    subtitle={artistAndAlbum(song) || '未知歌手 - 未知专辑'}
    onTap={() => play(props.songs, index, props.title)}
    insets="0 16px"
    hasLine
    trailing={<MoreButton onTap={(button) => props.openSongMenu(button, song)} />}
  />
);

function play(tracks: Songs, startIndex: number, playlistName: string): void {
  playMusicAndOpenNowPlaying({ tracks, startIndex, playlistName });
}

/**
 * Looks only at the beginning, in small or capital letters. For "" or the name of an app picture
 * the background stays without an image.
 */
function isOnWeb(image: string): boolean {
  return /^http/i.test(image);
}

/** The artists of the songs, as many as a line bears. */
export function artistsOf(songs: Songs): string {
  // Blank names drop out before doubles do, and the set keeps the first place of each: " Ann",
  // "Bob", "Ann" become "Ann/Bob". The limit of four thus counts different artists.
  const names = songs.map(({ artist }) => artist?.trim()).filter(Boolean);
  return [...new Set(names)].slice(0, 4).join('/') || '暂无简介';
}
