import { memo, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Virtualizer } from 'virtua';
import { DraggableScrollbar } from '../lists/draggable-scrollbar';
import styles from './card-grid.module.css';
import { type CellHeight, gridLayout, MARGIN, posterCell } from './grid-layout';

interface CardGridProps<Item> {
  items: readonly Item[];
  /** One grid card with its key. The same function as long as the cards look the same. */
  card: (item: Item) => ReactNode;
  /** Something lies over the lower end of the page. */
  isUnderBar: boolean;
  cell?: CellHeight;
}

/** Any number of cards; only the rows in sight are drawn. */
export function CardGrid<Item>(props: CardGridProps<Item>) {
  const { items, card, isUnderBar, cell = posterCell } = props;
  const list = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(window.innerWidth);
  useLayoutEffect(() => {
    const measured = new ResizeObserver(() => setWidth(list.current!.clientWidth || width));
    measured.observe(list.current!);
    return () => measured.disconnect();
  }, [width]);

  const { columns, rowHeight } = gridLayout(width, cell);
  const rows = { length: Math.ceil(items.length / columns) };
  return (
    <div className={styles.frame}>
      <div ref={list} className={`${styles.list} ${isUnderBar ? styles.underBar : ''}`}>
        <Virtualizer data={rows} itemSize={rowHeight} startMargin={MARGIN}>
          {(_, row) => (
            <GridRow
              key={row}
              {...{ items, columns }}
              card={card as (item: unknown) => ReactNode}
              start={row * columns}
              height={rowHeight}
            />
          )}
        </Virtualizer>
      </div>
      <div className={`${styles.way} ${isUnderBar ? styles.aboveBar : ''}`}>
        <DraggableScrollbar list={list} />
      </div>
    </div>
  );
}

interface GridRowProps {
  items: readonly unknown[];
  card: (item: unknown) => ReactNode;
  columns: number;
  start: number;
  height: number;
}

const GridRow = memo(({ items, card, columns, start, height }: GridRowProps) => (
  <div
    className={styles.row}
    style={{ height, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
  >
    {items.slice(start, start + columns).map(card)}
  </div>
));
