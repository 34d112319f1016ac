/*
 * Draws one button for each copy of a film and marks the copy whose path is that of the played
 * file. The row holds no choice of its own: a tap hands the index to the page's actions, and as an
 * observer the row is drawn again when the state it reads changes.
 */
import CheckIcon from '@mui/icons-material/CheckRounded';
import { observer } from 'mobx-react-lite';
import { inBackground } from '../base/in-background';
import { CachedImageWidget } from '../ui/pictures/cached-image-widget';
import { sideways } from '../ui/sideways';
import type { DetailPage } from './detail-actions';
import { isFilm } from './detail-texts';
import pageStyles from './media-detail-page.module.css';
import { getMovieVersionName } from './version-names';
import styles from './version-row.module.css';

/** The copies of a film, when there are several. */
export const VersionRow = observer(({ page: { state, actions } }: { page: DetailPage }) => {
  // A tap passes on the position in this very list, so sorting or filtering it here would make the
  // index point to another copy.
  const versions = state.movieVersionList;
  // A series, or a film with a single copy, gets no section at all, not even the heading.
  if (!isFilm(state.media) || versions.length < 2) return null;
  return (
    <section className={pageStyles.section}>
      <h2 className={styles.head}>
        多版本 <small>共{versions.length}个版本</small>
      </h2>
      <div className={pageStyles.row} {...sideways}>
        {versions.map((version, index) => (
          <button
            type="button"
            key={version.path}
            className={styles.version}
            onClick={() => inBackground(actions.chooseVersion(index))}
            aria-pressed={version.path === state.playedFile.path}
          >
            <span className={styles.poster}>
              <CachedImageWidget
                imageUrl={version.posterSrc}
                defaultAsset="assets/images/default_image.png"
              />
              {version.path === state.playedFile.path && <CheckIcon className={styles.check} />}
            </span>
            <span className={styles.name}>{getMovieVersionName(version, versions)}</span>
          </button>
        ))}
      </div>
    </section>
  );
});
