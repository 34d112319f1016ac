import type { DriveType } from '../app/app-user-id-manager';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import type { Page } from '../app/page';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import type { ContentType } from '../routes/routes';
import { sourceKind } from '../sources/accounts/source-kinds';
import { Sources } from '../sources/sources';
import { PageHeader } from '../ui/page-header';
import { WebViewArea } from '../ui/web-view/web-view-area';
import styles from './drive-login-page.module.css';
import { DriveLoginState } from './drive-login-state';

interface LoginArgs {
  isScraper: boolean;
  contentType: ContentType;
}

/** The page on which the user signs in to a drive. */
function driveLoginPage(type: DriveType): Page<LoginArgs, void, DriveLoginState> {
  return {
    createState({ args, scope, close }) {
      const browser = sourceKind(type)!.browse('', { isdelete: false, ...args });
      const services = {
        repository: locator.get(DatabaseRepository),
        backend: locator.get(VelmoraApiService),
        events: locator.get(AppEventBus),
        replaceBy: (page: typeof browser) => void appRouter.popAndPush(page),
        close: () => close(),
      };
      const { signIn } = locator.get(Sources).of(type);
      return new DriveLoginState(type, signIn!, browser, services, scope);
    },
    view: DriveLoginView,
  };
}

const DriveLoginView = ({ state }: { state: DriveLoginState }) => (
  <div className={styles.page}>
    <PageHeader title={state.signIn.title} onBack={() => appRouter.pop()} />
    <WebViewArea page={state.page} className={styles.web} />
  </div>
);

export const Pan115LoginPage = driveLoginPage('115');
export const AliyunLoginPage = driveLoginPage('aliyun');
export const BaiduLoginPage = driveLoginPage('baidu');
