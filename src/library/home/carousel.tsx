import useEmblaCarousel from 'embla-carousel-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { getMediaName } from '../../database/library/title-names';
import { BackdropImageWidget } from '../../ui/pictures/poster-image-widget';
import { sideways } from '../../ui/sideways';
import { turnSlides } from '../../ui/turn-slides';
import styles from './carousel.module.css';
import { slideInfo } from './home-texts';

const PERIOD = 5000;
/** A finger that has moved less has tapped. */
const SWIPE = 18;

interface CarouselProps {
  items: readonly ScraperMediaEntity[];
  onOpen: (media: ScraperMediaEntity) => void;
  header: ReactNode;
}

/** The slides at the top of the home tab. They move on by themselves until one is opened. */
export function Carousel({ items, onOpen, header }: CarouselProps) {
  // A single slide leaves sideways touches to the pager around it.
  const watchDrag = items.length > 1;
  const [viewport, embla] = useEmblaCarousel({ loop: true, duration: 28, watchDrag });
  const [selected, setSelected] = useState(0);
  const [isStill, setStill] = useState(false);
  const index = selected < items.length ? selected : 0;

  useEffect(() => {
    if (!embla) return;
    const follow = () => {
      setSelected(embla.selectedScrollSnap());
      setStill(false);
    };
    // Other titles have come, perhaps fewer: then the first one shows.
    const renew = () => {
      if (selected >= embla.slideNodes().length) embla.scrollTo(0, true);
      follow();
    };
    embla.on('select', follow).on('reInit', renew);
    return () => void embla.off('select', follow).off('reInit', renew);
  }, [embla, selected]);

  // The carousel itself asks for a quick or a long swipe; here each one turns a slide.
  const swipe = useRef({ from: 0, slide: 0, distance: 0 });
  useEffect(() => {
    if (!embla) return;
    const finish = () => {
      const { slide, distance } = swipe.current;
      if (Math.abs(distance) < SWIPE || embla.selectedScrollSnap() !== slide) return;
      if (distance > 0) embla.scrollPrev();
      else embla.scrollNext();
    };
    embla.on('pointerUp', finish);
    return () => void embla.off('pointerUp', finish);
  }, [embla]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever moved the slides, the next one waits its full time
  useEffect(() => {
    if (!embla || isStill || items.length < 2) return;
    return turnSlides(embla, PERIOD);
  }, [embla, isStill, items, index]);

  const open = (media: ScraperMediaEntity) => {
    setStill(true);
    onOpen(media);
  };
  return (
    <div className={styles.block}>
      <div className={styles.background}>
        {items.map((media, position) => (
          <div key={media.path} className={position === index ? styles.current : undefined}>
            <BackdropImageWidget
              backdropSrc={media.backdropSrc}
              backdropPath={media.backdropPath}
            />
          </div>
        ))}
      </div>
      {header}
      <div
        className={styles.viewport}
        ref={viewport}
        onPointerDown={({ clientX }) => {
          swipe.current = { from: clientX, slide: embla?.selectedScrollSnap() ?? 0, distance: 0 };
        }}
        onPointerUp={({ clientX }) => {
          swipe.current.distance = clientX - swipe.current.from;
        }}
        {...sideways}
      >
        <div className={styles.slides}>
          {items.map((media) => (
            <div key={media.path} className={styles.place}>
              <button type="button" className={styles.slide} onClick={() => open(media)}>
                <BackdropImageWidget
                  backdropSrc={media.backdropSrc}
                  backdropPath={media.backdropPath}
                />
                <span className={styles.texts}>
                  <span className={styles.title}>{getMediaName(media)}</span>
                  <span className={styles.info}>{slideInfo(media)}</span>
                </span>
              </button>
            </div>
          ))}
        </div>
      </div>
      <div className={styles.dots}>
        {items.map((media, position) => (
          <i key={media.path} className={position === index ? styles.current : undefined} />
        ))}
      </div>
    </div>
  );
}
