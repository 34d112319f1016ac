/*
 * Shows one banner at a time as a button with a picture, and dots below when there are several.
 * The selected place lives here: Slides reports each turn, and the new index goes back to both
 * Slides and the dots.
 */
import { useState } from 'react';
import styles from './banners.module.css';
import { Dots } from './dots';
import { CachedImageWidget } from './pictures/cached-image-widget';
import { Slides } from './slides';

const PERIOD = 3000;

export interface Banner {
  /**
   * Not drawn as text; it labels the button for screen readers.
   */
  readonly name: string;
  readonly imageUrl: string | null;
  readonly open: () => void;
}

/** Wide pictures that lead somewhere. Several of them turn by themselves. */
export function Banners({ banners }: { banners: readonly Banner[] }) {
  const [selected, setSelected] = useState(0);
  // The list may shrink between renders: with place 4 selected and three banners left, the first
  // is shown.
  const index = selected < banners.length ? selected : 0;
  if (banners.length === 0) return null;
  return (
    <div className={styles.banners}>
      <Slides index={index} count={banners.length} onTurn={setSelected} period={PERIOD}>
        {(slide) => {
          const { name, imageUrl, open } = banners[slide]!;
          return (
            <button type="button" className={styles.slide} aria-label={name} onClick={open}>
              <CachedImageWidget imageUrl={imageUrl} borderRadius="var(--corner)" />
            </button>
          );
        }}
      </Slides>
      {banners.length > 1 && (
        <div className={styles.dots}>
          <Dots count={banners.length} index={index} />
        </div>
      )}
    </div>
  );
}
