import type { ReactNode } from 'react';
import PlayIcon from '~icons/ic/round-play-arrow';
import { AssetPicture } from '../pictures/asset-picture';
import { Spinner } from '../spinner';
import styles from './action-row.module.css';

/** The heart, and the play button in what is left of the line. */
export const ActionRow = ({ children }: { children: ReactNode }) => (
  <div className={styles.row}>{children}</div>
);

interface FavoriteButtonProps {
  isFavorite: boolean;
  /** Somebody is still being asked; a tap does nothing. */
  isBusy?: boolean;
  label: string;
  onTap: () => void;
}

export const FavoriteButton = ({ isFavorite, isBusy, label, onTap }: FavoriteButtonProps) => (
  <button
    type="button"
    className={styles.favorite}
    onClick={onTap}
    disabled={isBusy}
    aria-pressed={isFavorite}
  >
    {isBusy ? (
      <Spinner size={18} />
    ) : (
      <AssetPicture
        name={`assets/images/ic_like_${isFavorite ? 'check' : 'uncheck'}.png`}
        size={20}
      />
    )}
    {label}
  </button>
);

interface PlayButtonProps {
  /** Where playing goes on; null: it begins. */
  progress: string | null;
  onTap: () => void;
}

export const PlayButton = ({ progress, onTap }: PlayButtonProps) => (
  <button type="button" className={styles.play} onClick={onTap}>
    <PlayIcon />
    {progress === null ? '播放' : '续播'}
    {progress !== null && <small>{progress}</small>}
  </button>
);
