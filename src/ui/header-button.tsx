import type { ReactNode } from 'react';
import styles from './header-button.module.css';
import { AssetPicture } from './pictures/asset-picture';

interface HeaderButtonProps {
  label: string;
  /** An icon, or the name of a drawing. */
  icon: ReactNode;
  onTap: (button: HTMLElement) => void;
  /** Coloured while its menu or sheet is open. */
  isOpen?: boolean;
}

/** An action in the bar of a page. */
export const HeaderButton = ({ label, icon, onTap, isOpen }: HeaderButtonProps) => (
  <button
    type="button"
    className={styles.button}
    aria-label={label}
    aria-expanded={isOpen}
    onClick={({ currentTarget }) => onTap(currentTarget)}
  >
    {typeof icon === 'string' ? (
      <AssetPicture name={`assets/images/${icon}.png`} size={24} />
    ) : (
      icon
    )}
  </button>
);

/** An action in the bar of a page that is a word. */
export const HeaderText = ({ children, onTap }: { children: string; onTap: () => void }) => (
  <button type="button" className={styles.text} onClick={onTap}>
    {children}
  </button>
);
