import type { CSSProperties, ReactNode } from 'react';
import { fileDrawings } from './file-drawings';
import { pictureDrawings } from './picture-drawings';
import { toastDrawings } from './toast-drawings';

/** All drawings by the name that texts, settings and database rows use for them. */
const drawings: Record<string, ReactNode> = {
  ...toastDrawings,
  ...fileDrawings,
  ...pictureDrawings,
};

/** Draws an asset of the app. Every drawing is an SVG on a 24 grid and takes its size from CSS. */
export function AssetPicture({
  name,
  size,
  className,
  style,
}: {
  name: string;
  size?: number;
  className?: string;
  style?: CSSProperties;
}) {
  return (
    <svg
      className={className}
      viewBox="0 0 24 24"
      width={size}
      height={size}
      style={style}
      aria-hidden="true"
    >
      {drawings[name]}
    </svg>
  );
}

export function hasAssetPicture(name: string): boolean {
  return name in drawings;
}
