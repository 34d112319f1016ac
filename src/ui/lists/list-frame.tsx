import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import Check from '~icons/ic/round-check';
import Close from '~icons/ic/round-close';
import Refresh from '~icons/ic/round-refresh';
import { DraggableScrollbar } from './draggable-scrollbar';
import styles from './list-frame.module.css';
import { onScrolled } from './on-scrolled';
import { pullToRefresh } from './pull-to-refresh';

interface ListFrameProps {
  /** The element that scrolls: made here, kept by the caller. */
  list: RefObject<HTMLDivElement | null>;
  /** Answers whether it worked. Without it the list cannot be pulled: it is always up to date. */
  onRefresh?: () => Promise<boolean>;
  onScroll?: () => void;
  children: ReactNode;
}

/** A long list that can be pulled down to load it again, with a thumb to cross it. */
export function ListFrame({ list, onRefresh, onScroll, children }: ListFrameProps) {
  const indicator = useRef<HTMLDivElement>(null);
  const handlers = useRef({ onRefresh, onScroll });
  handlers.current = { onRefresh, onScroll };
  useEffect(() => {
    const closing = new AbortController();
    onScrolled(list.current!, closing.signal, () => handlers.current.onScroll?.());
    return () => closing.abort();
  }, [list]);
  const canRefresh = onRefresh !== undefined;
  useEffect(() => {
    if (!canRefresh) return;
    return pullToRefresh(list.current!, indicator.current!, () => handlers.current.onRefresh!());
  }, [list, canRefresh]);
  return (
    <div className={styles.frame}>
      {canRefresh && (
        <div ref={indicator} className={styles.indicator}>
          <Refresh className={styles.turning} />
          <Check className={styles.done} />
          <Close className={styles.failed} />
        </div>
      )}
      <div ref={list} className={styles.list} data-pulls={canRefresh || undefined}>
        {children}
      </div>
      <DraggableScrollbar list={list} />
    </div>
  );
}
