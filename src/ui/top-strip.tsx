import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { onScrolled } from './lists/on-scrolled';
import type { TopPicture } from './top-picture';
import styles from './top-strip.module.css';

/** By then half of the strip's colour is there. */
const COVERED = 12;

interface TopStripProps {
  /** Of the strip; the page's own without it. */
  color?: string;
  /** Told whether the strip covers it. */
  picture?: TopPicture;
  /** Buttons that stay while the page scrolls; the strip is then as high as they are. */
  children?: ReactNode;
}

/**
 * First child of what scrolls where a picture reaches the upper edge of the phone. Once the page has
 * been scrolled, all of it passes below this strip, not through the clock.
 */
export function TopStrip({ color, picture, children }: TopStripProps) {
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!picture) return;
    const closing = new AbortController();
    const list = strip.current!.parentElement!;
    const tell = (scrollTop: number) => {
      picture.isCovered = scrollTop > COVERED;
    };
    tell(0);
    onScrolled(list, closing.signal, () => tell(list.scrollTop));
    return () => closing.abort();
  }, [picture]);
  return (
    <div
      ref={strip}
      className={styles.strip}
      style={{ '--strip-color': color } as CSSProperties}
      data-buttons={children !== undefined || undefined}
    >
      {children}
    </div>
  );
}
