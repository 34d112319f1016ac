import { useLayoutEffect, useRef } from 'react';
import ArrowIcon from '~icons/ic/round-arrow-drop-down';
import CheckIcon from '~icons/ic/round-check';
import type { Picture } from '../cards/card';
import { LongList } from '../lists/long-list';
import { CachedImageWidget } from '../pictures/cached-image-widget';
import { sideways } from '../sideways';
import styles from './picture-cards.module.css';

interface PictureCard {
  readonly name: string;
  readonly picture: Picture;
  readonly onTap: () => void;
  /** One of several that exclude each other, such as the copies of a film. */
  readonly isChosen?: boolean;
  /** In the picture's corner: how long it is. */
  readonly note?: string;
  /** How far it was watched, from 0 to 1. */
  readonly progress?: number;
  readonly isWatched?: boolean;
  /** Below the name; then all cards of the row have such a line. */
  readonly line?: string;
  /** Where there are several versions: shows them. */
  readonly onArrow?: () => void;
}

interface PictureCardsProps<Item> {
  items: readonly Item[];
  card: (item: Item, index: number) => PictureCard;
  /** Stands where a picture is missing. */
  defaultAsset?: string;
  /** This card is to be seen at first, and when it becomes another one. */
  shownIndex?: number;
  /** The cards have a line below their names. */
  hasLines?: boolean;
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
    <div ref={row} className={styles.row} data-lines={props.hasLines || undefined} {...sideways}>
      <LongList
        items={items}
        movesSideways
        itemSize={WIDTH}
        startMargin={MARGIN}
        draw={(item, index) => <Card {...card(item, index)} defaultAsset={defaultAsset} />}
      />
    </div>
  );
}

type CardProps = PictureCard & { defaultAsset: string };

const Card = ({ name, picture, onTap, isChosen, note, defaultAsset, ...more }: CardProps) => (
  <div className={styles.card}>
    <button type="button" onClick={onTap} aria-pressed={isChosen}>
      <span className={styles.picture}>
        <CachedImageWidget
          imageUrl={picture.url}
          fallbackUrl={picture.fallbackUrl}
          httpHeaders={picture.headers}
          defaultAsset={defaultAsset}
        />
        {note && <span className={styles.note}>{note}</span>}
        {(isChosen || more.isWatched) && <CheckIcon className={styles.check} />}
        {more.progress !== undefined && (
          <progress className={styles.progress} value={more.progress} aria-label="已观看" />
        )}
      </span>
      <span className={styles.name}>{name}</span>
      {more.line !== undefined && <span className={styles.line}>{more.line}</span>}
    </button>
    {more.onArrow && (
      <button
        type="button"
        className={styles.arrow}
        aria-label={`${name}的版本`}
        onClick={more.onArrow}
      >
        <ArrowIcon />
      </button>
    )}
  </div>
);
