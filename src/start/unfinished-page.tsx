import type { AnyPage } from '../app/page';
import styles from './unfinished-page.module.css';

/** Stands in for a page that is not built yet. */
export function unfinishedPage(name: string): AnyPage {
  return {
    createState: () => null,
    view: () => (
      <div className={styles.page}>
        <h1>{name}</h1>
        <p>尚未完成</p>
      </div>
    ),
  };
}
