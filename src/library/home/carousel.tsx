/*
 * Shows the titles as turning slides over a background of stacked pictures, with a header and
 * dots. One index drives the background, the slides and the dots; `Slides` reports a turn through
 * `setSelected`, which moves all three. Opening a slide records it together with the list it
 * belongs to, and while that pair is still the current one the slides get no period and stand
 * still.
 */
import { type ReactNode, useState } from 'react';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { getMediaName } from '../../database/library/title-names';
import { Dots } from '../../ui/dots';
import { BackdropImageWidget } from '../../ui/pictures/poster-image-widget';
import { Slides } from '../../ui/slides';
import styles from './carousel.module.css';
import { slideInfo } from './home-texts';

const PERIOD = 5000;

interface CarouselProps {
  items: readonly ScraperMediaEntity[];
  onOpen: (media: ScraperMediaEntity) => void;
  header: ReactNode;
}

/** The slides at the top of the home tab. They move on by themselves until one is opened. */
export function Carousel({ items, onOpen, header }: CarouselProps) {
  const [selected, setSelected] = useState(0);
  // A new list may be shorter than the old one; an index past its end falls back to the first
  // slide. With slide 4 selected and three items left, slide 0 is shown.
  const index = selected < items.length ? selected : 0;
  /** The slide that was opened, and among which: nothing moves until another one is in sight. */
  const [opened, setOpened] = useState({ items, index: -1 });
  // The list is compared by identity, so a new array sets the slides moving again even with the
  // same slide in sight. The initial index of -1 matches no slide.
  const isStill = opened.items === items && opened.index === index;

  const open = (media: ScraperMediaEntity) => {
    setOpened({ items, index });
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
      <div className={styles.slides}>
        <Slides
          index={index}
          count={items.length}
          onTurn={setSelected}
          period={isStill ? null : PERIOD}
        >
          {(position) => {
            const media = items[position]!;
            return (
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
            );
          }}
        </Slides>
      </div>
      <div className={styles.dots}>
        <Dots count={items.length} index={index} />
      </div>
    </div>
  );
}
