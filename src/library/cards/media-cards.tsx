import type { ReactNode } from 'react';
import { appRouter } from '../../app/navigator';
import { MediaDetailRoute } from '../../app/routes';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { ScraperMediaEntity } from '../../database/entities/scraper-media-entity';
import { cardTitle } from '../../database/title-names';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { PosterImageWidget } from '../../ui/pictures/poster-image-widget';
import { buildHighlightSpans, cardSubtitle, cardYear } from './card-texts';
import styles from './media-cards.module.css';

/** The poster cards of all library pages. They hold no state; what they show is passed in. */

interface GridCardOptions {
  /** The caller lays its own selection over the card, which then does nothing on a tap. */
  selectionMode?: boolean;
  /** A tap selects. */
  isAddMode?: boolean;
  isSelected?: boolean;
  /** Positions of the characters in the title that a search has found. */
  highlightIndices?: readonly number[];
  onToggleSelection?: () => void;
}

/** A card as wide as the caller's grid cell. */
export function buildMediaItemWidget(media: ScraperMediaEntity, options: GridCardOptions = {}) {
  const { selectionMode = false, isAddMode = false, isSelected = false } = options;
  const tap = isAddMode ? options.onToggleSelection : selectionMode ? undefined : openDetail(media);
  return (
    <button type="button" className={styles.card} onClick={tap}>
      <MediaPoster media={media} shape={styles.grid}>
        {isAddMode && <SelectionMark isSelected={isSelected} />}
      </MediaPoster>
      <span className={styles.title}>
        {highlighted(cardTitle(media), options.highlightIndices)}
      </span>
      <span className={styles.subtitle}>{cardSubtitle(media)}</span>
    </button>
  );
}

/** A card of fixed width for rows that scroll sideways. */
export function buildMediaItemWidget100(
  media: ScraperMediaEntity,
  { isWhite = false }: { isWhite?: boolean } = {},
) {
  const names = [styles.card, styles.row90, isWhite && styles.white];
  return (
    <button
      type="button"
      className={names.filter(Boolean).join(' ')}
      onClick={openDetail(media)}
      key={media.path}
    >
      <MediaPoster media={media} shape={styles.row} />
      <span className={styles.title}>{cardTitle(media)}</span>
      <span className={styles.subtitle}>{cardSubtitle(media)}</span>
    </button>
  );
}

/** A grid card with a heart. */
export function buildFavoriteItemWidget(
  media: ScraperMediaEntity,
  isFavorite: boolean,
  onTap: () => void,
  onHeartTap: () => void,
) {
  const heart = isFavorite ? 'ic_like_check' : 'ic_like_uncheck';
  return (
    <div className={styles.favorite}>
      <button type="button" className={styles.card} onClick={onTap}>
        <MediaPoster media={media} shape={styles.grid} />
        <span className={styles.title}>{cardTitle(media)}</span>
        <span className={styles.subtitle}>{cardYear(media)}</span>
      </button>
      <div className={`${styles.grid} ${styles.over}`}>
        <button
          type="button"
          className={styles.heart}
          onClick={onHeartTap}
          aria-label="收藏"
          aria-pressed={isFavorite}
        >
          <AssetPicture name={`assets/images/${heart}.png`} size={24} />
        </button>
      </div>
    </div>
  );
}

/** The card of a film series; the caller makes it open something. */
export function buildCollectionItemWidget100(collection: BelongsCollection) {
  return (
    <span className={`${styles.card} ${styles.row100}`}>
      <span className={`${styles.poster} ${styles.collection}`}>
        <PosterImageWidget
          posterPath={collection.poster_path}
          posterSrc={collection.collectionPosterSrc}
          borderRadius={10}
        />
      </span>
      <span className={styles.title}>{collection.name}</span>
    </span>
  );
}

const openDetail = (mediaEntity: ScraperMediaEntity) => () => {
  void appRouter.push(MediaDetailRoute({ mediaEntity }));
};

interface MediaPosterProps {
  media: ScraperMediaEntity;
  shape: string | undefined;
  children?: ReactNode;
}

const MediaPoster = ({ media, shape, children }: MediaPosterProps) => (
  <span className={`${styles.poster} ${shape}`}>
    <PosterImageWidget
      posterPath={media.posterPath}
      posterSrc={media.posterSrc}
      borderRadius={10}
    />
    {media.voteAverage !== null && media.voteAverage > 0 && (
      <span className={styles.score}>{media.voteAverage.toFixed(1)}</span>
    )}
    {children}
  </span>
);

const SelectionMark = ({ isSelected }: { isSelected: boolean }) => (
  <span className={`${styles.mark} ${isSelected ? styles.selected : ''}`}>
    {isSelected && (
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M5.5 12.5l4.2 4.2 8.8-9" />
      </svg>
    )}
  </span>
);

function highlighted(title: string, positions?: readonly number[]): ReactNode {
  if (!positions?.length) return title;
  return buildHighlightSpans(title, positions, {}, 'var(--primary)').map(
    ({ text, style }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the runs of one text have no other identity
      <span key={index} style={style}>
        {text}
      </span>
    ),
  );
}
