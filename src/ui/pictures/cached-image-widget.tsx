import type { CSSProperties, ReactNode } from 'react';
import BrokenImageIcon from '~icons/ic/outline-broken-image';
import { AssetPicture } from './asset-picture';
import type { Headers } from './picture-loader';
import styles from './pictures.module.css';
import { usePicture } from './use-picture';

interface CachedImageProps {
  imageUrl?: string | null;
  /** Tried when the first address brings no picture. */
  fallbackUrl?: string | null;
  /** Without a size the picture fills its parent. */
  width?: number;
  height?: number;
  /** Without it the picture covers the whole frame. */
  fit?: CSSProperties['objectFit'];
  /** Shown while loading and when there is no picture. */
  defaultAsset?: string;
  placeholderView?: ReactNode;
  errorView?: ReactNode;
  httpHeaders?: Headers;
  borderRadius?: number | string;
}

/** These are drawn by the style sheet: a list in motion then makes no elements for them. */
const signs: Record<string, string | undefined> = {
  'assets/images/default_poster.png': styles.missingPoster,
  'assets/images/ep_image.png': styles.missingScene,
};

/** A picture of another server, with something in its place until it is there. */
export function CachedImageWidget(props: CachedImageProps) {
  const { imageUrl, fallbackUrl, width, height, fit, borderRadius } = props;
  const { picture, failed, fadesIn, lost } = usePicture(imageUrl, fallbackUrl, props.httpHeaders);
  const substitute = picture ? null : failed ? props.errorView : props.placeholderView;
  const asset = picture || substitute ? null : missingAsset(props, failed);
  const sign = asset && signs[asset];
  const hasOwnShape = (width ?? height ?? borderRadius) !== undefined;
  return (
    <div
      className={sign ? `${styles.frame} ${sign}` : styles.frame}
      style={hasOwnShape ? { width, height, borderRadius } : undefined}
    >
      {picture && (
        <img
          // Another picture must not begin with the pixels of the last one.
          key={picture.src}
          className={fadesIn ? styles.fadesIn : undefined}
          src={picture.src}
          style={fit && { objectFit: fit }}
          alt=""
          draggable={false}
          decoding="async"
          onError={lost}
        />
      )}
      {substitute}
      {asset && !sign && <AssetPicture name={asset} />}
      {!picture && !substitute && !asset && (
        <BrokenImageIcon
          className={styles.broken}
          style={{ fontSize: width && height ? (width + height) / 8 : 32 }}
        />
      )}
    </div>
  );
}

/** Null for a picture that is broken, where nothing else was asked for. */
function missingAsset({ defaultAsset, width, height }: CachedImageProps, failed: boolean) {
  if (defaultAsset || failed) return defaultAsset ?? null;
  const isWide = width && height && width > height;
  return isWide ? 'assets/images/ep_image.png' : 'assets/images/default_poster.png';
}
