import BrokenImageIcon from '@mui/icons-material/BrokenImageOutlined';
import type { CSSProperties, ReactNode } from 'react';
import { AssetPicture } from './asset-picture';
import type { Headers } from './picture-loader';
import styles from './pictures.module.css';
import { usePicture } from './use-picture';

export interface CachedImageProps {
  imageUrl?: string | null;
  /** Tried when the first address brings no picture. */
  fallbackUrl?: string | null;
  /** Without a size the picture fills its parent. */
  width?: number;
  height?: number;
  fit?: CSSProperties['objectFit'];
  /** Shown while loading and when there is no picture. */
  defaultAsset?: string;
  placeholderView?: ReactNode;
  errorView?: ReactNode;
  httpHeaders?: Headers;
  borderRadius?: number | string;
}

/** A picture of another server, with something in its place until it is there. */
export function CachedImageWidget(props: CachedImageProps) {
  const { imageUrl, fallbackUrl, width, height, fit = 'cover', borderRadius } = props;
  const { picture, failed, fadesIn, lost } = usePicture(imageUrl, fallbackUrl, props.httpHeaders);
  return (
    <div className={styles.frame} style={{ width, height, borderRadius }}>
      {picture ? (
        <img
          // Another picture must not begin with the pixels of the last one.
          key={picture.src}
          className={fadesIn ? styles.fadesIn : undefined}
          src={picture.src}
          style={{ objectFit: fit }}
          alt=""
          draggable={false}
          decoding="async"
          onError={lost}
        />
      ) : (
        (failed ? props.errorView : props.placeholderView) || (
          <Substitute {...props} {...{ failed }} />
        )
      )}
    </div>
  );
}

function Substitute({
  defaultAsset,
  width,
  height,
  failed,
}: CachedImageProps & { failed: boolean }) {
  if (defaultAsset) return <AssetPicture name={defaultAsset} />;
  if (failed) {
    const size = width && height ? (width + height) / 8 : 32;
    return <BrokenImageIcon className={styles.broken} style={{ fontSize: size }} />;
  }
  const isWide = width && height && width > height;
  return (
    <AssetPicture
      name={isWide ? 'assets/images/ep_image.png' : 'assets/images/default_poster.png'}
    />
  );
}
