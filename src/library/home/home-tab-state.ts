/*
 * Holds what the main page's first tab shows and keeps it current. The constructor registers the
 * listeners and starts loading the settings, the library and the server rows. A change of the
 * library's media then runs through #followLibrary, which groups the rows, waits for settings,
 * history and collections, chooses the carousel and publishes the groups last. The computed layout
 * and sections are derived from those fields, so a view that observes them needs no further calls.
 * Events for history, connections, section settings and carousel mode reload just their own part.
 */
import {
  compareStructural,
  computed,
  makeObservable,
  observable,
  observableRef,
  reaction,
} from 'mobx';
import {
  type AppEventBus,
  CarouselDisplayLogicUpdatedEvent,
  EmbyConnectionUpdatedEvent,
  HomeSectionConfigUpdatedEvent,
  JellyfinConnectionUpdatedEvent,
  ScraperMediaHistoryUpdatedEvent,
} from '../../app/events';
import type { HomeSectionConfig } from '../../app/home-section-config';
import { appRouter } from '../../app/navigator';
import { carouselMode, carouselModes, homeSections } from '../../app/preferences';
import { giveWay, runGivingWay } from '../../base/give-way';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import type { VideoCollections } from '../../collections/kinds';
import type { DatabaseRepository } from '../../database/database-repository';
import type { HistoryWithMedia } from '../../database/history/history-operations';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { MediaDetailRoute } from '../../routes/routes';
import { TopPicture } from '../../ui/top-picture';
import type { FavoriteCubit } from '../favourites/favorite-cubit';
import type { LibraryStore } from '../library-store';
import { selectFirst5Media } from './carousel-choice';
import { HomeCollections } from './home-collections';
import { buildSections, type HomeSection, serverSections } from './home-sections';
import { groupLibrary, type LibraryGroups, noGroups } from './library-groups';
import { ScanControl, type ScanServices } from './scan-control';
import { type MediaServers, ServerRows } from './server-rows';

/**
 * How many recent entries #loadHistory asks for. The total comes from a separate count, so
 * historyTotal can be larger than history.length.
 */
const RECENT = 10;

export interface HomeTabServices {
  library: LibraryStore;
  repository: Pick<
    DatabaseRepository,
    | 'getFavoriteMedia'
    | 'getScraperMediaHistoryWithMedia'
    | 'countScraperMediaHistoryWithMedia'
    | 'getRecentScraperMediaHistoryWithMedia'
    | 'getAllEmbyConnections'
    | 'getAllJellyfinConnections'
  >;
  collections: Pick<VideoCollections, 'shown' | 'isKnown' | 'load'>;
  mediaServers: MediaServers;
  scan: ScanServices;
  events: AppEventBus;
  /** Starts the host's player. */
  playScraperMedia(media: ScraperMediaEntity): void;
  favorites: Pick<FavoriteCubit, 'state' | 'checkMultipleFavoriteStatus'>;
}

/** The first tab of the main page: the library at a glance. */
export class HomeTabState {
  groups: LibraryGroups = noGroups;
  carousel: readonly ScraperMediaEntity[] = [];
  history: readonly HistoryWithMedia[] = [];
  historyTotal = 0;
  readonly top = new TopPicture();
  /** Null until the stored sections have been read. */
  sectionConfig: readonly HomeSectionConfig[] | null = null;
  /**
   * Not observable, so a change here redraws nothing by itself; #chooseCarousel reads it the next
   * time it runs.
   */
  carouselMode: (typeof carouselModes)[number] = carouselModes[0];
  readonly scan: ScanControl;
  readonly servers: ServerRows;
  readonly collections: HomeCollections;
  /**
   * Three separate runners, because the work overlaps: #followLibrary awaits #chooseCarousel from
   * inside its grouping run and has the history loading beside it. With a shared one, a run would
   * wait for another run of the same runner.
   */
  readonly #grouping: Latest;
  readonly #choosing: Latest;
  readonly #reading: Latest;

