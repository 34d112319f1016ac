/*
 * Builds the main page, a pager of five tabs with a navigation bar, and starts the work that
 * belongs to opening it: reports, recommendations, automatic entry to a server and the account
 * restore. MainScreenState holds the selected tab, which both pager and bar read and change, and
 * whether the first tab has media to show. The states of the tabs are made on demand and share the
 * scope of the page.
 */
import { observer } from 'mobx-react-lite';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { definePage, type PageContext } from '../app/page';
import { DeviceLoginManager } from '../backend/device-login-manager';
import { RecommendList } from '../backend/recommend-list';
import { ReportUtils } from '../backend/report-utils';
import { inBackground } from '../base/in-background';
import { JellyfinConnectionEntity } from '../database/connections/jellyfin-connection-entity';
import { DatabaseRepository } from '../database/database-repository';
import { host } from '../host/current';
import { EmptyContentScreen } from '../library/home/empty-content-screen';
import { HomeTab } from '../library/home/home-tab';
import { HomeTabState } from '../library/home/home-tab-state';
import { LibraryStore } from '../library/library-store';
import { ListContentView, listContentServices } from '../library/list/list-content-page';
import { ListContentState } from '../library/list/list-content-state';
import { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import { createMusicHome, MusicContentScreen } from '../music/home/music-content-screen';
import type { MusicHomeState } from '../music/home/music-home-state';
import {
  createMediaLibrary,
  type MediaLibrary,
  MediaLibraryScreen,
} from '../my-sources/media-library-screen';
import { ListContentRoute, MainRoute } from '../routes/routes';
import { ScraperService } from '../scanner/scraper-service';
import { createMine, type Mine, MineContentScreen } from '../settings/mine/mine-content-screen';
import { accountRestore } from '../sync/sync-services';
import { showCommonDialog } from '../ui/dialogs/common-dialog';
import { Pager } from '../ui/pager';
import { maybeAutoEnterEmby } from './auto-enter-emby';
import { homeTabServices } from './home-tab-services';
import styles from './main-screen-page.module.css';
import { MainScreenState } from './main-screen-state';
import { NavBar } from './nav-bar';

/**
 * The tabs are functions because calling one may create its state; `screen` is needed from the
 * first drawing on and exists at once.
 */
interface MainScreen {
  screen: MainScreenState;
  home(): HomeTabState;
  library(): ListContentState;
  music(): MusicHomeState;
  sources(): MediaLibrary;
  mine(): Mine;
}

/**
 * Positions in the pager's `pages` below; moving a page there means changing these too.
 */
const HOME = 0;
const MINE = 4;
/** By then the first tab is there. */
const PREPARE_LIST_AFTER = 2000;
/**
 * Never pushed here: only its args are used, to fill the second tab with the list of everything.
 */
const wholeLibrary = ListContentRoute({ mediaType: 'all', title: '影视库' });

const showExitDialog = () =>
  showCommonDialog('确定退出么?', () => inBackground(host().app.exit()), '提示');

function createState({ scope, onBack }: PageContext): MainScreen {
  const library = locator.get(LibraryStore);
  const services = {
    repository: locator.get(DatabaseRepository),
    events: locator.get(AppEventBus),
    // Asks the database anew each time, so servers added later count as well. Jellyfin connections
    // are converted to the Emby shape, which lets one call test both kinds.
    async anyServerReachable() {
      const repository = locator.get(DatabaseRepository);
      const [emby, jellyfin] = await Promise.all([
        repository.getAllEmbyConnections(),
        repository.getAllJellyfinConnections(),
      ]);
      return locator
        .get(EmbyRepositoryImpl)
        .anyReachable([...emby, ...jellyfin.map(JellyfinConnectionEntity.toEmbyConnectionEntity)]);
    },
    // Handed over as functions, since the answers change while the page lives.
    isAccountSyncing: () => library.isAccountSyncing,
    isPageOnTop: () => appRouter.top?.route.name === MainRoute.routeName,
  };
  // What the library already holds is the first guess, so that the first tab need not wait for a
  // check.
  const screen = new MainScreenState(services, library.media.length > 0, scope);
  scope.add(host().app.onVisibility((visible) => visible && screen.navBar.resume()));
  // Back only opens the dialog; `true` is returned before the user has answered.
  onBack(() => {
    showExitDialog();
    return true;
  });
  inBackground(locator.get(ReportUtils).reportAutofillByApp(true));
  inBackground(locator.get(DeviceLoginManager).reportDeviceLogin());
  inBackground(locator.get(RecommendList).load());
  inBackground(
    maybeAutoEnterEmby({
      repository: services.repository,
      servers: locator.get(EmbyRepositoryImpl),
      isPageOnTop: services.isPageOnTop,
    }),
  );
  // The songs are read again only after the restore, and not if it fails, so this promise is kept
  // while the other tasks run side by side.
  const restored = accountRestore(library).run(scope);
  inBackground(restored.then(() => locator.get(ScraperService).readMisreadSongs()));
  const list = once(() => new ListContentState(listContentServices(), wholeLibrary.args, scope));
  const music = once(() => createMusicHome(scope));
  // Large libraries are in order before their tabs are opened.
  scope.after(PREPARE_LIST_AFTER, list);
  // The list is prepared after 2 seconds and the music after 4, so the two do not start together.
  // A tab opened earlier makes its state then, and the timer merely gets the same one.
  scope.after(PREPARE_LIST_AFTER * 2, music);
  return {
    screen,
    home: once(() => new HomeTabState(homeTabServices(), scope)),
    library: list,
    music,
    sources: once(() => createMediaLibrary('video', scope)),
    mine: once(() => createMine(scope)),
  };
}

/** A tab's state is made when the tab is first shown, and lives as long as the page. */
function once<T>(create: () => T): () => T {
  // If `create` throws, nothing is kept and the next call tries again. It must not return null or
  // undefined, which would count as not made.
  let made: T | undefined;
  return () => (made ??= create());
}

/**
 * Touches are noted in the capture phase, before a tab can stop them from spreading, so any
 * contact with the screen reaches the bar. The handlers `settleOn` and `selectTab` are passed
 * without their object and must keep their own `this`.
 */
const MainScreenView = observer(({ state }: { state: MainScreen }) => {
  const { screen } = state;
  return (
    <div
      className={styles.screen}
      onPointerDownCapture={() => screen.navBar.onUserInteraction()}
      onPointerMoveCapture={() => screen.navBar.onUserInteraction()}
    >
      <Pager
        index={screen.selectedTab}
        onChange={screen.settleOn}
        pages={[
          () => <FirstTab state={state} />,
          () => <ListContentView state={state.library()} />,
          () => <MusicContentScreen state={state.music()} />,
          () => <MediaLibraryScreen library={state.sources()} contentType="video" />,
          () => <MineContentScreen mine={state.mine()} />,
        ]}
      />
      <NavBar state={screen.navBar} selectedTab={screen.selectedTab} onSelect={screen.selectTab} />
    </div>
  );
});

/**
 * Asks for the home state only when there is media, so an empty library does not create it.
 */
const FirstTab = observer(({ state }: { state: MainScreen }) =>
  state.screen.hasMedia ? <HomeTab state={state.home()} /> : <EmptyContentScreen title="首页" />,
);

export const MainScreenPage = definePage(MainRoute, {
  createState,
  view: MainScreenView,
  // The order of the conditions keeps this question from creating states: `home()` is reached only
  // with media on the first tab, and `mine()` only on the last. The three tabs between them are
  // never dark at the top.
  isDarkAtTop({ screen, home, mine }) {
    if (screen.selectedTab === HOME) return screen.hasMedia && home().isDarkAtTop;
    return screen.selectedTab === MINE && !mine().state.top.isCovered;
  },
});
