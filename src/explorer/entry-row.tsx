/*
 * Draws one row of the file list: a button that taps the entry and, while selecting, a checkbox
 * beside it that toggles its mark. The row is memoized, so its parent redraws it only when a prop
 * differs by identity, and the list works out the changing parts and passes them in.
 */
import { memo } from 'react';
import ChevronRight from '~icons/ic/round-chevron-right';
import { FileUtils } from '../base/file-utils';
import type { SourceEntry } from '../sources/source-driver';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { Spinner } from '../ui/spinner';
import styles from './entry-list.module.css';
import type { FileExplorerState } from './file-explorer-state';
import type { RowCaption } from './row-captions';

interface EntryRowProps {
  entry: SourceEntry;
  /**
   * The same object from one render to the next, so a change inside it does not redraw the row by
   * itself.
   */
  state: FileExplorerState;
  /**
   * Compared by reference: a new object with the same texts would redraw the row.
   */
  caption: RowCaption;
  /** It was tapped and is being listed. */
  isEntering: boolean;
  /**
   * The list passes false while nothing is being selected.
   */
  isSelected: boolean;
}

/** Observes nothing itself: thousands of rows pass by in a fling. */
export const EntryRow = memo(({ entry, state, caption, isEntering, isSelected }: EntryRowProps) => (
  <div className={styles.row}>
    <button type="button" className={styles.entry} onClick={() => state.tap(entry)}>
      <AssetPicture name={FileUtils.getFileAssetIcon(entry.name, entry.isDirectory)} size={40} />
      <span className={styles.texts}>
        <span className={styles.name}>{entry.name}</span>
        <span className={styles.caption}>
          <span>{state.tipsOf(entry)}</span>
          {caption.organised && <em> （已整理）</em>}
          {caption.watched && <em> · {caption.watched}</em>}
        </span>
      </span>
      {isEntering ? (
        <Spinner size={20} />
      ) : (
        entry.isDirectory && !state.isSelecting && <ChevronRight className={styles.chevron} />
      )}
    </button>
    {state.isSelecting && (
      <button
        type="button"
        role="checkbox"
        className={styles.checkbox}
        aria-checked={isSelected}
        aria-label={entry.name}
        onClick={() => state.toggle(entry)}
      >
        <svg viewBox="0 0 24 24" width="22" height="22" aria-hidden="true">
          <circle cx="12" cy="12" r="10" />
          <path d="M7.5 12.4l3.1 3.1 6-6.6" />
        </svg>
      </button>
    )}
  </div>
));
