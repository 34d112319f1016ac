import ErrorOutline from '~icons/ic/round-error-outline';
import Refresh from '~icons/ic/round-refresh';
import styles from './file-explorer.module.css';
import type { FileExplorerState } from './file-explorer-state';

/** In the place of the list when there is nothing to show but the failure. */
export const FailureView = ({ state }: { state: FileExplorerState }) => (
  <div className={styles.middle}>
    <ErrorOutline className={styles.failureIcon} />
    <p className={styles.failureText}>{state.failureText}</p>
    <button type="button" className={styles.retry} onClick={() => void state.cubit.loadFiles()}>
      <Refresh />
      请重试
    </button>
  </div>
);
