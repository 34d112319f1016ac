import { useState } from 'react';
import { Virtualizer } from 'virtua';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { ScraperMediaEntity } from '../../database/entities/scraper-media-entity';
import { SeriesCard } from './row-cards';

interface SeriesCardsProps {
  series: readonly BelongsCollection[];
  members: ReadonlyMap<number, ScraperMediaEntity[]>;
}

const CARD_WIDTH = 112;

/** The one row without an end: a large library holds thousands of series. */
export function SeriesCards({ series, members }: SeriesCardsProps) {
  const [row, setRow] = useState<HTMLElement | null>(null);
  return (
    <>
      <i ref={(mark) => setRow(mark?.parentElement ?? null)} />
      {row && (
        <Virtualizer
          horizontal
          scrollRef={{ current: row }}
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
    </>
  );
}
