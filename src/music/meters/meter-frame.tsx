import type { ReactNode } from 'react';
import Back from '~icons/ic/round-arrow-back-ios-new';
import { appRouter } from '../../app/navigator';
import styles from './meters.module.css';

/** A dark page with one picture, as large as the screen allows. */
export const MeterFrame = ({ children }: { children: ReactNode }) => (
  <div className={styles.page}>
    {children}
    <button type="button" className={styles.back} aria-label="返回" onClick={() => appRouter.pop()}>
      <Back />
    </button>
  </div>
);
