import { observer } from 'mobx-react-lite';
import { memo, useLayoutEffect, useRef, useState } from 'react';
import { Virtualizer } from 'virtua';
import type { ScraperMediaEntity } from '../../database/entities/scraper-media-entity';
import { DraggableScrollbar } from '../../ui/lists/draggable-scrollbar';
import { buildMediaItemWidget } from '../cards/media-cards';
import type { CollectionPicker } from './collection-picker';
import { gridLayout, MARGIN } from './grid-layout';
import styles from './media-grid.module.css';

interface MediaGridProps {
  media: readonly ScraperMediaEntity[];
  picker: CollectionPicker | null;
  /** Something lies over the lower end of the page. */
  isUnderBar: boolean;
}

/** Any number of posters; only the rows in sight are drawn. */
export function MediaGrid({ media, picker, isUnderBar }: MediaGridProps) {
  const list = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(window.innerWidth);
  useLayoutEffect(() => {
    const measured = new ResizeObserver(() => setWidth(list.current!.clientWidth || width));
    measured.observe(list.current!);
    return () => measured.disconnect();
  }, [width]);

  const { columns, rowHeight } = gridLayout(width);
  const rows = { length: Math.ceil(media.length / columns) };
  return (
    <div className={styles.frame}>
      <div ref={list} className={`${styles.list} ${isUnderBar ? styles.underBar : ''}`}>
        <Virtualizer data={rows} itemSize={rowHeight} startMargin={MARGIN}>
          {(_, row) => (
            <GridRow
              key={row}
              {...{ media, picker, columns }}
              start={row * columns}
              height={rowHeight}
            />
          )}
        </Virtualizer>
      </div>
      <div className={`${styles.way} ${isUnderBar ? styles.aboveBar : ''}`}>
        <DraggableScrollbar list={list} />
      </div>
    </div>
  );
}

interface GridRowProps {
  media: readonly ScraperMediaEntity[];
  picker: CollectionPicker | null;
  columns: number;
  start: number;
  height: number;
}

const GridRow = memo(({ media, picker, columns, start, height }: GridRowProps) => (
  <div
    className={styles.row}
    style={{ height, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
  >
    {media
      .slice(start, start + columns)
      .map((one) =>
        picker ? (
          <PickedCard key={one.path} media={one} picker={picker} />
        ) : (
          <Card key={one.path} media={one} />
        ),
      )}
  </div>
));

const Card = ({ media }: { media: ScraperMediaEntity }) => buildMediaItemWidget(media);

const PickedCard = observer(
  ({ media, picker }: { media: ScraperMediaEntity; picker: CollectionPicker }) =>
    buildMediaItemWidget(media, {
      isAddMode: true,
      isSelected: picker.isSelected(media),
      onToggleSelection: () => picker.toggle(media),
    }),
);
