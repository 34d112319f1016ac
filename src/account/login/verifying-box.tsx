import { dialogHost } from '../../ui/dialogs/dialog-host';
import { Spinner } from '../../ui/spinner';
import styles from './verifying-box.module.css';

/** Keeps the user from everything else while a login is under way; the answer closes it. */
export function showVerifyingBox(): () => void {
  const view = (
    <div className={styles.box}>
      <Spinner size={32} />
      正在验证...
    </div>
  );
  return dialogHost.show({ view, closeOnMask: false, closeOnBack: false });
}
