import { dialogHost } from './dialog-host';
import styles from './dialogs.module.css';

/**
 * The modal box that pages show while they wait. Nothing closes it but its caller, on success and
 * on failure alike: with the answer of this call.
 */
export function showLoadingDialog(message: string): () => void {
  const view = <div className={styles.loading}>{message}</div>;
  return dialogHost.show({ view, closeOnMask: false, closeOnBack: false });
}
