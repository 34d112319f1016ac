import type { ReactNode } from 'react';
import { appRouter } from '../../app/navigator';
import type { BelongsCollection } from '../../backend/title-lookup';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { cardTitle, unknownFileName } from '../../database/library/title-names';
import { MediaDetailRoute } from '../../routes/routes';
import { Card, type Picture } from '../../ui/cards/card';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import { tmdbImageUrl } from '../../ui/pictures/picture-services';
import { SelectionMark } from '../../ui/selection-mark';
import { buildHighlightSpans, cardSubtitle, cardYear } from './card-texts';
import styles from './media-cards.module.css';

/** How the library's rows look as cards, on all of its pages. */

interface Posters {
  readonly posterSrc?: string | null;
  readonly posterPath?: string | null;
}

/** A row without an address of its own has no poster, whatever the metadata service has. */
export function posterOf(media: Posters | null | undefined): Picture {
  return { url: media?.posterSrc, fallbackUrl: tmdbImageUrl(media?.posterPath, 'w500') };
}

/** What a library row's card shows. */
export const pictureOf = (media: ScraperMediaEntity): Picture => ({
  ...posterOf(media),
  fileName: unknownFileName(media),
});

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
    <Card
      shape="grid"
      picture={pictureOf(media)}
      score={media.voteAverage}
      title={highlighted(cardTitle(media), options.highlightIndices)}
      subtitle={cardSubtitle(media)}
      onTap={tap}
    >
      {isAddMode && (
        <span className={styles.corner}>
          <SelectionMark isSelected={isSelected} />
        </span>
      )}
    </Card>
  );
}

/** A card of fixed width for rows that scroll sideways. It takes the colour of the text around it. */
export const buildMediaItemWidget100 = (media: ScraperMediaEntity) => (
  <Card
    key={media.path}
    shape="poster"
    picture={pictureOf(media)}
    score={media.voteAverage}
    title={cardTitle(media)}
    subtitle={cardSubtitle(media)}
    onTap={openDetail(media)}
  />
);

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
      <Card
        shape="grid"
        picture={pictureOf(media)}
        score={media.voteAverage}
        title={cardTitle(media)}
        subtitle={cardYear(media)}
        onTap={onTap}
      />
      <div className={styles.overPoster}>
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

/** The card of a film series. */
export const buildCollectionItemWidget100 = (
  { poster_path, collectionPosterSrc, name }: BelongsCollection,
  onTap: () => void,
) => (
  <Card
    shape="series"
    picture={posterOf({ posterPath: poster_path, posterSrc: collectionPosterSrc })}
    title={name}
    onTap={onTap}
  />
);

const openDetail = (mediaEntity: ScraperMediaEntity) => () => {
  void appRouter.push(MediaDetailRoute({ mediaEntity }));
};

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
