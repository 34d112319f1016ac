import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import styles from './pager.module.css';
import { movesSideways } from './sideways';

/** A movement shorter than this is a tap or a scroll. */
const SLOP = 18;
/** Pixels in a millisecond: a flick turns the page wherever it ends. */
const FLICK = 0.4;
/** A finger that has rested so long before it is lifted does not flick. */
const REST = 100;
const SETTLING = 300;

interface Drag {
  pointerId: number;
  startX: number;
  startY: number;
  lastX: number;
  lastTime: number;
  speed: number;
  moving: boolean;
}

interface PagerProps {
  index: number;
  onChange: (index: number) => void;
  /** Each is drawn when it is first opened, or when a finger pulls it in. */
  pages: readonly (() => ReactNode)[];
}

/**
 * Whole pages side by side, turned by a finger. Pages stay alive; those out of sight are not drawn.
 * Rows inside that move sideways keep their touches.
 */
export function Pager({ index, onChange, pages }: PagerProps) {
  const track = useRef<HTMLDivElement>(null);
  const drag = useRef<Drag | null>(null);
  const [inMotion, setInMotion] = useState(false);
  const [seen, setSeen] = useState<ReadonlySet<number>>(new Set([index]));
  const [shown, setShown] = useState(index);

  // The page that is left stays in sight until the new one has arrived.
  useEffect(() => {
    setSeen((known) => (known.has(index) ? known : new Set([...known, index])));
    if (index === shown) return;
    setInMotion(true);
    const timer = setTimeout(() => {
      setShown(index);
      setInMotion(false);
    }, SETTLING);
    return () => clearTimeout(timer);
  }, [index, shown]);

  const place = (offset: number, settling: boolean) => {
    const element = track.current!;
    element.classList.toggle(styles.settling!, settling);
    element.style.transform = `translateX(calc(${-index * 100}% + ${offset}px))`;
  };

  const begin = (event: PointerEvent) => {
    if (!event.isPrimary || movesSideways(event.target)) return;
    const { pointerId, clientX, clientY, timeStamp } = event;
    drag.current = {
      pointerId,
      startX: clientX,
      startY: clientY,
      lastX: clientX,
      lastTime: timeStamp,
      speed: 0,
      moving: false,
    };
  };

  const move = (event: PointerEvent) => {
    const current = drag.current;
    if (current?.pointerId !== event.pointerId) return;
    const distance = event.clientX - current.startX;
    if (!current.moving) {
      const vertical = Math.abs(event.clientY - current.startY);
      if (vertical > SLOP && vertical > Math.abs(distance)) drag.current = null;
      if (Math.abs(distance) <= SLOP || !drag.current) return;
      current.moving = true;
      event.currentTarget.setPointerCapture(event.pointerId);
      setInMotion(true);
      const neighbours = [index - 1, index, index + 1].filter((page) => pages[page]);
      setSeen((known) => new Set([...known, ...neighbours]));
    }
    const elapsed = Math.max(event.timeStamp - current.lastTime, 1);
    current.speed = (event.clientX - current.lastX) / elapsed;
    current.lastX = event.clientX;
    current.lastTime = event.timeStamp;
    const isAtEnd = (index === 0 && distance > 0) || (index === pages.length - 1 && distance < 0);
    place(isAtEnd ? distance / 4 : distance, false);
  };

  const end = (event: PointerEvent) => {
    const current = drag.current;
    if (current?.pointerId !== event.pointerId) return;
    drag.current = null;
    if (!current.moving) return;
    const distance = event.clientX - current.startX;
    const width = event.currentTarget.clientWidth;
    const speed = event.timeStamp - current.lastTime < REST ? current.speed : 0;
    const isFlick = Math.abs(speed) > FLICK && speed * distance > 0;
    const isTurned = isFlick || Math.abs(distance) > width / 2;
    // The browser has taken the touch for something else; its place says nothing then.
    const step = isTurned && event.type !== 'pointercancel' ? -Math.sign(distance) : 0;
    const target = Math.min(Math.max(index + step, 0), pages.length - 1);
    place(0, true);
    if (target !== index) onChange(target);
    else setTimeout(() => setInMotion(false), SETTLING);
  };

  useEffect(() => {
    const element = track.current!;
    element.classList.add(styles.settling!);
    element.style.transform = `translateX(${-index * 100}%)`;
  }, [index]);

  return (
    <div
      className={styles.pager}
      onPointerDown={begin}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
    >
      <div ref={track} className={styles.track}>
        {pages.map((render, page) => {
          const isVisible = page === index || page === shown || inMotion;
          return (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: the pages never change places
              key={page}
              className={`${styles.panel} ${isVisible ? '' : styles.hidden}`}
              style={{ left: `${page * 100}%`, right: `${-page * 100}%` }}
              inert={page !== index}
            >
              {(seen.has(page) || page === index) && render()}
            </div>
          );
        })}
      </div>
    </div>
  );
}
