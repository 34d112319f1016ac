import { configure, reaction } from 'mobx';
import { createRoot, type Root } from 'react-dom/client';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { globalRouteObserver } from '../app/route-tracking';
import { inBackground } from '../base/in-background';
import { DatabaseRepository } from '../database/database-repository';
import { host, setHost } from '../host/current';
import { logcatd } from '../host/log';
import { connectHost } from '../host/socket-host';
import { LoadingRoute } from '../routes/routes';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { prepareFonts } from '../ui/prepare-fonts';
import { initializeDependencies } from './dependencies';
import { loadPhoneLanguage } from './localization';
import { MyApp } from './my-app';
import { findPage, preloadPages } from './route-pages';

/** States change wherever an answer arrives, so changes need no wrapping. */
configure({ enforceActions: 'never' });

/** Connects the host, fills the registry, then shows the first page. */
export async function startApp(element: HTMLElement): Promise<void> {
  reportUncaughtErrors();
  loadPhoneLanguage(navigator.languages);
  // Its code arrives while the database opens.
  void findPage(LoadingRoute());
  setHost(await connectHost());
  await showApp(createRoot(element));
}

async function showApp(root: Root): Promise<void> {
  console.info('=== 开始初始化依赖 ===');
  try {
    await initializeDependencies();
  } catch (error) {
    await showFailure(root, error);
    return;
  }
  logcatd('=== 依赖初始化完成 ===');
  openFirstPage();
  root.render(<MyApp />);
}

function openFirstPage(): void {
  appRouter.findPage = findPage;
  appRouter.observe(globalRouteObserver);
  host().app.onBack(goBack);
  void appRouter.push(LoadingRoute());
  const tellHost = (isDark: boolean) => inBackground(host().app.setLightBars(isDark));
  reaction(isDarkAtTop, tellHost, { fireImmediately: true });
  // The host's player may lie over the page.
  dialogHost.onWarning = (text) => inBackground(host().app.say(text));
  requestIdleCallback(() => {
    inBackground(prepareNextPages());
    inBackground(prepareFonts());
  });
}

/** Makes the first touch as quick as the later ones. */
async function prepareNextPages(): Promise<void> {
  await preloadPages();
  await locator.get(DatabaseRepository).prepareMediaLookup();
}

function isDarkAtTop(): boolean {
  const { topPage } = appRouter;
  return topPage?.page?.isDarkAtTop?.(topPage.state) ?? false;
}

/** Dialogs close before pages; the last page leaves the app. */
function goBack(): void {
  if (!dialogHost.back() && !appRouter.back()) void host().app.exit();
}

/** The database file stays as it is: it may hold the only copy of somebody's library. */
async function showFailure(root: Root, error: unknown): Promise<void> {
  console.error('=== 捕获异常 ===', error);
  const { DatabaseFailure } = await import('../account/loading/database-failure-page');
  root.render(<DatabaseFailure />);
}

/** An error in a task that nobody waits for is printed; the app goes on. */
function reportUncaughtErrors(): void {
  const report = (error: unknown) => console.error('=== 捕获异常 ===', error);
  window.addEventListener('error', (event) => report(event.error));
  window.addEventListener('unhandledrejection', (event) => report(event.reason));
}
