import type { ReactNode } from 'react';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import type { Picture } from '../cards/card';
import { AssetPicture } from '../pictures/asset-picture';
import { CachedImageWidget } from '../pictures/cached-image-widget';
import styles from './title-header.module.css';

interface TitleHeaderProps {
  backdrop: Picture;
  /** It is there already when the page opens: blurred, it holds the place of the backdrop. */
  poster: Picture;
  onBack: () => void;
  /** Opens the page's menu. */
  onMore?: () => void;
  /** Over the lower end of the picture. */
  children?: ReactNode;
}

/** A wide picture that fades into the page. */
export const TitleHeader = ({ backdrop, poster, onBack, onMore, children }: TitleHeaderProps) => (
  <header className={styles.header}>
    <div className={styles.backdrop}>
      <AssetPicture name="assets/images/episode_default_bg.png" cover />
      {poster.url && (
        <div className={styles.blurred}>
          <CachedImageWidget imageUrl={poster.url} httpHeaders={poster.headers} {...nothing} />
        </div>
      )}
      <div>
        <CachedImageWidget
          imageUrl={backdrop.url}
          fallbackUrl={backdrop.fallbackUrl}
          httpHeaders={backdrop.headers}
          {...nothing}
        />
      </div>
    </div>
    <button type="button" className={styles.back} onClick={onBack} aria-label="返回">
      <BackIcon />
    </button>
    {onMore && (
      <button type="button" className={styles.more} onClick={onMore} aria-label="更多">
        <AssetPicture name="assets/images/ic_more.png" size={24} />
      </button>
    )}
    {children}
  </header>
);

/** Where a picture is missing, what lies below it shows. */
const nothing = { placeholderView: <i />, errorView: <i /> };

/** The title as its makers write it, or in plain letters. */
export const TitleLogo = ({ name, logoUrl }: { name: string; logoUrl: string | null }) => {
  const text = (
    <h1 className={styles.title} data-long={name.length > LONG || undefined}>
      {name}
    </h1>
  );
  return (
    <div className={styles.logo}>
      {logoUrl ? (
        <CachedImageWidget
          imageUrl={logoUrl}
          fit="contain"
          borderRadius={8}
          placeholderView={text}
          errorView={text}
        />
      ) : (
        text
      )}
    </div>
  );
};

/** More letters than this do not fit in two lines of the usual size. */
const LONG = 14;
