import type { ReactNode } from 'react';
import ArrowBack from '~icons/ic/round-arrow-back-ios-new';
import { appRouter } from '../../app/navigator';
import styles from './search-header.module.css';

interface SearchHeaderProps {
  /** The field, or a title while something else goes on. */
  children: ReactNode;
  action: string;
  /** Drawn as what the page is for. */
  isMain?: boolean;
  onAction(): void;
}

/** Over a page that searches. */
export const SearchHeader = ({ children, action, isMain, onAction }: SearchHeaderProps) => (
  <header className={styles.header}>
    <button type="button" aria-label="返回" onClick={() => appRouter.pop()}>
      <ArrowBack fontSize="small" />
    </button>
    {children}
    <button type="button" data-main={isMain || undefined} onClick={onAction}>
      {action}
    </button>
  </header>
);
