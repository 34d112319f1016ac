import type { ReactNode } from 'react';
import { onLongPress } from '../long-press';
import { AssetPicture } from '../pictures/asset-picture';
import styles from './played-row.module.css';

interface PlayedRowProps {
  picture: ReactNode;
  /** How much of it was seen, from 0 to 1. */
  share: number;
  title: string;
  line?: string;
  /** When that was. */
  age: string;
  onTap: () => void;
  onHold: () => void;
  /** At the right end. */
  children?: ReactNode;
}

/** Something that was played, with how far the user came. */
export const PlayedRow = (props: PlayedRowProps) => (
  <button
    type="button"
    className={styles.entry}
    onClick={props.onTap}
    {...onLongPress(props.onHold)}
  >
    <span className={styles.picture}>
      {props.picture}
      <i style={{ scale: `${props.share} 1` }} />
    </span>
    <span className={styles.texts}>
      <span className={styles.name}>{props.title}</span>
      {props.line !== undefined && <span>{props.line}</span>}
      <span className={styles.age}>
        <AssetPicture name="assets/images/Icon_time.png" size={14} />
        {props.age}
      </span>
    </span>
    {props.children}
  </button>
);
