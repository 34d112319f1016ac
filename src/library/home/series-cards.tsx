import { useRef, useState } from 'react';
import { Virtualizer } from 'virtua';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { SeriesCard } from './row-cards';
import styles from './series-cards.module.css';

interface SeriesCardsProps {
  series: readonly BelongsCollection[];
  members: ReadonlyMap<number, ScraperMediaEntity[]>;
}

const CARD_WIDTH = 112;
const ROW_PADDING = 16;

/** The one row without an end: a large library holds thousands of series. */
export function SeriesCards({ series, members }: SeriesCardsProps) {
  const row = useRef<HTMLElement | null>(null);
  const [isReady, setReady] = useState(false);
  const findRow = (place: HTMLElement | null) => {
    row.current = place?.closest<HTMLElement>('[data-sideways]') ?? null;
    setReady(row.current !== null);
  };
  return (
    <div className={styles.series} ref={findRow}>
      {isReady && (
        <Virtualizer
          horizontal
          scrollRef={row}
          startMargin={ROW_PADDING}
          data={series}
          itemSize={CARD_WIDTH}
          bufferSize={CARD_WIDTH}
        >
          {(collection) => (
            <SeriesCard
              key={collection.id}
              collection={collection}
              mediaList={(collection.id !== null && members.get(collection.id)) || []}
            />
          )}
        </Virtualizer>
      )}
    </div>
  );
}
