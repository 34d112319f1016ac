import styles from './lists/order-button.module.css';
import { AssetPicture } from './pictures/asset-picture';

interface HeaderButtonProps {
  label: string;
  /** The name of its drawing. */
  icon: string;
  onTap: () => void;
}

/** An action in the bar of a page. */
export const HeaderButton = ({ label, icon, onTap }: HeaderButtonProps) => (
  <button type="button" className={styles.button} aria-label={label} onClick={onTap}>
    <AssetPicture name={`assets/images/${icon}.png`} size={24} />
  </button>
);
