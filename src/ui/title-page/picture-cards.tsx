import CheckIcon from '@mui/icons-material/CheckRounded';
import type { Picture } from '../cards/card';
import { CachedImageWidget } from '../pictures/cached-image-widget';
import styles from './picture-cards.module.css';
import { TitleRow } from './title-page';

export interface PictureCard {
  readonly key: string;
  readonly name: string;
  readonly picture: Picture;
  readonly isChosen: boolean;
  readonly onTap: () => void;
}

/** Wide pictures of which one is chosen: the copies of a film. */
export const PictureCards = ({ cards }: { cards: readonly PictureCard[] }) => (
  <TitleRow>
    {cards.map(({ key, name, picture, isChosen, onTap }) => (
      <button
        type="button"
        key={key}
        className={styles.card}
        onClick={onTap}
        aria-pressed={isChosen}
      >
        <span className={styles.picture}>
          <CachedImageWidget
            imageUrl={picture.url}
            fallbackUrl={picture.fallbackUrl}
            httpHeaders={picture.headers}
            defaultAsset="assets/images/default_image.png"
          />
          {isChosen && <CheckIcon className={styles.check} />}
        </span>
        <span className={styles.name}>{name}</span>
      </button>
    ))}
  </TitleRow>
);
