import type { ReactNode } from 'react';
import { appRouter } from '../app/navigator';
import styles from './page.module.css';
import { PageHeader } from './page-header';

interface PageProps {
  title?: ReactNode;
  /** What the way back does. Null on pages that have none. */
  onBack?: (() => void) | null;
  /** In place of the way back: what a tab of the main page is. */
  label?: string;
  /** At the right end of the bar: `HeaderButton`s and `HeaderText`s. */
  actions?: ReactNode;
  /** In place of the whole bar, such as a field to search with. */
  header?: ReactNode;
  className?: string;
  children: ReactNode;
}

const pop = () => appRouter.pop();

/** The frame of a page: a bar that stays, and below it what the page shows. */
export const Page = ({ onBack = pop, header, className, children, ...bar }: PageProps) => (
  <div className={className ? `${styles.page} ${className}` : styles.page}>
    {header ?? <PageHeader onBack={onBack} {...bar} />}
    {children}
  </div>
);
