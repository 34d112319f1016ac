import BackIcon from '@mui/icons-material/ArrowBackIosNewRounded';
import { observer } from 'mobx-react-lite';
import { inBackground } from '../base/in-background';
import { detailTitle } from '../database/title-names';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { CachedImageWidget } from '../ui/pictures/cached-image-widget';
import { tmdbImageUrl } from '../ui/pictures/picture-services';
import type { DetailPage } from './detail-actions';
import styles from './detail-header.module.css';
import type { MediaDetailState } from './media-detail-state';

/** The backdrop, which fades into the page, and the title over its lower end. */
export const DetailHeader = observer(({ page: { state, actions } }: { page: DetailPage }) => (
  <header className={styles.header}>
    <Backdrop state={state} />
    <button type="button" className={styles.back} onClick={actions.close} aria-label="返回">
      <BackIcon />
    </button>
    <button
      type="button"
      className={styles.more}
      onClick={() => inBackground(actions.openMenu())}
      aria-label="更多"
    >
      <AssetPicture name="assets/images/ic_more.png" size={24} />
    </button>
    <MediaLogo state={state} />
  </header>
));

/** Where a picture is missing, what lies below it shows. */
const nothing = { placeholderView: <i />, errorView: <i /> };

/** The poster is there already when the page opens: blurred, it holds the place of the backdrop. */
const Backdrop = observer(({ state: { media, title } }: { state: MediaDetailState }) => (
  <div className={styles.backdrop}>
    <AssetPicture name="assets/images/episode_default_bg.png" cover />
    {media.posterSrc && (
      <div className={styles.blurred}>
        <CachedImageWidget imageUrl={media.posterSrc} {...nothing} />
      </div>
    )}
    <div>
      <CachedImageWidget
        imageUrl={media.backdropSrc || title.mediaInfo?.backdropSrc}
        fallbackUrl={tmdbImageUrl(media.posterPath, 'w500')}
        {...nothing}
      />
    </div>
  </div>
));

const MediaLogo = observer(({ state: { media, title } }: { state: MediaDetailState }) => {
  const name = detailTitle(media);
  const text = (
    <h1 className={styles.title} data-long={name.length > LONG || undefined}>
      {name}
    </h1>
  );
  return (
    <div className={styles.logo}>
      {title.logoUrl ? (
        <CachedImageWidget
          imageUrl={title.logoUrl}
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
});

/** More letters than this do not fit in two lines of the usual size. */
const LONG = 14;
