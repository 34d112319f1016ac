/*
 * Draws the messages that `dialogHost` holds. `Toasts` sorts the list into three places on the
 * screen and gives each occupied place a box of its own; `SimpleToasts` shows the single plain
 * text in the middle. Both are observers, so they draw again when `dialogHost` changes, and
 * nothing here adds or removes a message.
 */
import { observer } from 'mobx-react-lite';
import { appRouter } from '../../app/navigator';
import { AssetPicture } from '../pictures/asset-picture';
import { windowSize } from '../window-size';
import { dialogHost, type Toast, type ToastKind } from './dialog-host';
import styles from './dialogs.module.css';
import { floatingBar } from './floating-bar';

/** Between a toast and what it keeps clear of. */
const GAP = 8;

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
    // Filtered by where a toast ends up, not by what it asked for, so one moved to the top shares
    // a box with those already there.
    const toasts = dialogHost.toasts.filter((toast) => placeOf(toast) === align);
    if (toasts.length === 0) return null;
    const style = align === 'bottom' ? { paddingBottom: heightOfBar() } : undefined;
    return (
      <div key={align} className={styles.toasts} data-align={align} style={style}>
        {toasts.map((toast) => (
          <BaseMessageWidget key={toast.id} {...toast} />
        ))}
      </div>
    );
  }),
);

/**
 * Only toasts for the bottom ever move; without a top page they stay where they are.
 */
const placeOf = ({ align }: Toast) =>
  align === 'bottom' && appRouter.topPage?.page?.hasControlsBelow ? 'top' : align;

/** Up to where a bar covers the lower half of the screen, if one does. */
function heightOfBar(): number | undefined {
  // Without a bar this is 0, which fails the test below and leaves the padding to the stylesheet.
  const top = floatingBar.element?.getBoundingClientRect().top ?? 0;
  const { height } = windowSize();
  // In a window 800 high with a bar from 740, the padding is 800 - 740 + 8 = 68. A bar that starts
  // in the upper half adds none.
  return top > height / 2 ? height - top + GAP : undefined;
}

/**
 * Keyed by id, so the next text gets a fresh element even if it reads the same.
 */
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
