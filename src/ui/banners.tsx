import useEmblaCarousel from 'embla-carousel-react';
import { useEffect, useState } from 'react';
import styles from './banners.module.css';
import { CachedImageWidget } from './pictures/cached-image-widget';
import { sideways } from './sideways';
import { turnSlides } from './turn-slides';

const PERIOD = 3000;

export interface Banner {
  readonly name: string;
  readonly imageUrl: string | null;
  readonly open: () => void;
}

/** Wide pictures that lead somewhere. Several of them turn by themselves. */
export function Banners({ banners }: { banners: readonly Banner[] }) {
  const isSeveral = banners.length > 1;
  const [viewport, embla] = useEmblaCarousel({ loop: true, watchDrag: isSeveral });
  const [selected, setSelected] = useState(0);
  useEffect(() => {
    if (!embla || !isSeveral) return;
    const follow = () => setSelected(embla.selectedScrollSnap());
    embla.on('select', follow);
    return () => void embla.off('select', follow);
  }, [embla, isSeveral]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever moved the slides, the next one waits its full time
  useEffect(() => {
    if (embla && isSeveral) return turnSlides(embla, PERIOD);
  }, [embla, isSeveral, selected]);

  if (banners.length === 0) return null;
  return (
    <div className={styles.banners}>
      <div ref={viewport} className={styles.viewport} {...(isSeveral ? sideways : {})}>
        <div className={styles.slides}>
          {banners.map(({ name, imageUrl, open }, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: two banners may be alike in everything
              key={index}
              type="button"
              className={styles.slide}
              aria-label={name}
              onClick={open}
            >
              <CachedImageWidget imageUrl={imageUrl} borderRadius={14} />
            </button>
          ))}
        </div>
      </div>
      {isSeveral && (
        <div className={styles.dots}>
          {banners.map((_, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
            <i key={index} data-current={index === selected || undefined} />
          ))}
        </div>
      )}
    </div>
  );
}
