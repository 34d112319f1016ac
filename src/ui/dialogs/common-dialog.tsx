import { dialogHost } from './dialog-host';
import styles from './dialogs.module.css';

interface CommonDialogProps {
  title: string;
  content: string;
  cancelText: string;
  confirmText: string;
  onCancel?: () => void;
  onConfirm: () => void;
  confirmTextColor?: string;
}

/** The app's one question card. It closes itself before the answer's action runs. */
export function CommonDialog(props: CommonDialogProps) {
  const answer = (run?: () => void) => () => {
    dialogHost.dismiss();
    run?.();
  };
  return (
    <div className={styles.card}>
      <h2 className={styles.title}>{props.title}</h2>
      <div className={styles.message}>{props.content}</div>
      <div className={styles.buttons}>
        <button type="button" onClick={answer(props.onCancel)}>
          {props.cancelText}
        </button>
        <button
          type="button"
          onClick={answer(props.onConfirm)}
          style={{ color: props.confirmTextColor ?? 'var(--primary)' }}
        >
          {props.confirmText}
        </button>
      </div>
    </div>
  );
}

interface CommonDialogOptions {
  confirmText?: string;
  confirmTextColor?: string;
  cancelText?: string;
  /** Where a no does something, too, only an answer closes the dialog. */
  onCancel?: () => void;
}

/** Asks; only a tap on the confirm button runs the action. */
export function showCommonDialog(
  content: string,
  onConfirm: () => void,
  title: string,
  {
    confirmText = '确认',
    cancelText = '取消',
    confirmTextColor,
    onCancel,
  }: CommonDialogOptions = {},
): void {
  const view = (
    <CommonDialog
      {...{ title, content, confirmText, confirmTextColor, cancelText, onConfirm, onCancel }}
    />
  );
  dialogHost.show({ view, closeOnMask: !onCancel, closeOnBack: !onCancel });
}
