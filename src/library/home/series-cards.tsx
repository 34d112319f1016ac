/*
 * Draws series as cards that scroll with the row around them. The list needs that row's element,
 * so the first render only puts down an empty place, looks upwards from it for the row and keeps
 * what it finds as state; the cards come with the render after that.
 */
import { useState } from 'react';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { LongList } from '../../ui/lists/long-list';
import { SeriesCard } from './row-cards';
import styles from './series-cards.module.css';

interface SeriesCardsProps {
  series: readonly BelongsCollection[];
  /**
   * By collection id. A series without an id, or without an entry here, gets a card with an empty
   * list.
   */
  members: ReadonlyMap<number, ScraperMediaEntity[]>;
}

const CARD_WIDTH = 112;
const ROW_PADDING = 16;

/** The one row without an end: a large library holds thousands of series. */
export function SeriesCards({ series, members }: SeriesCardsProps) {
  const [row, setRow] = useState<HTMLElement | null>(null);
  // With no marked element around the place this stays null, and no cards are drawn.
  const findRow = (place: HTMLElement | null) =>
    setRow(place?.closest<HTMLElement>('[data-sideways]') ?? null);
  return (
    <div className={styles.series} ref={findRow}>
      {row && (
        <LongList
          items={series}
          movesSideways
          itemSize={CARD_WIDTH}
          scroller={row}
          startMargin={ROW_PADDING}
          draw={(collection) => (
            <SeriesCard
              collection={collection}
              mediaList={(collection.id !== null && members.get(collection.id)) || []}
            />
          )}
        />
      )}
    </div>
  );
}
