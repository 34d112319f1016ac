import styles from './selection-mark.module.css';

/** Chosen or not, among many. */
export const SelectionMark = ({ isSelected }: { isSelected: boolean }) => (
  <span className={`${styles.mark} ${isSelected ? styles.selected : ''}`}>
    {isSelected && (
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M5.5 12.5l4.2 4.2 8.8-9" />
      </svg>
    )}
  </span>
);
