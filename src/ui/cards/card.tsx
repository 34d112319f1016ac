import type { ReactNode } from 'react';
import { CachedImageWidget } from '../pictures/cached-image-widget';
import { FileName } from '../pictures/file-name';
import type { Headers } from '../pictures/picture-loader';
import styles from './card.module.css';

/** A picture of any server, with what its server wants to see. */
export interface Picture {
  readonly url: string | null | undefined;
  /** Tried when the first address brings nothing. */
  readonly fallbackUrl?: string | null;
  readonly headers?: Headers;
  /** Stands there when there is no picture and nobody knows what the file shows. */
  readonly fileName?: string;
}

/**
 * "grid" and "cover" are as wide as their cell; the others stand in rows that move sideways. Covers
 * and squares belong to music.
 */
export type CardShape = 'grid' | 'poster' | 'series' | 'wide' | 'square' | 'cover';

const missing: Record<CardShape, string> = {
  grid: 'default_poster',
  poster: 'default_poster',
  series: 'default_poster',
  wide: 'ep_image',
  square: 'genre_music',
  cover: 'genre_music',
};

interface CardProps {
  shape: CardShape;
  picture: Picture;
  title: ReactNode;
  /** Without it the line below the title has no place. */
  subtitle?: string;
  /** In the corner of the picture. */
  score?: number | null;
  onTap?: () => void;
  /** Over the picture. */
  children?: ReactNode;
}

/** A picture with a name: films, series, collections, what a server or a music library holds. */
export const Card = ({ shape, picture, title, subtitle, score, onTap, children }: CardProps) => (
  <button type="button" className={`${styles.card} ${styles[shape]}`} onClick={onTap}>
    <span className={styles.picture}>
      {picture.fileName ? (
        <FileName>{picture.fileName}</FileName>
      ) : (
        <CachedImageWidget
          imageUrl={picture.url}
          fallbackUrl={picture.fallbackUrl}
          httpHeaders={picture.headers}
          defaultAsset={`assets/images/${missing[shape]}.png`}
        />
      )}
      {score ? <span className={styles.score}>{score.toFixed(1)}</span> : null}
      {children}
    </span>
    <span className={styles.title}>{title}</span>
    {subtitle !== undefined && <span className={styles.subtitle}>{subtitle}</span>}
  </button>
);
