import CheckIcon from '@mui/icons-material/CheckRounded';
import { useLayoutEffect, useRef } from 'react';
import { Virtualizer } from 'virtua';
import type { Picture } from '../cards/card';
import { CachedImageWidget } from '../pictures/cached-image-widget';
import { sideways } from '../sideways';
import styles from './picture-cards.module.css';

export interface PictureCard {
  readonly key: string;
  readonly name: string;
  readonly picture: Picture;
  readonly onTap: () => void;
  /** One of several that exclude each other, such as the copies of a film. */
  readonly isChosen?: boolean;
  /** In the picture's corner: how long it is. */
  readonly note?: string;
  /** How far it was watched, from 0 to 1. */
  readonly progress?: number;
}

interface PictureCardsProps<Item> {
  items: readonly Item[];
  card: (item: Item, index: number) => PictureCard;
  /** Stands where a picture is missing. */
  defaultAsset?: string;
  /** This card is to be seen at first, and when it becomes another one. */
  shownIndex?: number;
}

/** With the space after it; the margin stands before the first one. */
const WIDTH = 172;
const MARGIN = 16;

/** A row of wide pictures; only those in sight are drawn. */
export function PictureCards<Item>(props: PictureCardsProps<Item>) {
  const { items, card, defaultAsset = 'assets/images/default_image.png', shownIndex = 0 } = props;
  const row = useRef<HTMLDivElement>(null);
  const hasMoved = useRef(false);
  useLayoutEffect(() => {
    if (shownIndex === 0 && !hasMoved.current) return;
    hasMoved.current = true;
    const { scrollLeft, clientWidth } = row.current!;
    const start = shownIndex * WIDTH;
    const isSeen = start >= scrollLeft && start + WIDTH <= scrollLeft + clientWidth;
    if (!isSeen) row.current!.scrollLeft = start;
  }, [shownIndex]);
  return (
    <div ref={row} className={styles.row} {...sideways}>
      <Virtualizer
        data={items}
        horizontal
        itemSize={WIDTH}
        startMargin={MARGIN}
        // These are there before the row has been measured.
        ssrCount={Math.ceil(window.innerWidth / WIDTH)}
      >
        {(item, index) => {
          const { key, ...drawn } = card(item, index);
          return <Card key={key} {...drawn} defaultAsset={defaultAsset} />;
        }}
      </Virtualizer>
    </div>
  );
}

type CardProps = Omit<PictureCard, 'key'> & { defaultAsset: string };

const Card = ({ name, picture, onTap, isChosen, note, progress, defaultAsset }: CardProps) => (
  <button type="button" className={styles.card} onClick={onTap} aria-pressed={isChosen}>
    <span className={styles.picture}>
      <CachedImageWidget
        imageUrl={picture.url}
        fallbackUrl={picture.fallbackUrl}
        httpHeaders={picture.headers}
        defaultAsset={defaultAsset}
      />
      {note && <span className={styles.note}>{note}</span>}
      {isChosen && <CheckIcon className={styles.check} />}
      {progress !== undefined && (
        <progress className={styles.progress} value={progress} aria-label="已观看" />
      )}
    </span>
    <span className={styles.name}>{name}</span>
  </button>
);
