/*
 * Lays out a page's bar as two sides around a title, filling each side only with what it is given.
 */
import type { ReactNode } from 'react';
import ArrowBackIosNew from '~icons/ic/round-arrow-back-ios-new';
import styles from './page-header.module.css';

interface PageHeaderProps {
  title?: ReactNode;
  /**
   * Null leaves out the button, but the side's box is still drawn, as it is for a bar without
   * actions.
   */
  onBack: (() => void) | null;
  label?: string;
  actions?: ReactNode;
}

/** The bar of a page: the way back, a centred title, and the page's actions. */
export const PageHeader = ({ title, onBack, label, actions }: PageHeaderProps) => (
  <header className={styles.header}>
    <div className={styles.side}>
      {onBack && (
        <button type="button" className={styles.back} onClick={onBack} aria-label="返回">
          <ArrowBackIosNew fontSize="small" />
        </button>
      )}
      {label && <span className={styles.label}>{label}</span>}
    </div>
    <h1 className={styles.title}>{title}</h1>
    <div className={styles.side}>{actions}</div>
  </header>
);
