import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import { observer } from 'mobx-react-lite';
import { FileUtils } from '../base/file-utils';
import type { SourceEntry } from '../sources/source-driver';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { Spinner } from '../ui/spinner';
import styles from './entry-list.module.css';
import type { FileExplorerState } from './file-explorer-state';

interface Props {
  entry: SourceEntry;
  state: FileExplorerState;
}

export const EntryRow = observer(({ entry, state }: Props) => {
  const { organised, watched } = state.captions.of(state.keyOf(entry));
  return (
    <div className={styles.row}>
      <button type="button" className={styles.entry} onClick={() => state.tap(entry)}>
        <AssetPicture name={FileUtils.getFileAssetIcon(entry.name, entry.isDirectory)} size={40} />
        <span className={styles.texts}>
          <span className={styles.name}>{entry.name}</span>
          <span className={styles.caption}>
            <span>{state.tipsOf(entry)}</span>
            {organised && <em> （已整理）</em>}
            {watched && <em> · {watched}</em>}
          </span>
        </span>
        {state.cubit.isEntering(entry.id) ? (
          <Spinner size={20} />
        ) : (
          entry.isDirectory && !state.isSelecting && chevron
        )}
      </button>
      {state.isSelecting && <Checkbox entry={entry} state={state} />}
    </div>
  );
});

/** One element for all rows: rows come and go while the list flies by. */
const chevron = <ChevronRight className={styles.chevron} />;

const Checkbox = observer(({ entry, state }: Props) => (
  <button
    type="button"
    role="checkbox"
    className={styles.checkbox}
    aria-checked={state.isSelected(entry)}
    aria-label={entry.name}
    onClick={() => state.toggle(entry)}
  >
    <svg viewBox="0 0 24 24" width="22" height="22" aria-hidden="true">
      <circle cx="12" cy="12" r="10" />
      <path d="M7.5 12.4l3.1 3.1 6-6.6" />
    </svg>
  </button>
));
