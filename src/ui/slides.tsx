import { type ReactNode, useEffect, useRef, useState } from 'react';
import { sidewaysAlways } from './sideways';
import styles from './slides.module.css';
import { useSwipe } from './swipe';

interface SlidesProps {
  /** The one in sight. */
  index: number;
  count: number;
  onTurn: (index: number) => void;
  /** How long each one rests before the next comes by itself; null keeps them still. */
  period: number | null;
  children: (index: number) => ReactNode;
}

/**
 * Slides in a ring, turned by a finger or by themselves. Only their places are written here; the
 * movement is the browser's own, so that it costs the page nothing.
 */
export function Slides({ index, count, onTurn, period, children }: SlidesProps) {
  const viewport = useRef<HTMLDivElement>(null);
  const track = useRef<HTMLDivElement>(null);
  const isHeld = useRef(false);
  // The ring is rolled out: the place counts on, past the last slide and below the first.
  const [{ place, from }, setPlace] = useState({ place: index, from: 1 });
  const current = indexAt(place, count);

  const turn = (step: 1 | -1) => {
    setPlace({ place: place + step, from: -step });
    onTurn(indexAt(place + step, count));
  };
  // Other slides have come, perhaps fewer.
  useEffect(() => {
    if (index !== current) setPlace({ place: index, from: 1 });
  }, [index, current]);

  const touches = useSwipe({
    accepts: () => count > 1,
    begin() {
      isHeld.current = true;
    },
    move(distance) {
      const side = distance > 0 ? -1 : 1;
      if (side !== from) setPlace({ place, from: side });
      track.current!.style.transition = 'none';
      track.current!.style.translate = `${distance}px`;
    },
    end(distance, speed) {
      isHeld.current = false;
      track.current!.style.transition = '';
      track.current!.style.translate = '';
      if (speed !== null) turn(speed > 0 || (speed === 0 && distance > 0) ? -1 : 1);
    },
  });

  const turnOn = useRef(turn);
  turnOn.current = turn;
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever moved the slides, the next one waits its full time
  useEffect(() => {
    if (period === null || count < 2) return;
    const timer = setInterval(() => {
      const isSeen = viewport.current!.checkVisibility({ visibilityProperty: true });
      if (isSeen && !isHeld.current) turnOn.current(1);
    }, period);
    return () => clearInterval(timer);
  }, [period, count, place]);

  return (
    <div
      ref={viewport}
      className={styles.viewport}
      {...touches}
      {...(count > 1 ? sidewaysAlways : {})}
    >
      <div ref={track} className={styles.track} style={{ transform: `translateX(${-place}00%)` }}>
        {Array.from({ length: count }, (_, slide) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: a slide is its place in the ring
            key={slide}
            className={styles.slide}
            style={{ left: `${nearestPlace(slide, place, count, from)}00%` }}
            inert={slide !== current}
          >
            {children(slide)}
          </div>
        ))}
      </div>
    </div>
  );
}

function indexAt(place: number, count: number): number {
  return count > 0 ? ((place % count) + count) % count : 0;
}

/** Of two slides, the other one lies on both sides: it is put where it is needed. */
function nearestPlace(slide: number, place: number, count: number, from: number): number {
  const after = indexAt(slide - place, count);
  const isBefore = after * 2 > count || (after * 2 === count && from < 0);
  return place + (isBefore ? after - count : after);
}
