import type { AnyPage } from '../app/page';
import type { Route } from '../app/route';
import { unfinishedPage } from './unfinished-page';

/** The code of a page is loaded when the page is first opened, or before, while the app is idle. */
type PageCode = () => Promise<AnyPage>;

/**
 * Which page a route opens. One line for each page; a route without a line shows that it is
 * unfinished.
 */
const pages: Record<string, PageCode> = {
  LoadingRoute: async () => (await import('../account/loading/loading-page')).LoadingPage,
  DatabaseFailureRoute: async () =>
    (await import('../account/loading/database-failure-page')).DatabaseFailurePage,
  LoginRoute: async () => (await import('../account/login/login-page')).LoginPage,
  MainRoute: async () => (await import('../main-screen/main-screen-page')).MainScreenPage,
  WechatBindRoute: async () => (await import('../account/wechat/wechat-bind-page')).WechatBindPage,
  WebRoute: async () => (await import('../account/web/web-page')).WebPage,
  LoginDeviceManageRoute: async () =>
    (await import('../account/devices/login-device-manage-page')).LoginDeviceManagePage,
  ListContentRoute: async () => (await import('../library/list/list-content-page')).ListContentPage,
  MediaDetailRoute: async () => (await import('../detail/media-detail-page')).MediaDetailPage,
  AddDeviceRoute: async () => (await import('../my-sources/add-device-page')).AddDevicePage,
  LocalFileShowRoute: async () => (await import('../explorer/browse-pages')).LocalFileShowPage,
  CheckRightRoute: async () =>
    (await import('../main-screen/permission/check-right-page')).CheckRightPage,
};

const loaded = new Map<string, AnyPage>();

export function findPage(route: Route): AnyPage | Promise<AnyPage> {
  const name = route.name ?? '';
  return loaded.get(name) ?? (pages[name] ? load(name) : unfinishedPage(name));
}

async function load(name: string): Promise<AnyPage> {
  const page = await pages[name]!();
  loaded.set(name, page);
  return page;
}

/** Fetches the code of all pages one by one, so that a later touch is answered at once. */
export async function preloadPages(): Promise<void> {
  for (const name of Object.keys(pages)) if (!loaded.has(name)) await load(name);
}
