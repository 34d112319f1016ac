/*
 * Draws the facts about a title from what `MediaDetailState` holds at the moment. As an observer
 * it is drawn again when a field it has read changes, so ratings, genres and tags appear as they
 * arrive. A row without a title key gets no ratings line, and the line of genres and tags is left
 * out while both are empty.
 */
import { observer } from 'mobx-react-lite';
import { titleKeyOf } from '../database/title-key';
import { Gaps } from '../ui/gaps';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { sideways } from '../ui/sideways';
import { getDateStr, getEpisodeCountStr, getRatingItems } from './detail-texts';
import styles from './info-block.module.css';
import type { MediaDetailState } from './media-detail-state';

/** Ratings, date and count, genres and what the file is made of: a centred line for each. */
export const InfoBlock = observer(({ state }: { state: MediaDetailState }) => {
  const { media, title, tags, episodes } = state;
  const ratings = getRatingItems(title.mediaRating);
  const genres = (title.mediaInfo?.genres ?? []).map(({ name }) => name).join('/');
  // The chosen season may be another row than the opened one; without a chosen season the opened
  // row's own number counts.
  const season = (episodes.currentSeasonMedia ?? media).season;
  // Null means not searched yet; 0 means searched and nothing found.
  const found = episodes.isSearched ? episodes.availableEpisodes.length : null;
  const count = getEpisodeCountStr(media, title.mediaInfo, { found, season });
  return (
    <div className={styles.block}>
      {titleKeyOf(media) && (
        <div className={styles.ratings}>
          {ratings.map(({ icon, value }) => (
            <span key={icon}>
              <AssetPicture name={icon} size={16} />
              {value}
            </span>
          ))}
        </div>
      )}
      <div className={styles.line}>
        <span>{getDateStr(media, title.mediaInfo)}</span>
        {count && Gaps.H_line}
        {count && <span>{count}</span>}
      </div>
      {(genres !== '' || tags.length > 0) && (
        <div className={styles.scroll} {...sideways}>
          <div className={styles.line}>
            {genres && <span>{genres}</span>}
            {genres && tags.length > 0 && Gaps.H_line}
            {tags.map((tag) => (
              <span key={tag} className={styles.tag}>
                {tag}
              </span>
            ))}
          </div>
        </div>
      )}
    </div>
  );
});
