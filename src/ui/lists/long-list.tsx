import { memo, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import styles from './long-list.module.css';
import { onScrolled } from './on-scrolled';

/** So much is drawn before and after what is in sight, in pixels. */
const AHEAD = 200;

interface LongListProps<Item> {
  items: ArrayLike<Item>;
  /** The height of every item; in a list that moves sideways, the width. */
  itemSize: number;
  /** Draws an item. The same function as long as the items look the same. */
  draw: (item: Item, index: number) => ReactNode;
  movesSideways?: boolean;
  /** The element that scrolls, when it is not the parent. */
  scroller?: HTMLElement;
  /** What scrolls away before the first item, in pixels. */
  startMargin?: number;
}

/**
 * Draws only the items in sight. One that leaves the sight becomes the next to come into it, so that
 * a list in motion makes no new elements. What is drawn therefore has no keys, and keeps no state of
 * its item.
 */
export function LongList<Item>(props: LongListProps<Item>) {
  const { items, itemSize, draw, movesSideways = false, scroller, startMargin = 0 } = props;
  const list = useRef<HTMLDivElement>(null);
  const [first, setFirst] = useState(0);
  const [places, setPlaces] = useState(() => {
    const { innerWidth, innerHeight } = window;
    return placesFor(movesSideways ? innerWidth : innerHeight, itemSize);
  });

  useLayoutEffect(() => {
    const around = scroller ?? list.current!.parentElement!;
    const firstInSight = () => {
      const offset = movesSideways ? around.scrollLeft : around.scrollTop;
      return Math.max(0, Math.floor((offset - startMargin - AHEAD) / itemSize));
    };
    const closing = new AbortController();
    onScrolled(around, closing.signal, firstInSight, (now) => flushSync(() => setFirst(now)));
    const resizing = new ResizeObserver(() => {
      const length = movesSideways ? around.clientWidth : around.clientHeight;
      setPlaces((drawn) => Math.max(drawn, placesFor(length, itemSize)));
      setFirst(firstInSight());
    });
    resizing.observe(around);
    return () => {
      closing.abort();
      resizing.disconnect();
    };
  }, [movesSideways, scroller, startMargin, itemSize]);

  const drawn = [];
  for (let place = 0; place < places; place++) {
    // Each index has its place, and no two in sight have the same.
    const index = first + ((place - (first % places) + places) % places);
    if (index >= items.length) continue;
    const shown = { item: items[index], index, draw: draw as Draw };
    drawn.push(<Place key={place} size={itemSize} {...shown} {...{ movesSideways }} />);
  }
  const length = items.length * itemSize;
  return (
    <div
      ref={list}
      className={styles.list}
      style={movesSideways ? { width: length } : { height: length }}
    >
      {drawn}
    </div>
  );
}

function placesFor(length: number, itemSize: number): number {
  return Math.ceil((length + 2 * AHEAD) / itemSize) + 1;
}

type Draw = (item: unknown, index: number) => ReactNode;

interface PlaceProps {
  item: unknown;
  index: number;
  draw: Draw;
  size: number;
  movesSideways: boolean;
}

const Place = memo(({ item, index, draw, size, movesSideways }: PlaceProps) => {
  const start = index * size;
  return (
    <div
      className={styles.item}
      style={movesSideways ? { left: start, width: size } : { top: start, height: size }}
    >
      {draw(item, index)}
    </div>
  );
});
