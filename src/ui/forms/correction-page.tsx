import type { ReactNode } from 'react';
import { lastSegment } from '../../base/paths';
import { GradientButton } from '../gradient-button';
import { Page } from '../page';
import styles from './correction-page.module.css';

interface CorrectionPageProps {
  /** Of the file that was taken for something else. */
  icon: ReactNode;
  path: string;
  action: { readonly label: string; readonly run?: () => void };
  children: ReactNode;
}

/** Shows a file, and asks the user what it is. */
export const CorrectionPage = ({ icon, path, action, children }: CorrectionPageProps) => (
  <Page title="手动修正信息">
    <div className={styles.body}>
      <section className={styles.file}>
        {icon}
        <div>
          <b>{lastSegment(path).trim() || '未知文件'}</b>
          <small>路径: {path}</small>
        </div>
      </section>
      {children}
      <GradientButton width="100%" height={48} onClick={action.run}>
        {action.label}
      </GradientButton>
    </div>
  </Page>
);

export const CorrectionSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h2>{title}</h2>
    {children}
  </section>
);

/** A name, and the field that belongs to it. */
export const CorrectionLine = ({ label, children }: { label: string; children: ReactNode }) => (
  <label className={styles.line}>
    <span>{label}</span>
    {children}
  </label>
);

/** A name, and what can be chosen: a label would pass a tap on the name to the first choice. */
export const CorrectionChoices = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.line} role="group" aria-label={label}>
    <span>{label}</span>
    {children}
  </div>
);
