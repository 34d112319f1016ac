import styles from './unfinished-page.module.css';

/** All that can be said while the library does not open. */
export const StartFailure = ({ onRetry }: { onRetry: () => void }) => (
  <div className={styles.page}>
    <h1>无法打开本地数据库</h1>
    <p>您的数据没有被删除，请重试</p>
    <button type="button" className={styles.retry} onClick={onRetry}>
      重试
    </button>
  </div>
);
