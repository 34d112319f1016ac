import { Spinner } from '../spinner';
import { dialogHost } from './dialog-host';
import styles from './dialogs.module.css';

/**
 * Covers the page; closed with the answer of this call. Without a text it only turns, and quick work
 * never shows it. `onLeave`: the user may close it, too, and this hears of every end.
 */
export function showLoadingBox(text: string | null, onLeave?: () => void): () => void {
  const view =
    text === null ? (
      <div className={styles.turning}>
        <Spinner size={36} />
      </div>
    ) : (
      <div className={styles.loading}>{text}</div>
    );
  const mayLeave = onLeave !== undefined;
  return dialogHost.show({
    view,
    closeOnMask: mayLeave,
    closeOnBack: mayLeave,
    appearsLate: text === null,
    onClosed: onLeave,
  });
}
