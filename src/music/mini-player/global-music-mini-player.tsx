/*
 * Shows a floating bar with the current song and its controls while the player is in use. The
 * outer component decides whether there is a bar at all, from the player, from the page's wish to
 * hide it and from the user's swipe. The bar itself takes its place and sideways shift from
 * MiniPlayerState, which the finger gestures write to. Its parts are observers of their own, so a
 * change in the player renders just those that read it.
 */
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useRef } from 'react';
import Pause from '~icons/ic/round-pause-circle-outline';
import Play from '~icons/ic/round-play-circle-outline';
import { locator } from '../../app/locator';
import { inBackground } from '../../base/in-background';
import { floatingBar } from '../../ui/dialogs/floating-bar';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { Spinner } from '../../ui/spinner';
import { openNowPlayingPage } from '../music-playback-helper';
import { MusicPlaybackController } from '../playback/music-playback-controller';
import { showMusicPlaylistDialog } from '../queue/music-playlist-dialog';
import { resolveMusicTrackCover } from '../songs/song-cover';
import { SongCover } from '../songs/song-cover-picture';
import styles from './global-music-mini-player.module.css';
import { followFinger } from './mini-player-gestures';
import { MiniPlayerState } from './mini-player-state';

interface MiniPlayerProps {
  hidden: boolean;
  /** From the lower edge of the screen to the bar. */
  bottomOffset: number;
}

/** The song that plays, over the pages of the music library. */
export const GlobalMusicMiniPlayer = observer(({ hidden, bottomOffset }: MiniPlayerProps) => {
  // Each session has its own.
  const player = locator.get(MusicPlaybackController);
  const state = locator.get(MiniPlayerState);
  useEffect(() => inBackground(player.ensureInitialized()), [player]);
  // Whoever comes back to the music sees it again.
  useEffect(() => {
    // Also undoes an earlier swipe, so a bar the user sent away returns when the page stops hiding
    // it.
    if (!hidden) state.comeBack();
  }, [hidden, state]);
  // A track alone is not enough: with a song chosen but the player neither initialized, preparing,
  // playing nor buffering, no bar appears.
  const isThere = player.currentTrack !== null && isInUse(player);
  useEffect(() => {
    // Follows the player alone: the value stays true while the bar is hidden or swiped away.
    floatingBar.needsRoom = isThere;
  }, [isThere]);
  // Has to come after the effects, since React needs the same hooks in each render.
  if (hidden || state.isDismissed || !isThere) return null;
  // A component of its own, so its effects run when the bar appears and are cleaned up when it
  // goes.
  return <Bar {...{ player, state, bottomOffset }} />;
});

function isInUse({ state }: MusicPlaybackController): boolean {
  return state.initialized || state.preparing || state.playing || state.buffering;
}

interface BarProps {
  player: MusicPlaybackController;
  state: MiniPlayerState;
  bottomOffset: number;
}

const Bar = observer(({ player, state, bottomOffset }: BarProps) => {
  const bar = useRef<HTMLElement>(null);
  // The returned function takes the listeners off again when the bar goes.
  useEffect(() => followFinger(bar.current!, state), [state]);
  useEffect(() => floatingBar.show(bar.current!), []);
  // Until the user has carried it, the bar hangs from the lower edge; afterwards its stored top
  // counts. That number is kept as the finger left it and limited only here: in a space 800px high
  // without safe insets, 790 becomes 736 and -30 becomes 12.
  const place: CSSProperties =
    state.top === null
      ? { bottom: `calc(${bottomOffset}px + var(--safe-bottom))` }
      : { top: `clamp(var(--safe-top) + 12px, ${state.top}px, 100% - var(--safe-bottom) - 64px)` };
  return (
    <section
      ref={bar}
      className={styles.bar}
      aria-label="正在播放"
      data-held={state.swipe < 0 || undefined}
      style={{ ...place, translate: `${state.swipe}px` }}
    >
      <Song player={player} />
      <PlayButton player={player} />
      <button type="button" aria-label="下一首" onClick={() => inBackground(player.playNext())}>
        <AssetPicture name="assets/images/orx/ic_next.png" size={26} />
      </button>
      <button
        type="button"
        aria-label="播放列表"
        onClick={() => inBackground(showMusicPlaylistDialog())}
      >
        <AssetPicture name="assets/images/orx/ic_list.png" size={24} />
      </button>
    </section>
  );
});

const Song = observer(({ player }: { player: MusicPlaybackController }) => {
  const { coverUrl, title, artist } = player.state;
  // The bar is rendered only while there is a current track, which the assertion relies on.
  const track = player.currentTrack!;
  return (
    <button type="button" className={styles.song} onClick={() => void openNowPlayingPage()}>
      <SongCover
        cover={coverUrl?.trim() || resolveMusicTrackCover(track)}
        size={48}
        borderRadius="50%"
        defaultAsset="assets/images/genre_music.png"
      />
      <span className={styles.texts}>
        <span>{(title ?? track.title)?.trim() || 'Unknown Track'}</span>
        <span>{(artist ?? track.artist)?.trim() || 'Preparing playback...'}</span>
      </span>
    </button>
  );
});

const PlayButton = observer(({ player }: { player: MusicPlaybackController }) => {
  // While the player prepares, the spinner wins over both icons and the button takes no clicks.
  const { preparing, playing } = player.state;
  return (
    <button
      type="button"
      aria-label={playing ? '暂停' : '播放'}
      disabled={preparing}
      onClick={() => inBackground(player.playOrPause())}
    >
      {preparing ? <Spinner size={22} /> : playing ? <Pause /> : <Play />}
    </button>
  );
});
