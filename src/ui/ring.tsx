import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import styles from './ring.module.css';

interface RingProps {
  /** From 0 to 1. */
  share: number;
  size: number;
  stroke: number;
  /** How much of the circle there is; the gap lies at the bottom. */
  sweep?: number;
  children: ReactNode;
}

/** A share of a whole, drawn as an arc that grows to its length; what it counts stands inside. */
export function Ring({ share, size, stroke, sweep = 360, children }: RingProps) {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setDrawn(true));
    return () => cancelAnimationFrame(frame);
  }, []);
  const circle = {
    cx: size / 2,
    cy: size / 2,
    r: (size - stroke) / 2,
    strokeWidth: stroke,
    pathLength: 360,
  };
  const start = sweep === 360 ? -90 : 90 + (360 - sweep) / 2;
  const length = (degrees: number): CSSProperties => ({ strokeDasharray: `${degrees} 360` });
  return (
    <div className={styles.ring} style={{ width: size, height: size }}>
      <svg viewBox={`0 0 ${size} ${size}`} style={{ rotate: `${start}deg` }} aria-hidden="true">
        <circle {...circle} style={length(sweep)} />
        {share > 0 && (
          <circle
            {...circle}
            className={styles.share}
            style={length(isDrawn ? share * sweep : 0)}
          />
        )}
      </svg>
      <div>{children}</div>
    </div>
  );
}
