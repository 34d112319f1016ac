import { definePage } from '../../app/page';
import { LoadingRoute } from '../../routes/routes';
import { Spinner } from '../../ui/spinner';
import { accountServices } from '../account-services';
import styles from './loading-page.module.css';
import { LoadingPageState } from './loading-page-state';

/** The first thing on the screen: a picture, until it is clear where the user goes. */
const LoadingPageView = () => (
  <div className={styles.page}>
    <Spinner size={36} />
  </div>
);

export const LoadingPage = definePage(LoadingRoute, {
  createState: () => {
    const state = new LoadingPageState(accountServices());
    void state.start();
    return state;
  },
  view: LoadingPageView,
  isDarkAtTop: () => true,
});
