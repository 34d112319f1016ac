import { Spinner } from '../spinner';
import { dialogHost } from './dialog-host';
import styles from './loading-overlay.module.css';

/**
 * Covers the page while something short is awaited. Closed with the answer of this call, on success
 * and on failure alike. `delay`: quick answers then never show it.
 */
export function showLoadingOverlay({ delay = 0 } = {}): () => void {
  const show = () =>
    dialogHost.show({
      view: (
        <div className={styles.box}>
          <Spinner size={36} />
        </div>
      ),
      closeOnMask: false,
      closeOnBack: false,
    });
  if (delay === 0) return show();
  let close = () => {};
  const timer = setTimeout(() => {
    close = show();
  }, delay);
  return () => {
    clearTimeout(timer);
    close();
  };
}
