/*
 * Shows a title, a text and one button; `onClosed` runs once however the card goes: by the button,
 * a tap outside, the back key or the end of its page.
 */
import { dialogHost } from './dialog-host';
import styles from './dialogs.module.css';

/** Says something that needs no decision. */
export function showAlertDialog(title: string, content: string, onClosed?: () => void): void {
  dialogHost.show({
    onClosed,
    view: (
      <div className={styles.card}>
        <h2 className={styles.title}>{title}</h2>
        <div className={styles.message}>{content}</div>
        <div className={styles.buttons}>
          <button type="button" onClick={() => dialogHost.dismiss()}>
            确定
          </button>
        </div>
      </div>
    ),
  });
}
