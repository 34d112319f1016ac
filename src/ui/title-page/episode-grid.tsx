import { useLayoutEffect, useRef } from 'react';
import { LongList } from '../lists/long-list';
import { windowSize } from '../window-size';
import styles from './episode-grid.module.css';

const COLUMNS = 6;
const GAP = 6;
/** More episodes than this have to be scrolled. */
const MOST_AT_ONCE = 50;
const SCROLLED_HEIGHT = 400;
const SMALL_LETTERS = 1000;

interface EpisodeGridProps {
  labels: readonly string[];
  chosenIndex: number;
  onTap: (index: number) => void;
}

/** A small button for each episode; only those in sight are drawn. */
export function EpisodeGrid({ labels, chosenIndex, onTap }: EpisodeGridProps) {
  const list = useRef<HTMLDivElement>(null);
  const width = Math.min(windowSize().width, MOST_WIDTH) - 2 * MARGIN;
  const rowHeight = (width - (COLUMNS - 1) * GAP) / COLUMNS / 1.5 + GAP;
  const rows = { length: Math.ceil(labels.length / COLUMNS) };
  const height = labels.length > MOST_AT_ONCE ? SCROLLED_HEIGHT : rows.length * rowHeight;
  useLayoutEffect(() => {
    const top = Math.floor(chosenIndex / COLUMNS) * rowHeight;
    list.current!.scrollTop = top - (height - rowHeight) / 2;
  }, [chosenIndex, height, rowHeight]);

  const cell = (label: string, index: number, column: number) => (
    <button
      type="button"
      key={column}
      aria-pressed={index === chosenIndex}
      onClick={() => onTap(index)}
    >
      {label}
    </button>
  );
  return (
    <div
      ref={list}
      className={styles.grid}
      style={{ width, height }}
      data-small={labels.length >= SMALL_LETTERS || undefined}
    >
      <LongList
        items={rows}
        itemSize={rowHeight}
        draw={(_, row) => (
          <div className={styles.row}>
            {labels
              .slice(row * COLUMNS, (row + 1) * COLUMNS)
              .map((label, column) => cell(label, row * COLUMNS + column, column))}
          </div>
        )}
      />
    </div>
  );
}

const MARGIN = 16;
/** On a tablet the buttons would be as large as cards. */
const MOST_WIDTH = 560;
