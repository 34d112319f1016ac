/*
 * Turns the raw lyrics of the current song into timed lines and keeps the sung one in the middle
 * of its box. The outer component parses the text and decides what a tap means; the inner one
 * watches the position and scrolls. A tap on a line only seeks the player, and the position that
 * the player then reports moves the highlight. A tap anywhere else goes to the caller.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useMemo, useRef } from 'react';
import { inBackground } from '../../base/in-background';
import type { MusicPlaybackController } from '../playback/music-playback-controller';
import styles from './lyrics-view.module.css';
import { type LyricLine, lineAt, timedLyrics } from './timed-lyrics';

/** After a finger has moved them, the lyrics stay there so long, in milliseconds. */
const REST = 3000;

interface LyricsProps {
  player: MusicPlaybackController;
  /** A tap beside the lines. */
  onTap: () => void;
}

/** Follows the song; a tap on a line goes there. */
export const Lyrics = observer(({ player, onTap }: LyricsProps) => {
  const { rawLyrics, durationMs, preparing, playing } = player.state;
  // The duration matters as much as the text: lyrics without times are spread over it, so their
  // lines shift once the real length is known.
  const lines = useMemo(() => timedLyrics(rawLyrics ?? '', durationMs), [rawLyrics, durationMs]);

  function goTo({ time }: LyricLine): void {
    const { state } = player;
    // A song that is being prepared or has no known length offers nothing to seek in. The state is
    // read at the tap, not taken from the last drawing.
    if (state.preparing || state.durationMs <= 0) return;
    // A line may be timed past the end: one at 200000 in a song of 180000 ms goes to 180000.
    inBackground(player.seekTo(Math.round(Math.min(time, state.durationMs))));
  }

  return (
    <div className={styles.lyrics} onClick={onTap}>
      {lines.length > 0 ? (
        <Lines {...{ player, lines, goTo }} />
      ) : (
        <p className={styles.none}>{preparing && !playing ? '歌词加载中...' : '暂无歌词'}</p>
      )}
    </div>
  );
});

interface LinesProps {
  player: MusicPlaybackController;
  lines: readonly LyricLine[];
  goTo: (line: LyricLine) => void;
}

const Lines = observer(({ player, lines, goTo }: LinesProps) => {
  const list = useRef<HTMLDivElement>(null);
  // Minus infinity stands for "not touched", so the first effect scrolls at once. A zero would
  // hold it back during the first three seconds after the app has loaded.
  const touched = useRef(Number.NEGATIVE_INFINITY);
  const current = lineAt(lines, player.state.positionMs);

  useEffect(() => {
    // This runs only when the line changes, so after the rest the view stays put until the next
    // line begins.
    if (performance.now() - touched.current < REST) return;
    const box = list.current!;
    // The buttons are the only children of the box, so an index into the lines is also an index
    // into them. The list is drawn only when it has a line, which keeps the index valid.
    const line = box.children[current] as HTMLElement;
    // Puts the middle of the line at the middle of the box: a line at 600, 40 high, in a box of
    // 400 gives 600 + 20 - 200 = 420.
    const top = line.offsetTop + line.offsetHeight / 2 - box.clientHeight / 2;
    box.scrollTo({ top, behavior: 'smooth' });
  }, [current]);

  const touch = () => {
    touched.current = performance.now();
  };
  return (
    <div ref={list} className={styles.lines} onTouchMove={touch} onWheel={touch}>
      {lines.map((line, index) => (
        <button
          type="button"
          // biome-ignore lint/suspicious/noArrayIndexKey: a line may be sung twice, and none moves
          key={index}
          className={styles.line}
          aria-current={index === current || undefined}
          onClick={(event) => {
            // Otherwise the tap would bubble up and count as one beside the lines, too.
            event.stopPropagation();
            // Choosing a line ends the rest, so the view follows to it without waiting.
            touched.current = Number.NEGATIVE_INFINITY;
            goTo(line);
          }}
        >
          {line.text}
        </button>
      ))}
    </div>
  );
});
