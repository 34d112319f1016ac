/*
 * Draws the two buttons of a title's page, play and favourite. Both read from `page` what they
 * show and hand a tap to `page.actions`; as observers they draw again when something observable
 * they have read changes.
 */
import PlayIcon from '@mui/icons-material/PlayArrowRounded';
import { observer } from 'mobx-react-lite';
import { AssetPicture } from '../ui/pictures/asset-picture';
import styles from './action-row.module.css';
import type { DetailPage } from './detail-actions';
import { getProgressText } from './play-choice';

export const ActionRow = observer(({ page }: { page: DetailPage }) => {
  const { media, history } = page.state;
  // Null is the only sign of a fresh start: any text turns the label to resuming and stands beside
  // it.
  const progress = getProgressText(media, history);
  return (
    <div className={styles.row}>
      <FavoriteButton page={page} />
      <button type="button" className={styles.play} onClick={() => void page.actions.play()}>
        <PlayIcon />
        {progress === null ? '播放' : '续播'}
        {progress !== null && <small>{progress}</small>}
      </button>
    </div>
  );
});

const FavoriteButton = observer(({ page }: { page: DetailPage }) => {
  // Picture, label and `aria-pressed` all follow this one answer; the label names what a tap will
  // do.
  const isFavorite = page.favorites.isFavorite(page.state.media.path);
  return (
    <button
      type="button"
      className={styles.favorite}
      onClick={() => void page.actions.toggleFavorite()}
      aria-pressed={isFavorite}
    >
      <AssetPicture
        name={`assets/images/ic_like_${isFavorite ? 'check' : 'uncheck'}.png`}
        size={20}
      />
      {isFavorite ? '取消' : '收藏'}
    </button>
  );
});
