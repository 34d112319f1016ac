import { makeObservable, observable } from 'mobx';
import {
  type AppEventBus,
  EmbyConnectionUpdatedEvent,
  JellyfinConnectionUpdatedEvent,
  MainScreenTabSwitchEvent,
  ScraperMediaUpdatedEvent,
} from '../app/events';
import { GlobalRouteState } from '../app/global-route-state';
import { inBackground } from '../base/in-background';
import { Latest } from '../base/latest';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import { NavBarState } from './nav-bar-state';

const TAB_COUNT = 5;

interface MainScreenServices {
  repository: Pick<DatabaseRepository, 'getAllScraperMedia'>;
  events: AppEventBus;
  /** Whether one of the user's media servers answers; asked only when the library is empty. */
  anyServerReachable(): Promise<boolean>;
  /** The account restore empties the library for a moment; the home tab stays meanwhile. */
  isAccountSyncing(): boolean;
  isPageOnTop(): boolean;
}

/** The five tabs, and whether the first one has anything to show. */
export class MainScreenState {
  selectedTab = 0;
  readonly navBar: NavBarState;
  readonly #checking: Latest;

  constructor(
    private readonly services: MainScreenServices,
    public hasMedia: boolean,
    scope: Scope,
  ) {
    makeObservable(this, { selectedTab: observable, hasMedia: observable });
    this.navBar = new NavBarState(services.isPageOnTop, scope);
    this.#checking = new Latest(scope);
    GlobalRouteState.setMainTabIndex(0);
    inBackground(this.checkScraperMedia());

    const { events } = services;
    const check = () => inBackground(this.checkScraperMedia());
    scope.add(events.on(ScraperMediaUpdatedEvent, check));
    scope.add(events.on(EmbyConnectionUpdatedEvent, check));
    scope.add(events.on(JellyfinConnectionUpdatedEvent, check));
    // A scan may end without having found anything.
    scope.add(
      events.onScan('video', {
        completed: check,
        progress: ({ fields: { type } }) => {
          if (type !== 'completed' && type !== 'error') this.#showHome();
        },
      }),
    );
    scope.add(events.on(MainScreenTabSwitchEvent, ({ tabIndex }) => this.#switchTo(tabIndex)));
  }

  /** Rows decide at once; only an empty library waits for the servers, and changes once. */
  async checkScraperMedia(): Promise<void> {
    await this.#checking.run(async (step) => {
      const rows = await step(this.services.repository.getAllScraperMedia({ limit: 10 }));
      console.log(`checkScraperMedia: ${rows.length}`);
      if (rows.length > 0) {
        this.hasMedia = true;
        return;
      }
      if (this.hasMedia && this.services.isAccountSyncing()) {
        console.log('checkScraperMedia: 同步进行中且本地暂时为空，保持首页展示');
        return;
      }
      this.hasMedia = await step(this.services.anyServerReachable());
    });
  }

  /** A tap on the tab bar. */
  readonly selectTab = (index: number): void => {
    if (index === 0) inBackground(this.checkScraperMedia());
    this.#switchTo(index);
  };

  /** The pager has come to rest, by a finger or by itself. */
  readonly settleOn = (index: number): void => {
    if (index !== this.selectedTab) this.#switchTo(index);
  };

  #switchTo(index: number): void {
    if (index < 0 || index >= TAB_COUNT) return;
    this.selectedTab = index;
    GlobalRouteState.setMainTabIndex(index);
    this.navBar.show();
  }

  /** A running scan fills the home tab while one watches. */
  #showHome(): void {
    this.#checking.cancel();
    this.hasMedia = true;
  }
}
