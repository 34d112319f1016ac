import { dialogHost } from '../ui/dialogs/dialog-host';
import { AssetPicture } from '../ui/pictures/asset-picture';
import styles from './more-menu.module.css';

export interface ActionOption {
  key: string;
  label: string;
  icon: string;
}

export function getActionOptions(): ActionOption[] {
  return [
    { key: 'edit_item', label: '修正视频信息', icon: 'assets/images/ic_log.png' },
    { key: 'download_item', label: '下载', icon: 'assets/images/ic_update.png' },
    { key: 'remove_item', label: '删除本条视频', icon: 'assets/images/remove_lib.png' },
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
      chosen = key;
      close();
    };
    const close = dialogHost.show({
      view: <Menu {...{ options, position, choose }} />,
      isMaskClear: true,
      onClosed: () => resolve(chosen),
    });
  });
}

interface MenuProps {
  options: readonly ActionOption[];
  position: { left: number; top: number };
  choose: (key: string) => void;
}

const Menu = ({ options, position, choose }: MenuProps) => (
  <div className={styles.menu} style={position}>
    {options.map(({ key, label, icon }) => (
      <button type="button" key={key} data-key={key} onClick={() => choose(key)}>
        <AssetPicture name={icon} size={20} />
        {label}
      </button>
    ))}
  </div>
);
