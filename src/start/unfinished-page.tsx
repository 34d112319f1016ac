import { appRouter } from '../app/navigator';
import type { AnyPage } from '../app/page';
import { LoadingRoute } from '../app/routes';
import styles from './unfinished-page.module.css';

/** Stands in for a page that is not built yet. */
export function unfinishedPage(name: string): AnyPage {
  return {
    createState: () => null,
    view: () => (
      <div className={styles.page}>
        <h1>{name}</h1>
        <p>尚未完成</p>
        {name === 'DownloadManagementRoute' && <WayHome />}
      </div>
    ),
  };
}

/** Who came here without a network goes through the login again. */
const WayHome = () => (
  <button
    type="button"
    className={styles.retry}
    onClick={() => void appRouter.replaceAll(LoadingRoute())}
  >
    返回首页
  </button>
);
