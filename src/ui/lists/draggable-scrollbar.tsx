import { type RefObject, useEffect, useRef } from 'react';
import styles from './draggable-scrollbar.module.css';
import { onScrolled } from './on-scrolled';

const THUMB_HEIGHT = 48;
/** The thumb hides this long after the last movement. */
const FADE_DELAY = 600;

/**
 * A thumb over the right edge of a long list, shown while the list moves. One drag over its whole
 * way crosses the whole list. It runs through the box it stands in, beside the list.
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

/** Moves the thumb by hand: a list in motion must not wait for a rendering. */
function followList(list: HTMLElement, thumb: HTMLElement): () => void {
  let hiding: ReturnType<typeof setTimeout> | undefined;
  let lastMoved = 0;
  let held: { pointerY: number; offset: number } | null = null;
  const way = () => thumb.parentElement!.clientHeight - THUMB_HEIGHT;
  const length = () => list.scrollHeight - list.clientHeight;

  function show(offset: number): void {
    thumb.style.translate = `0 ${offset}px`;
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
  /** Null when it need not move. */
  function place(): number | null {
    if (held || length() <= 0 || way() <= 0) return null;
    return clamp(list.scrollTop / length(), 1) * way();
  }
  function follow(offset: number | null): void {
    if (offset !== null) show(offset);
  }
  function take(event: PointerEvent): void {
    thumb.setPointerCapture(event.pointerId);
    const offset = clamp(list.scrollTop / length(), 1) * way();
    held = { pointerY: event.clientY, offset };
    show(offset);
  }
  function drag(event: PointerEvent): void {
    if (!held) return;
    const offset = clamp(held.offset + event.clientY - held.pointerY, way());
    list.scrollTop = (offset / way()) * length();
    show(offset);
  }
  function release(): void {
    held = null;
    follow(place());
  }

  const closing = new AbortController();
  const { signal } = closing;
  onScrolled(list, signal, place, follow);
  thumb.addEventListener('pointerdown', take, { signal });
  thumb.addEventListener('pointermove', drag, { signal });
  thumb.addEventListener('lostpointercapture', release, { signal });
  return () => {
    closing.abort();
    clearTimeout(hiding);
  };
}

function clamp(value: number, most: number): number {
  return Math.min(Math.max(value, 0), most);
}
