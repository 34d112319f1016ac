import { type RefObject, useEffect, useRef } from 'react';
import styles from './draggable-scrollbar.module.css';

const THUMB_HEIGHT = 48;
/** The thumb hides this long after the last movement. */
const FADE_DELAY = 600;

/**
 * A thumb over the right edge of a long list, shown while the list moves. One drag over its whole
 * way crosses the whole list. It runs through the box it stands in, beside the list; the box is a
 * container of known size.
 */
export function DraggableScrollbar({ list }: { list: RefObject<HTMLElement | null> }) {
  const thumb = useRef<HTMLButtonElement>(null);
  useEffect(() => followList(list.current!, thumb.current!), [list]);
  return (
    <button ref={thumb} type="button" className={styles.thumb} tabIndex={-1} aria-hidden>
      <svg viewBox="0 0 28.8 48" width="28.8" height="48" fill="#9e9e9e" aria-hidden="true">
        <path d="M14.4 22h12l-6-8zM14.4 26h12l-6 8z" />
      </svg>
    </button>
  );
}

function followList(list: HTMLElement, thumb: HTMLElement): () => void {
  let hiding: ReturnType<typeof setTimeout> | undefined;
  let lastMoved = 0;
  let held: { pointerY: number; scrollTop: number } | null = null;

  function show(): void {
    lastMoved = performance.now();
    if (thumb.dataset.shown !== undefined) return;
    thumb.dataset.shown = '';
    hiding = setTimeout(hide, FADE_DELAY);
  }
  /** One timer for a whole movement: a new one in every frame would be work for nothing. */
  function hide(): void {
    const left = held ? FADE_DELAY : lastMoved + FADE_DELAY - performance.now();
    if (left > 0) hiding = setTimeout(hide, left);
    else delete thumb.dataset.shown;
  }
  function take(event: PointerEvent): void {
    thumb.setPointerCapture(event.pointerId);
    held = { pointerY: event.clientY, scrollTop: list.scrollTop };
    show();
  }
  function drag(event: PointerEvent): void {
    if (!held) return;
    const way = thumb.parentElement!.clientHeight - THUMB_HEIGHT;
    const length = list.scrollHeight - list.clientHeight;
    list.scrollTop = held.scrollTop + ((event.clientY - held.pointerY) / way) * length;
  }
  function release(): void {
    held = null;
    lastMoved = performance.now();
  }

  // The browser moves the thumb with the list, also while the page is busy.
  const moving = thumb.animate(
    { translate: ['0', `0 calc(100cqh - ${THUMB_HEIGHT}px)`] },
    { timeline: new ScrollTimeline({ source: list }), fill: 'both' },
  );
  const closing = new AbortController();
  const { signal } = closing;
  list.addEventListener('scroll', show, { passive: true, signal });
  thumb.addEventListener('pointerdown', take, { signal });
  thumb.addEventListener('pointermove', drag, { signal });
  thumb.addEventListener('lostpointercapture', release, { signal });
  return () => {
    closing.abort();
    clearTimeout(hiding);
    moving.cancel();
  };
}
