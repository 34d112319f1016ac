import type { CSSProperties, ReactNode } from 'react';
import More from '~icons/ic/round-more-horiz';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import styles from './music-track-item-widget.module.css';
import { resolveMusicTrackCover } from './song-cover';
import { SongCover } from './song-cover-picture';
import { titleOf } from './song-texts';

interface MusicTrackItemProps {
  track: ScraperMusicEntity;
  /** Without it the title stands alone in the middle. */
  subtitle: string;
  onTap?: () => void;
  /** Between cover and texts: a number, or a second picture. */
  afterCover?: ReactNode;
  /** What can be done with the song. */
  trailing: ReactNode;
  insets: CSSProperties['padding'];
  /** Parts it from the song above. */
  hasLine?: boolean;
  titleStyle?: CSSProperties;
  subtitleStyle?: CSSProperties;
}

/** A song in any list of songs. */
export const MusicTrackItemWidget = (props: MusicTrackItemProps) => (
  <div
    className={props.hasLine ? `${styles.row} ${styles.parted}` : styles.row}
    style={{ padding: props.insets }}
  >
    <button type="button" className={styles.song} onClick={props.onTap}>
      <SongCover cover={resolveMusicTrackCover(props.track)} size={50} />
      <span className={styles.gap} />
      {props.afterCover && <span className={styles.after}>{props.afterCover}</span>}
      <span className={styles.texts}>
        <span className={styles.title} style={props.titleStyle}>
          {titleOf(props.track)}
        </span>
        {props.subtitle && (
          <span className={styles.subtitle} style={props.subtitleStyle}>
            {props.subtitle}
          </span>
        )}
      </span>
    </button>
    {props.trailing}
  </div>
);

/** At the end of a row: what else can be done with the song. */
export const MoreButton = ({ onTap }: { onTap: (button: HTMLElement) => void }) => (
  <button
    type="button"
    className={styles.more}
    aria-label="更多"
    onClick={(event) => onTap(event.currentTarget)}
  >
    <More />
  </button>
);
