import type { ReactNode } from 'react';
import { Page } from '../page';
import styles from './setting-page.module.css';

/** A page of settings: groups of rows below each other. */
export const SettingPage = ({ title, children }: { title: string; children: ReactNode }) => (
  <Page title={title}>
    <div className={styles.groups}>{children}</div>
  </Page>
);

/** Rows in a white card, with what they have in common above it. */
export const SettingGroup = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.group}>
    <h2>{title}</h2>
    <div>{children}</div>
  </section>
);
