/*
 * Builds the login pages of the drives out of a drive type and the services found through the
 * locator. A helper gathers the drive's sign-in, the route to its files and the services. The
 * page's state object receives these together with the page's scope. Four drives share one state
 * and view, while Guangya brings its own pair.
 */
import type { DriveType } from '../app/app-user-id-manager';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import type { PageContext, Page as PageOf } from '../app/page';
import type { Route } from '../app/route';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import type { ContentType } from '../routes/routes';
import { sourceKind } from '../sources/accounts/source-kinds';
import { Sources } from '../sources/sources';
import { Page } from '../ui/page';
import { WebViewArea } from '../ui/web-view/web-view-area';
import styles from './drive-login-page.module.css';
import { type DriveLoginServices, DriveLoginState } from './drive-login-state';
import { GuangyaLoginState } from './guangya-login-state';
import { GuangyaLoginView } from './guangya-login-view';

interface LoginArgs {
  isScraper: boolean;
  contentType: ContentType;
}

/** What the login to a drive needs: its driver's part, the page that follows, and services. */
function loginTo(type: DriveType, { args, close }: PageContext<LoginArgs, void>) {
  // Prepared before the login begins, with the arguments this page was opened with, and shown once
  // the login is stored.
  const browser = sourceKind(type)!.browse('', { isdelete: false, ...args });
  const services: DriveLoginServices = {
    repository: locator.get(DatabaseRepository),
    backend: locator.get(VelmoraApiService),
    events: locator.get(AppEventBus),
    // Takes this page off the stack as it opens the next, so that going back does not lead to a
    // finished login.
    replaceBy: (page: Route) => void appRouter.popAndPush(page),
    close: () => close(),
  };
  // As a tuple of fixed length it can be spread into either constructor. The type must belong to a
  // driver that has a signIn, as nothing checks for its absence here.
  return [locator.get(Sources).of(type).signIn!, browser, services] as const;
}

/** The page on which the user signs in to a drive. */
function driveLoginPage(type: DriveType): PageOf<LoginArgs, void, DriveLoginState> {
  return {
    createState: (context) => new DriveLoginState(type, ...loginTo(type, context), context.scope),
    view: DriveLoginView,
  };
}

const DriveLoginView = ({ state }: { state: DriveLoginState }) => (
  <Page title={state.signIn.title} className={styles.page}>
    <WebViewArea page={state.page} className={styles.web} />
  </Page>
);

export const Pan115LoginPage = driveLoginPage('115');
export const AliyunLoginPage = driveLoginPage('aliyun');
export const BaiduLoginPage = driveLoginPage('baidu');
export const Pan123LoginPage = driveLoginPage('123');
export const PanGuangyaLoginPage: PageOf<LoginArgs, void, GuangyaLoginState> = {
  // No type is passed on to the state, because GuangyaLoginState names its drive itself when it
  // keeps the login.
  createState: (context) => new GuangyaLoginState(...loginTo('guangya', context), context.scope),
  view: GuangyaLoginView,
};
