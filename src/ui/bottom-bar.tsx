import type { ReactNode } from 'react';
import styles from './bottom-bar.module.css';

interface BottomBarProps {
  /** Over the end of the page, not below it. */
  isOver?: boolean;
  children: ReactNode;
}

/** At the lower edge of a page: how much is chosen, and what can be done with it. */
export const BottomBar = ({ isOver = false, children }: BottomBarProps) => (
  <footer className={`${styles.bar} ${isOver ? styles.over : ''}`}>{children}</footer>
);
