/*
 * Lists the actions for a video and shows them as a menu at a given position, turning its closing
 * into a promise. A tap and a dismissal both end in onClosed, the one place that resolves it.
 */
import { ActionMenu, type ActionOption } from '../ui/dialogs/action-menu';
import { dialogHost } from '../ui/dialogs/dialog-host';
import styles from './more-menu.module.css';

export function getActionOptions(): ActionOption[] {
  return [
    { key: 'edit_item', label: '修正视频信息', icon: 'assets/images/ic_log.png' },
    { key: 'download_item', label: '下载', icon: 'assets/images/ic_update.png' },
    {
      key: 'remove_item',
      label: '删除本条视频',
      icon: 'assets/images/remove_lib.png',
      isDangerous: true,
    },
  ];
}

/** Answers with the key of the option that was tapped, or null when the menu was left. */
export async function showMoreActionPopup(
  options: readonly ActionOption[],
  position: { left: number; top: number },
): Promise<string | null> {
  if (options.length === 0) return null;
  return new Promise((resolve) => {
    let chosen: string | null = null;
    const choose = (key: string) => {
      // The key is kept before the menu closes, because onClosed reads it; after a dismissal it is
      // still null.
      chosen = key;
      close();
    };
    const close = dialogHost.show({
      view: (
        <div className={styles.menu} style={position}>
          <ActionMenu options={options} close={choose} />
        </div>
      ),
      isMaskClear: true,
      onClosed: () => resolve(chosen),
    });
  });
}
