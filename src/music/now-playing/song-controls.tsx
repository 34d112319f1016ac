/*
 * Draws the row of buttons under the song and passes each tap on to the playback controller. Icons
 * and labels come from the controller's state, so a button changes when the state does and not by
 * the tap itself. Changes of mode and of the heart are also told in words. The icon button is
 * shared with the rest of the page.
 */
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import Pause from '~icons/ic/round-pause';
import Play from '~icons/ic/round-play-arrow';
import { inBackground } from '../../base/in-background';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { Spinner } from '../../ui/spinner';
import type { MusicPlaybackController } from '../playback/music-playback-controller';
import { tellHeart } from '../songs/song-heart-menu';
import styles from './song-controls.module.css';

interface IconButtonProps {
  label: string;
  /** Its name among the pictures of the music player. */
  icon: string;
  /**
   * Receives no event and its result is ignored, so work that may fail later has to be wrapped by
   * the caller.
   */
  onTap: () => void;
  style?: CSSProperties;
}

/**
 * The picture carries no text, so the label is what names the button to a screen reader.
 */
export const IconButton = ({ label, icon, onTap, style }: IconButtonProps) => (
  <button type="button" className={styles.icon} aria-label={label} onClick={onTap} style={style}>
    <AssetPicture name={`assets/images/orx/${icon}.png`} size={26} />
  </button>
);

/**
 * Indexed by the controller's play mode, so each mode it can have needs an entry here.
 */
const modes = {
  sequential: { icon: 'ic_repeat', name: '顺序播放' },
  shuffle: { icon: 'ic_shuffle_play', name: '随机播放' },
  singleLoop: { icon: 'ic_repeat_one', name: '单曲循环' },
} as const;

export const SongControls = observer(({ player }: { player: MusicPlaybackController }) => {
  const { playMode, isFavorite } = player.state;
  const mode = modes[playMode];

  function changeMode(): void {
    player.cyclePlayMode();
    // The state is read again after the change: the mode from the last drawing is still the old
    // one. This relies on the controller switching before cyclePlayMode returns.
    dialogHost.showToast(modes[player.state.playMode].name);
  }
  async function changeFavorite(): Promise<void> {
    // Without a song there is nothing to tell. Otherwise the message follows what the controller
    // answers, not what the heart showed before.
    if (player.currentTrack) tellHeart(await player.toggleCurrentFavorite());
  }

  return (
    <div className={styles.controls}>
      <IconButton label={mode.name} icon={mode.icon} onTap={changeMode} />
      <IconButton
        label="上一首"
        icon="ic_previous"
        onTap={() => inBackground(player.playPrevious())}
      />
      <PlayButton player={player} />
      <IconButton label="下一首" icon="ic_next" onTap={() => inBackground(player.playNext())} />
      <IconButton
        label={isFavorite ? '取消收藏' : '收藏'}
        icon="ic_like"
        onTap={() => inBackground(changeFavorite())}
        style={{ color: isFavorite ? '#ff4d4f' : 'rgb(255 255 255 / 60%)' }}
      />
    </div>
  );
});

/**
 * Preparing goes before playing: the button then shows the spinner and takes no taps, even if the
 * state still says that something plays. This keeps a second tap from reaching a song that is not
 * ready.
 */
const PlayButton = observer(({ player }: { player: MusicPlaybackController }) => {
  const { preparing, playing } = player.state;
  return (
    <button
      type="button"
      className={styles.play}
      aria-label={playing ? '暂停' : '播放'}
      disabled={preparing}
      onClick={() => inBackground(player.playOrPause())}
    >
      {preparing ? <Spinner size={30} /> : playing ? <Pause /> : <Play />}
    </button>
  );
});