  constructor(
    readonly services: HomeTabServices,
    scope: Scope,
  ) {
    // The lists and groups are observed by reference: they are replaced as a whole, and MobX does
    // not wrap their rows. A push into one of these arrays would go unnoticed.
    makeObservable(this, {
      groups: observableRef,
      carousel: observableRef,
      history: observableRef,
      historyTotal: observable,
      sectionConfig: observableRef,
      sections: computed,
      layout: computed,
    });
    const { library, repository, events } = services;
    this.#grouping = new Latest(scope);
    this.#choosing = new Latest(scope);
    this.#reading = new Latest(scope);
    this.scan = new ScanControl(services.scan, () => library.refresh(), events, scope);
    this.servers = new ServerRows(repository, services.mediaServers, scope);
    // getFavoriteMedia is handed over detached from the repository, here and in #chooseCarousel,
    // so it has to work without `this`.
    this.collections = new HomeCollections(
      repository.getFavoriteMedia,
      services.collections,
      scope,
    );

    // Registers a listener with the scope and passes the promise of its work to inBackground, so
    // the lines below name just the event class and the reload.
    const on = (event: abstract new (...fields: never[]) => object, work: () => Promise<void>) =>
      scope.add(events.on(event, () => inBackground(work())));
    on(ScraperMediaHistoryUpdatedEvent, () => this.#loadHistory());
    on(EmbyConnectionUpdatedEvent, () => this.servers.load());
    on(JellyfinConnectionUpdatedEvent, () => this.servers.load());
    on(HomeSectionConfigUpdatedEvent, () => this.#loadSections());
    on(CarouselDisplayLogicUpdatedEvent, async () => {
      // Nothing is chosen again when the stored mode equals the current one. The empty list
      // replaces the slides on view, so the choice for the new mode is made without the old mode's
      // slides.
      if (await this.#readMode()) await this.#chooseCarousel(this.groups, []);
    });
    // Statuses that are false are filtered out and the rest is compared by content, because
    // #chooseCarousel has the statuses of its slides checked and that alone must not reload the
    // collections. Going from a: true to a: true, b: false gives an equal list and no load; b:
    // true gives a different one.
    scope.add(
      reaction(
        () => [...services.favorites.state.favoriteStatuses].filter(([, isFavorite]) => isFavorite),
        () => inBackground(this.collections.load()),
        { equals: compareStructural },
      ),
    );
    // Created before the reaction, because follow hands this one promise to each run. The first
    // grouping waits for it; once it has settled, later runs are not held up.
    const settings = Promise.all([this.#loadSections(), this.#readMode()]);
    const follow = () => inBackground(this.#followLibrary(settings));
    // The library may already be filled when this tab is created, and then no change would come to
    // start the first run. With an empty list the run waits until library.media changes.
    scope.add(reaction(() => library.media, follow, { fireImmediately: library.media.length > 0 }));

    // The start-up restart comes after the load has resolved; if the load rejects, it is not
    // tried.
    inBackground(library.load().then(() => this.scan.maybeAutoDetectMediaOnStartup()));
    inBackground(this.servers.load());
  }

  /** While nothing of the library is recognised there is less to show. */
  get layout(): 'scraping' | 'servers' | 'sections' {
    // The order of the checks decides. One recognised title is enough for the sections, even
    // during a scan. With none, a running scan goes before the server rows, and with neither the
    // answer is 'sections' again.
    if (this.groups.recognised > 0) return 'sections';
    if (this.scan.scanning) return 'scraping';
    return serverSections(this.servers.rows).length > 0 ? 'servers' : 'sections';
  }

  get sections(): readonly HomeSection[] {
    if (this.layout === 'servers') return serverSections(this.servers.rows);
    // Compared by identity: noGroups means that no grouping has finished yet. An empty library
    // that has been grouped is another object and goes on to buildSections.
    if (!this.sectionConfig || this.groups === noGroups) return [];
    return buildSections(this.sectionConfig, {
      groups: this.groups,
      history: this.history,
      historyTotal: this.historyTotal,
      collections: this.collections.all,
      servers: this.servers.rows,
    });
  }

  get isDarkAtTop(): boolean {
    return this.layout === 'sections' && this.carousel.length > 0 && !this.top.isCovered;
  }

  /** Films and series have a page; anything else is played at once. */
  readonly open = (media: ScraperMediaEntity): void => {
    if (media.mediaType === 'movie' || media.mediaType === 'tv') openDetail(media);
    else this.services.playScraperMedia(media);
  };

  /** A film goes on where it was left; a series shows its episodes. */
  readonly openHistoryEntry = (media: ScraperMediaEntity): void => {
    if (media.mediaType === 'movie') this.services.playScraperMedia(media);
    else openDetail(media);
  };

  /** Everything changes at once: rows that come one by one would slip away under the finger. */
  async #followLibrary(settings: Promise<unknown>): Promise<void> {
    const { media } = this.services.library;
    // Started before the grouping, so these load while it works. The allSettled below turns a
    // failure among them into a plain end of waiting, so a failed history load does not keep the
    // new groups from being shown.
    const others = Promise.all([settings, this.#loadHistory(), this.collections.load()]);
    inBackground(others);
    await this.#grouping.run(async (step) => {
      const groups = await step(runGivingWay(groupLibrary(media)));
      await step(Promise.allSettled([others]));
      await step(giveWay());
      // The new groups are passed as an argument because this.groups still holds the old ones.
      // Assigning it afterwards leaves the old groups on view until the slides are chosen.
      await step(this.#chooseCarousel(groups));
      this.groups = groups;
      this.scan.showLibrarySize(groups.recognised);
    });
  }

  async #loadHistory(): Promise<void> {
    const { repository } = this.services;
    await this.#reading.run(async (step) => {
      const [recent, total] = await step(
        Promise.all([
          repository.getRecentScraperMediaHistoryWithMedia(RECENT),
          repository.countScraperMediaHistoryWithMedia(),
        ]),
      );
      // Both answers are awaited before either is stored, so a failure of one leaves the old rows
      // and the old total in place together.
      this.history = recent;
      this.historyTotal = total;
    });
  }

  async #loadSections(): Promise<void> {
    this.sectionConfig = await homeSections.get();
  }

  /** Answers whether the user has chosen another mode. */
  async #readMode(): Promise<boolean> {
    const mode = await carouselMode.get();
    if (mode === this.carouselMode) return false;
    this.carouselMode = mode;
    return true;
  }

  /**
   * Gives selectFirst5Media the current mode, the titles with a backdrop, the slides now on view
   * unless the caller passes others, and the lookups it may use. An empty choice is stored as well
   * and clears the carousel, but then no favourite statuses are asked for.
   */
  async #chooseCarousel({ withBackdrop }: LibraryGroups, shown = this.carousel): Promise<void> {
    const { library, repository, favorites } = this.services;
    const { getScraperMediaHistoryWithMedia, getFavoriteMedia } = repository;
    const sources = {
      find: (title: ScraperMediaEntity) => library.find(title),
      getScraperMediaHistoryWithMedia,
      getFavoriteMedia,
    };
    await this.#choosing.run(async (step) => {
      const chosen = await step(selectFirst5Media(this.carouselMode, withBackdrop, shown, sources));
      this.carousel = chosen;
      const paths = chosen.map((media) => media.path);
      if (paths.length > 0) inBackground(favorites.checkMultipleFavoriteStatus(paths));
    });
  }
}

function openDetail(mediaEntity: ScraperMediaEntity): void {
  void appRouter.push(MediaDetailRoute({ mediaEntity }));
}
