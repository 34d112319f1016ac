import ArrowBack from '~icons/ic/round-arrow-back';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { WebRoute } from '../../routes/routes';
import styles from './web-page.module.css';
import { WebPageState } from './web-page-state';
import { WebViewArea } from './web-view-area';

const WebPageView = ({ state }: { state: WebPageState }) => (
  <div className={styles.page}>
    <header className={styles.bar}>
      <button type="button" aria-label="返回" onClick={() => appRouter.pop()}>
        <ArrowBack />
      </button>
      <h1>{state.title}</h1>
    </header>
    {state.page ? (
      <WebViewArea page={state.page} className={styles.web} />
    ) : (
      <p className={styles.nothing}>暂无内容</p>
    )}
  </div>
);

export const WebPage = definePage(WebRoute, {
  createState: ({ args, scope }) => new WebPageState(args.url, args.title, scope),
  view: WebPageView,
});
