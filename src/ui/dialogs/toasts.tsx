import { observer } from 'mobx-react-lite';
import { AssetPicture } from '../pictures/asset-picture';
import { dialogHost, type ToastKind } from './dialog-host';
import styles from './dialogs.module.css';

const icons: Record<ToastKind, string> = {
  success: 'assets/images/icon_success_big.png',
  notice: 'assets/images/icon_reminder_big.png',
  warning: 'assets/images/icon_reminder_warring.png',
};

/** The body of the app's toasts: an icon and a message on glass. */
const BaseMessageWidget = ({ text, kind }: { text: string; kind: ToastKind }) => (
  <div className={styles.toast} role="status">
    <AssetPicture name={icons[kind]} />
    <span>{text}</span>
  </div>
);

export const Toasts = observer(() =>
  (['top', 'center', 'bottom'] as const).map((align) => {
    const toasts = dialogHost.toasts.filter((toast) => toast.align === align);
    if (toasts.length === 0) return null;
    return (
      <div key={align} className={styles.toasts} data-align={align}>
        {toasts.map((toast) => (
          <BaseMessageWidget key={toast.id} {...toast} />
        ))}
      </div>
    );
  }),
);

export const SimpleToasts = observer(() => {
  const { simpleToast } = dialogHost;
  if (!simpleToast) return null;
  return (
    <div className={styles.toasts} data-align="center">
      <div key={simpleToast.id} className={styles.simple} role="status">
        {simpleToast.text}
      </div>
    </div>
  );
});
