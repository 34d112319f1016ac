import { AssetPicture } from '../pictures/asset-picture';
import styles from './action-menu.module.css';

export interface ActionOption<Key extends string = string> {
  readonly key: Key;
  readonly label: string;
  readonly icon: string;
  /** Written in red. */
  readonly isDangerous?: boolean;
  /** Says how things stand; a tap does nothing. */
  readonly isDisabled?: boolean;
  readonly iconColor?: string;
}

interface ActionMenuProps<Key extends string> {
  options: readonly ActionOption<Key>[];
  close: (key: Key) => void;
}

/** What `showMenu` shows when there are several things to do. */
export const ActionMenu = <Key extends string>({ options, close }: ActionMenuProps<Key>) => (
  <div role="menu">
    {options.map(({ key, label, icon, isDangerous, isDisabled, iconColor }) => (
      <button
        type="button"
        role="menuitem"
        key={key}
        className={styles.action}
        data-dangerous={isDangerous || undefined}
        disabled={isDisabled}
        onClick={() => close(key)}
      >
        <AssetPicture name={icon} size={20} style={{ color: iconColor }} />
        {label}
      </button>
    ))}
  </div>
);
