import { AssetPicture } from '../pictures/asset-picture';
import styles from './action-menu.module.css';

export interface ActionOption<Key extends string = string> {
  readonly key: Key;
  readonly label: string;
  readonly icon: string;
  /** Written in red. */
  readonly isDangerous?: true;
}

interface ActionMenuProps<Key extends string> {
  options: readonly ActionOption<Key>[];
  close: (key: Key) => void;
}

/** What `showMenu` shows when there are several things to do. */
export const ActionMenu = <Key extends string>({ options, close }: ActionMenuProps<Key>) => (
  <div role="menu">
    {options.map(({ key, label, icon, isDangerous }) => (
      <button
        type="button"
        role="menuitem"
        key={key}
        className={styles.action}
        data-dangerous={isDangerous}
        onClick={() => close(key)}
      >
        <AssetPicture name={icon} size={20} />
        {label}
      </button>
    ))}
  </div>
);
