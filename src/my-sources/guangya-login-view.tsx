/*
 * Shows the Guangya login as its state changes. Once there is a page, it fills the view, with the
 * reason for the fallback above it. Before that, a spinner or an error stands in the middle.
 */
import { observer } from 'mobx-react-lite';
import { Page } from '../ui/page';
import { Spinner } from '../ui/spinner';
import { WebViewArea } from '../ui/web-view/web-view-area';
import styles from './drive-login-page.module.css';
import type { GuangyaLoginState } from './guangya-login-state';

export const GuangyaLoginView = observer(({ state }: { state: GuangyaLoginState }) => {
  const { signIn, page, message } = state;
  return (
    <Page title={signIn.title} className={styles.page}>
      {page && message && <p className={styles.failure}>{message}</p>}
      {page ? <WebViewArea page={page} className={styles.web} /> : <Waiting state={state} />}
    </Page>
  );
});

/**
 * A message here means that the start failed, so the spinner gives way to it.
 */
const Waiting = observer(({ state: { isWaiting, message } }: { state: GuangyaLoginState }) => (
  <div className={styles.middle}>
    {!message && <Spinner size={36} />}
    {message && <p>{message}</p>}
    {isWaiting && <p>正在等待授权，请在光鸭应用中确认登录</p>}
  </div>
));
