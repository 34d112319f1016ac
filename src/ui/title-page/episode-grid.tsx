import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import { LongList } from '../lists/long-list';
import { useWindowSize } from '../window-size';
import styles from './episode-grid.module.css';

/** How many buttons stand in a row, and how much wider than high each is. */
const shapes = {
  wide: { columns: 6, ratio: 1.5 },
  square: { columns: 8, ratio: 1 },
} as const;
const GAP = 6;
/** More episodes than this have to be scrolled. */
const MOST_AT_ONCE = 50;
const SCROLLED_HEIGHT = 400;
const SMALL_LETTERS = 1000;

interface EpisodeGridProps {
  labels: readonly string[];
  chosenIndex: number;
  shape: keyof typeof shapes;
  onTap: (index: number) => void;
}

/** A small button for each episode; only those in sight are drawn. */
export function EpisodeGrid({ labels, chosenIndex, shape, onTap }: EpisodeGridProps) {
  const list = useRef<HTMLDivElement>(null);
  const width = Math.min(useWindowSize().width, MOST_WIDTH) - 2 * MARGIN;
  const { columns, ratio } = shapes[shape];
  const rowHeight = (width - (columns - 1) * GAP) / columns / ratio + GAP;
  const rows = { length: Math.ceil(labels.length / columns) };
  const height = labels.length > MOST_AT_ONCE ? SCROLLED_HEIGHT : rows.length * rowHeight;
  useLayoutEffect(() => {
    const top = Math.floor(chosenIndex / columns) * rowHeight;
    list.current!.scrollTop = top - (height - rowHeight) / 2;
  }, [chosenIndex, columns, height, rowHeight]);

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
      style={{ width, height, '--columns': columns } as CSSProperties}
      data-small={labels.length >= SMALL_LETTERS || undefined}
    >
      <LongList
        items={rows}
        itemSize={rowHeight}
        draw={(_, row) => (
          <div className={styles.row}>
            {labels
              .slice(row * columns, (row + 1) * columns)
              .map((label, column) => cell(label, row * columns + column, column))}
          </div>
        )}
      />
    </div>
  );
}

const MARGIN = 16;
/** On a tablet the buttons would be as large as cards. */
const MOST_WIDTH = 560;
