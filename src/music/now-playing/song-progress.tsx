/*
 * Shows the position in the song as a slider with two times, and seeks when the slider is moved.
 * While a silent song is being prepared, a busy bar stands in its place.
 */
import { observer } from 'mobx-react-lite';
import { inBackground } from '../../base/in-background';
import { Slider } from '../../ui/forms/slider';
import type { MusicPlaybackController } from '../playback/music-playback-controller';
import styles from './song-progress.module.css';

/** How far the song is, and a way to another place in it. */
export const SongProgress = observer(({ player }: { player: MusicPlaybackController }) => {
  const { preparing, playing, positionMs, durationMs } = player.state;
  if (preparing && !playing) {
    return (
      <div className={styles.progress}>
        <div className={styles.busy} role="progressbar" />
        <p>播放准备中...</p>
      </div>
    );
  }
  // The slider works in parts of the whole: 0.25 of 200000 ms seeks to 50000.
  const seek = (part: number) => inBackground(player.seekTo(Math.round(durationMs * part)));
  // An unknown length gives 0 instead of a division by zero and disables the slider. A position
  // reported slightly past the end is held at 1.
  return (
    <div className={styles.progress}>
      <Slider
        label="播放进度"
        value={durationMs > 0 ? Math.min(1, positionMs / durationMs) : 0}
        onChange={seek}
        isDisabled={durationMs <= 0}
      />
      <p>
        <span>{timeText(positionMs)}</span>
        <span>{timeText(durationMs)}</span>
      </p>
    </div>
  );
});

/**
 * Parts of a second are dropped, and minutes are not folded into hours: 3725999 ms is shown as
 * 62:05.
 */
function timeText(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000);
  const two = (value: number) => String(value).padStart(2, '0');
  return `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`;
}
