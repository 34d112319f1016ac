/*
 * Both components hand their work to CachedImageWidget: the row's own address goes first, and the
 * metadata path becomes the fallback address, in size w500 for posters and w1280 for backdrops.
 * Without a path the fallback is null.
 */
import type { CSSProperties } from 'react';
import { CachedImageWidget } from './cached-image-widget';
import { tmdbImageUrl } from './picture-services';

interface PosterImageProps {
  /** A picture path of the metadata service; tried when `posterSrc` fails. */
  posterPath?: string | null;
  /** The row's own address. Without one the default poster shows. */
  posterSrc?: string | null;
  width?: number;
  height?: number;
  borderRadius?: number | string;
  fit?: CSSProperties['objectFit'];
  defaultAsset?: string;
}

/**
 * The defaults replace undefined only, so a borderRadius of 0 keeps its square corners.
 */
export function PosterImageWidget({
  posterPath,
  posterSrc,
  borderRadius = 8,
  defaultAsset = 'assets/images/default_poster.png',
  ...shape
}: PosterImageProps) {
  return (
    <CachedImageWidget
      {...shape}
      imageUrl={posterSrc}
      fallbackUrl={tmdbImageUrl(posterPath, 'w500')}
      {...{ borderRadius, defaultAsset }}
    />
  );
}

interface BackdropImageProps {
  backdropPath?: string | null;
  backdropSrc?: string | null;
  width?: number;
  height?: number;
  defaultAsset?: string;
}

/**
 * No radius or fit is passed on here, so CachedImageWidget decides both.
 */
export function BackdropImageWidget({
  backdropPath,
  backdropSrc,
  defaultAsset = 'assets/images/ep_image.png',
  ...size
}: BackdropImageProps) {
  return (
    <CachedImageWidget
      {...size}
      imageUrl={backdropSrc}
      fallbackUrl={tmdbImageUrl(backdropPath, 'w1280')}
      defaultAsset={defaultAsset}
    />
  );
}
