import type { ReactNode } from 'react';
import ChevronIcon from '~icons/ic/round-chevron-right';
import styles from './section-notes.module.css';

interface CountButtonProps {
  count: string;
  /** Shows them all; without it there is nothing to show. */
  onTap?: () => void;
}

/** How many there are, at the right end of a section's heading. */
export const CountButton = ({ count, onTap }: CountButtonProps) => (
  <button type="button" className={styles.count} onClick={onTap} disabled={!onTap}>
    {count}
    {onTap && <ChevronIcon fontSize="small" />}
  </button>
);

interface SectionNoticeProps {
  children: ReactNode;
  /** Tries again. */
  onTap?: () => void;
}

/** Stands in the place of a row of cards: that it loads, or why there is none. */
export const SectionNotice = ({ children, onTap }: SectionNoticeProps) =>
  onTap ? (
    <button type="button" className={styles.notice} onClick={onTap}>
      {children}
    </button>
  ) : (
    <p className={styles.notice}>{children}</p>
  );
