import styles from './spinner.module.css';

/** The app's sign for "still loading". Takes the colour of the text around it. */
export const Spinner = ({ size = 28 }: { size?: number }) => (
  <svg className={styles.spinner} viewBox="0 0 24 24" width={size} height={size} role="progressbar">
    <circle cx="12" cy="12" r="10" />
    <path d="M12 2a10 10 0 0 1 10 10" />
  </svg>
);
