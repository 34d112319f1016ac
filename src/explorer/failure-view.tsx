import ErrorOutline from '@mui/icons-material/ErrorOutlineRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import Button from '@mui/material/Button';
import styles from './file-explorer.module.css';
import type { FileExplorerState } from './file-explorer-state';

/** In the place of the list when there is nothing to show but the failure. */
export const FailureView = ({ state }: { state: FileExplorerState }) => (
  <div className={styles.middle}>
    <ErrorOutline className={styles.failureIcon} />
    <p className={styles.failureText}>{state.failureText}</p>
    <Button
      variant="contained"
      startIcon={<Refresh />}
      onClick={() => void state.cubit.loadFiles()}
    >
      请重试
    </Button>
  </div>
);
