import type { ReactNode } from 'react';
import styles from './empty-note.module.css';

interface EmptyNoteProps {
  icon?: ReactNode;
  children: ReactNode;
}

/** Stands in the middle where a list would be: that it loads, or why there is none. */
export const EmptyNote = ({ icon, children }: EmptyNoteProps) => (
  <div className={styles.note}>
    {icon}
    <div>{children}</div>
  </div>
);
