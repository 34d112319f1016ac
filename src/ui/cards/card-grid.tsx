import { cloneElement, memo, type ReactElement, useRef } from 'react';
import { DraggableScrollbar } from '../lists/draggable-scrollbar';
import { LongList } from '../lists/long-list';
import { useWindowSize } from '../window-size';
import styles from './card-grid.module.css';
import { type CellHeight, gridLayout, MARGIN, posterCell } from './grid-layout';

interface CardGridProps<Item> {
  items: readonly Item[];
  /** One grid card, which keeps no state of its item. The same function as long as the cards look the same. */
  card: (item: Item) => ReactElement;
  /** What was chosen from it can be dealt with in a bar over its end. */
  isUnderBar: boolean;
  cell?: CellHeight;
  /** With another one the grid begins at its top again. */
  arrangement?: string | number;
}

/** Any number of cards; only the rows in sight are drawn. */
export function CardGrid<Item>(props: CardGridProps<Item>) {
  const { items, card, isUnderBar, cell = posterCell, arrangement } = props;
  const list = useRef<HTMLDivElement>(null);
  const { columns, rowHeight } = gridLayout(useWindowSize().width, cell);
  const rows = { length: Math.ceil(items.length / columns) };
  return (
    <div className={`${styles.frame} ${isUnderBar ? styles.underBar : ''}`}>
      <div ref={list} className={styles.list}>
        <LongList
          items={rows}
          itemSize={rowHeight}
          startMargin={MARGIN}
          arrangement={arrangement}
          draw={(_, row) => (
            <GridRow
              {...{ items, columns }}
              card={card as (item: unknown) => ReactElement}
              start={row * columns}
            />
          )}
        />
      </div>
      <div className={styles.way}>
        <DraggableScrollbar list={list} />
      </div>
    </div>
  );
}

interface GridRowProps {
  items: readonly unknown[];
  card: (item: unknown) => ReactElement;
  columns: number;
  start: number;
}

const GridRow = memo(
  ({ items, card, columns, start }: GridRowProps) => (
    <div
      className={styles.row}
      style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
    >
      {items
        .slice(start, start + columns)
        // A card that leaves the sight becomes the one that comes into it at the same place.
        // biome-ignore lint/suspicious/noArrayIndexKey: that is what the place is for
        .map((item, column) => cloneElement(card(item), { key: column }))}
    </div>
  ),
  isSameRow,
);

/** A list that grows at its end leaves the rows before it alone. */
function isSameRow(row: GridRowProps, next: GridRowProps): boolean {
  const { items, start, columns } = row;
  if (row.card !== next.card) return false;
  if (start !== next.start || columns !== next.columns) return false;
  for (let place = start; place < start + columns; place++) {
    if (items[place] !== next.items[place]) return false;
  }
  return true;
}
