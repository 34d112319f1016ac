import { type ReactNode, useEffect, useRef, useState } from 'react';
import styles from './pager.module.css';
import { movesSideways } from './sideways';
import { useSwipe } from './swipe';

/** Pixels in a millisecond: a flick turns the page wherever it ends. */
const FLICK = 0.4;
const SETTLING = 300;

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

  const touches = useSwipe({
    accepts: (target) => !movesSideways(target),
    begin() {
      setInMotion(true);
      const neighbours = [index - 1, index, index + 1].filter((page) => pages[page]);
      setSeen((known) => new Set([...known, ...neighbours]));
    },
    move(distance) {
      const isAtEnd = (index === 0 && distance > 0) || (index === pages.length - 1 && distance < 0);
      place(isAtEnd ? distance / 4 : distance, false);
    },
    end(distance, speed, width) {
      const isFlick = speed !== null && Math.abs(speed) > FLICK && speed * distance > 0;
      const isTurned = speed !== null && (isFlick || Math.abs(distance) > width / 2);
      const step = isTurned ? -Math.sign(distance) : 0;
      const target = Math.min(Math.max(index + step, 0), pages.length - 1);
      place(0, true);
      if (target !== index) onChange(target);
      else setTimeout(() => setInMotion(false), SETTLING);
    },
  });

  useEffect(() => {
    const element = track.current!;
    element.classList.add(styles.settling!);
    element.style.transform = `translateX(${-index * 100}%)`;
  }, [index]);

  return (
    <div className={styles.pager} {...touches}>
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
