import styles from './pictures.module.css';

/**
 * In the place of a picture: the name of a file that nobody has recognised. The line below the picture
 * has too little room to tell it from others.
 */
export const FileName = ({ children }: { children: string }) => (
  <div className={styles.file}>
    <span>{children}</span>
  </div>
);
