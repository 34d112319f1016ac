import { type CSSProperties, memo, type ReactNode } from 'react';
import { accountDrawings } from './account-drawings';
import { detailDrawings } from './detail-drawings';
import { fileDrawings } from './file-drawings';
import { genreDrawings } from './genre-drawings';
import { homeDrawings } from './home-drawings';
import { mineDrawings } from './mine-drawings';
import { musicDrawings } from './music-drawings';
import { permissionDrawings } from './permission-drawings';
import { pictureDrawings } from './picture-drawings';
import { settingDrawings } from './setting-drawings';
import { sourceDrawings } from './source-drawings';
import { tabDrawings } from './tab-drawings';
import { toastDrawings } from './toast-drawings';

/** All drawings by the name that texts, settings and database rows use for them. */
const drawings: Record<string, ReactNode> = {
  ...accountDrawings,
  ...toastDrawings,
  ...fileDrawings,
  ...pictureDrawings,
  ...permissionDrawings,
  ...sourceDrawings,
  ...settingDrawings,
  ...genreDrawings,
  ...homeDrawings,
  ...detailDrawings,
  ...tabDrawings,
  ...musicDrawings,
  ...mineDrawings,
};

interface AssetPictureProps {
  name: string;
  size?: number;
  /** Fills a frame that is no square and loses its edges, instead of standing whole in the middle. */
  cover?: boolean;
  className?: string;
  style?: CSSProperties;
}

/** Draws an asset of the app. Every drawing is an SVG on a 24 grid and takes its size from CSS. */
export const AssetPicture = memo((props: AssetPictureProps) => {
  const { name, size, cover = false, className, style } = props;
  return (
    <svg
      className={className}
      viewBox="0 0 24 24"
      preserveAspectRatio={cover ? 'xMidYMid slice' : undefined}
      width={size}
      height={size}
      style={style}
      aria-hidden="true"
    >
      {drawings[name]}
    </svg>
  );
});

export function hasAssetPicture(name: string): boolean {
  return name in drawings;
}
