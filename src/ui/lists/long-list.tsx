import { memo, type ReactNode, useId, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { whenIdle } from '../../base/give-way';
import { windowSize } from '../window-size';
import styles from './long-list.module.css';
import { onScrolled } from './on-scrolled';

/** So much is drawn before and after what is in sight, in pixels. */
const AHEAD = 150;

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
  /** With another one the list begins at its top again. */
  arrangement?: string | number;
}

/**
 * Draws only the items in sight. One that leaves the sight becomes the next to come into it, so that
 * a list in motion makes no new elements. What is drawn therefore has no keys, and keeps no state of
 * its item.
 */
export function LongList<Item>(props: LongListProps<Item>) {
  const {
    items,
    itemSize,
    draw,
    movesSideways = false,
    scroller,
    startMargin = 0,
    arrangement,
  } = props;
  const list = useRef<HTMLDivElement>(null);
  const hasMoved = useRef(false);
  const [first, setFirst] = useState(0);
  const [shownArrangement, setShownArrangement] = useState(arrangement);
  if (arrangement !== shownArrangement) {
    setShownArrangement(arrangement);
    setFirst(0);
  }
  // A page that opens waits for no more than it shows; the places around that are made later.
  const [places, setPlaces] = useState(() => {
    const { width, height } = windowSize();
    return Math.ceil(Math.max(0, (movesSideways ? width : height) - startMargin) / itemSize);
  });

  // Where the list came to rest: screen readers then hear the items in their order.
  const [restingAt, setRestingAt] = useState(0);
  const id = useId();

  useLayoutEffect(() => {
    const around = scroller ?? list.current!.parentElement!;
    let needed = 0;
    let current = 0;
    const firstInSight = () => {
      const offset = movesSideways ? around.scrollLeft : around.scrollTop;
      hasMoved.current = offset > 0;
      return Math.max(0, Math.floor((offset - startMargin - AHEAD) / itemSize));
    };
    const show = (start: number) => {
      current = start;
      setFirst(start);
      setPlaces((drawn) => Math.max(drawn, needed));
    };
    const closing = new AbortController();
    const { signal } = closing;
    onScrolled(around, signal, firstInSight, (start) => flushSync(() => show(start)));
    around.addEventListener('scrollend', () => setRestingAt(current), { signal });
    const resizing = new ResizeObserver(() => {
      const length = movesSideways ? around.clientWidth : around.clientHeight;
      needed = Math.ceil((length + 2 * AHEAD) / itemSize) + 1;
      const start = firstInSight();
      if (start > 0) show(start);
      else void whenIdle().then(() => signal.aborted || show(firstInSight()));
    });
    resizing.observe(around);
    return () => {
      closing.abort();
      resizing.disconnect();
    };
  }, [movesSideways, scroller, startMargin, itemSize]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: it is not asked for, it has changed
  useLayoutEffect(() => {
    if (hasMoved.current) (scroller ?? list.current!.parentElement!).scrollTop = 0;
  }, [arrangement]);

  const drawn = [];
  for (let place = 0; place < places; place++) {
    // Each index has its place, and no two in sight have the same.
    const index = first + ((place - (first % places) + places) % places);
    if (index >= items.length) continue;
    const shown = { item: items[index], index, draw: draw as Draw };
    const name = `${id}${place}`;
    drawn.push(<Place key={place} id={name} size={itemSize} {...shown} {...{ movesSideways }} />);
  }
  const length = items.length * itemSize;
  const inOrder = useMemo(() => {
    if (restingAt === 0) return undefined;
    return Array.from({ length: places }, (_, step) => `${id}${(restingAt + step) % places}`).join(
      ' ',
    );
  }, [id, places, restingAt]);
  return (
    <div
      ref={list}
      className={styles.list}
      aria-owns={inOrder}
      style={movesSideways ? { width: length } : { height: length }}
    >
      {drawn}
    </div>
  );
}

type Draw = (item: unknown, index: number) => ReactNode;

interface PlaceProps {
  id: string;
  item: unknown;
  index: number;
  draw: Draw;
  size: number;
  movesSideways: boolean;
}

const Place = memo(({ id, item, index, draw, size, movesSideways }: PlaceProps) => {
  const start = index * size;
  return (
    <div
      id={id}
      className={styles.item}
      style={movesSideways ? { left: start, width: size } : { top: start, height: size }}
    >
      {draw(item, index)}
    </div>
  );
});
