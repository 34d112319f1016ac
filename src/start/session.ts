/*
 * Gives each login its own set of services and settles what one user leaves to the next. A session
 * is a Scope and the services that fillRegistry builds on it; begin and end both close the old
 * scope and fill the locator anew before they change any stored data. The database itself is
 * handed from session to session. begin then settles the owner of the data, stores the login and
 * loads the library; end removes the login and the traces, and puts the login back if a later step
 * fails.
 */
import {
  AccountStatusUpdatedEvent,
  AppEventBus,
  CollectionUpdatedEvent,
  FavoritesUpdatedEvent,
} from '../app/events';
import { locator } from '../app/locator';
import type { Belongings, Sessions } from '../app/sessions';
import { ApiRepository } from '../backend/api-repository';
import { createBackend } from '../backend/backend';
import { CurrentUser } from '../backend/current-user';
import { createDatabaseMirror } from '../backend/database-mirror';
import { DeviceLoginManager } from '../backend/device-login-manager';
import { HeldLogin } from '../backend/held-login';
import { RecommendList } from '../backend/recommend-list';
import { ReportUtils } from '../backend/report-utils';
import { UserApiService } from '../backend/user-api-service';
import type { UserInfo } from '../backend/user-info';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { inBackground } from '../base/in-background';
import { NetworkUtils } from '../base/network-utils';
import { Scope } from '../base/scope';
import {
  createPlaylists,
  createVideoCollections,
  Playlists,
  VideoCollections,
} from '../collections/kinds';
import type { AppDatabase } from '../database/app-database';
import { createDatabaseRepository, DatabaseRepository } from '../database/database-repository';
import { dataOwner } from '../database/user/data-owner';
import { seasonVersions } from '../detail/episodes/season-versions';
import { DownloadManager } from '../downloads/download-manager';
import { stopDownloads } from '../downloads/host-transfers';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { SeasonFiles } from '../episodes/season-files';
import { host } from '../host/current';
import { logcatd } from '../host/log';
import { FavoriteCubit } from '../library/favourites/favorite-cubit';
import { LibraryStore } from '../library/library-store';
import { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import { MiniPlayerState } from '../music/mini-player/mini-player-state';
import { MusicPlaybackController } from '../music/playback/music-playback-controller';
import { MusicFavorites } from '../music/songs/music-favorites';
import { MusicStore } from '../music/songs/music-store';
import { createVelmoraPlayer, VelmoraPlayer } from '../player/velmora-player';
import { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { ScraperMusicHelper } from '../scanner/scraper-music-helper';
import { ScraperService } from '../scanner/scraper-service';
import { ScraperTaskService } from '../scanner/scraper-task-service';
import { sendAccountCopies } from '../sources/accounts/account-copies';
import { MediaSourceAvailabilityService } from '../sources/accounts/media-source-availability-service';
import { SourceRemoval } from '../sources/accounts/source-removal';
import { Sources } from '../sources/sources';
import { WebDavManager } from '../sources/webdav/web-dav-manager';
import { SourceWork } from '../sync/source-work';
import { removeTraces } from './user-traces';

/** The sessions of the running app, one after the other; the first belongs to the login pages. */
export class UserSessions implements Sessions {
  #scope = new Scope();

  constructor(private readonly database: AppDatabase) {
    fillRegistry(database, this.#scope);
  }

  /**
   * Null means that there is nothing to ask: the data is not somebody else's, or each count is
   * zero. Nothing is erased here; that is left to begin.
   */
  async lossThrough(user: UserInfo): Promise<Belongings | null> {
    if (!(await dataOwner.isOtherThan(user))) return null;
    const belongings = await locator.get(DatabaseRepository).countBelongings();
    return Object.values(belongings).some((count) => count > 0) ? belongings : null;
  }

  async begin(user: UserInfo, login: HeldLogin | null): Promise<void> {
    // First, so that the last session is closed before the data changes hands. It also replaces
    // CurrentUser and the repository, so both are fetched only afterwards.
    this.#renew();
    locator.get(CurrentUser).loggedInAt = Date.now();
    const repository = locator.get(DatabaseRepository);
    // eraseAll is only handed over, and dataOwner decides whether it runs: a user who returns
    // keeps his data, the login of somebody else erases it.
    await dataOwner.claim(user, { eraseForNextOwner: () => eraseAll(repository) });
    // Not before: a login that was stored among the data of somebody else would speak for him.
    await login?.storeIn(repository);
    // Set after the token is stored, and before loadNickName, which gives up when there is no
    // info.
    locator.get(CurrentUser).info = user;
    // What waits belongs to the owner of the data, and this may be somebody else.
    if ((await dataOwner.key()) !== null) inBackground(repository.outbox.open());
    inBackground(loadNickName());
    await locator.get(LibraryStore).load();
    inBackground(locator.get(DownloadManager).ensureInitialized());
  }

  async end(): Promise<void> {
    // Taken before the renewal, which puts a new CurrentUser into the locator; the catch needs it
    // to restore the user.
    const user = locator.get(CurrentUser).info;
    // Started while the old session stands, but awaited inside the try, so that a failure here
    // restores the user too.
    const stopped = stopDownloads(host());
    this.#renew();
    const repository = locator.get(DatabaseRepository);
    let login: HeldLogin | null = null;
    try {
      await stopped;
      await dataOwner.leave();
      // Read before it is deleted, to be put back on failure. If an earlier step fails, login is
      // still null and the stored token has not been deleted.
      const stored = await repository.getToken();
      login = stored && new HeldLogin(stored);
      // First: an app that is killed meanwhile must not open with his login and half of his films.
      await repository.deleteToken();
      await removeTraces();
      await repository.deleteAllDatabaseData();
    } catch (error) {
      // He is still logged in, and can try again.
      if (login) await login.storeIn(repository).catch(() => {});
      // This goes to the CurrentUser of the new session, since the old scope is closed and stays
      // so. The DownloadManager is a new one for the same reason.
      locator.get(CurrentUser).info = user;
      inBackground(locator.get(DownloadManager).ensureInitialized());
      throw error;
    }
  }

  /**
   * The old scope is closed before its services are replaced. Whoever holds a service from an
   * earlier locator.get still has the old one and must ask again.
   */
  #renew(): void {
    this.#scope.close();
    this.#scope = new Scope();
    fillRegistry(this.database, this.#scope);
  }
}

/**
 * Goes further than a log-out, which leaves songs for their owner to find again; this is for the
 * case that somebody else takes over.
 */
async function eraseAll(repository: DatabaseRepository): Promise<void> {
  await removeTraces();
  await seasonVersions.forgetAll();
  await repository.eraseForNextOwner();
}

/** The account's own server knows the latest name. It may be slow, and nobody waits for a name. */
async function loadNickName(): Promise<void> {
  // Held across the request, so that even an answer that comes after a new login meets the object
  // of its own session.
  const currentUser = locator.get(CurrentUser);
  const { info } = currentUser;
  const { data } = await locator.get(UserApiService).requestAccountDetail();
  // He may have given himself another name meanwhile.
  if (!info || currentUser.info !== info || data.code !== 200) return;
  currentUser.info = { ...info, nickName: data.data?.nickName ?? null };
}

/** Everything of one session: the database first, then the backend, then what stands on both. */
function fillRegistry(appDatabase: AppDatabase, scope: Scope): void {
  const database = appDatabase.during(scope.signal);
  const events = new AppEventBus();
  // The backend keeps its tokens in the database, and the database tells the backend of changes.
  const tokens = {
    // The arrows put off the use of repository, which is declared further down because it needs
    // the backend first. Handing over its methods directly would throw here, before the
    // declaration has run. For the same reason createBackend must not call them at once.
    getToken: () => repository.getToken(),
    saveToken: (...token: Parameters<DatabaseRepository['saveToken']>) =>
      repository.saveToken(...token),
    deleteToken: () => repository.deleteToken(),
  };
  const backend = createBackend(tokens, scope.signal);
  const repository: DatabaseRepository = createDatabaseRepository({
    database,
    now: Date.now,
    fire: (event) => events.fire(event),
    log: logcatd,
    mirror: createDatabaseMirror(backend.mediaApi),
  });
  sendAccountCopies(repository, backend.mediaApi);
  // NetworkUtils outlives the session, so the scope keeps the means to stop listening; without it
  // a closed session would go on retrying its outbox.
  scope.add(
    NetworkUtils.onOfflineChanged((isOffline) => {
      if (!isOffline) inBackground(repository.outbox.retry());
    }),
  );
  const webDav = new WebDavManager(database.webDavConnectionDao, scope.signal);
  const sources = new Sources({
    host: host(),
    repository,
    backend: backend.mediaApi,
    signal: scope.signal,
    webDav,
  });
  // sources.find is handed on without its object, here and further down, so it has to work when
  // called on its own.
  const seasonFiles = new SeasonFiles({
    api: backend.mediaApi,
    repository,
    findSource: sources.find,
    cache: new EpisodeCacheHelper(repository),
  });

  locator.registerSingleton(AppEventBus, events);
  locator.registerSingleton(DatabaseRepository, repository);
  locator.registerSingleton(UserApiService, backend.userApi);
  locator.registerSingleton(VelmoraApiService, backend.mediaApi);
  locator.registerSingleton(ApiRepository, backend.apiRepository);
  locator.registerSingleton(CurrentUser, backend.currentUser);
  locator.registerSingleton(DeviceLoginManager, backend.deviceLogin);
  locator.registerSingleton(ReportUtils, backend.reports);
  locator.registerSingleton(WebDavManager, webDav);
  locator.registerSingleton(Sources, sources);
  locator.registerSingleton(SeasonFiles, seasonFiles);
  const scraperMedia = new ScraperMediaHelper(backend.mediaApi, repository, events);
  locator.registerSingleton(ScraperMediaHelper, scraperMedia);
  // Made at the first get. The factory may therefore ask for VelmoraPlayer, which is registered
  // only further down; a get during fillRegistry itself would come too early.
  locator.registerLazySingleton(
    ScraperService,
    () =>
      new ScraperService(
        {
          repository,
          events,
          media: scraperMedia,
          music: new ScraperMusicHelper(backend.mediaApi, repository),
          player: locator.get(VelmoraPlayer),
        },
        scope,
      ),
  );
  locator.registerLazySingleton(
    ScraperTaskService,
    () => new ScraperTaskService(repository, locator.get(ScraperService), sources.find),
  );
  const mediaServers = new EmbyRepositoryImpl(host().device, scope.signal);
  locator.registerSingleton(EmbyRepositoryImpl, mediaServers);
  locator.registerSingleton(
    VelmoraPlayer,
    createVelmoraPlayer({
      host: host(),
      repository,
      api: backend.mediaApi,
      findSource: sources.find,
      seasonFiles,
      mediaServers,
      events,
    }),
  );
  locator.registerLazySingleton(DownloadManager, () => {
    const player = locator.get(VelmoraPlayer);
    const downloads = new DownloadManager({ host: host(), repository, player }, scope);
    // Listening starts with the first use of the manager and ends with the scope.
    scope.add(events.on(AccountStatusUpdatedEvent, downloads.retryRefused));
    return downloads;
  });
  locator.registerLazySingleton(
    MediaSourceAvailabilityService,
    () =>
      new MediaSourceAvailabilityService(
        repository,
        backend.mediaApi,
        host().network,
        webDav,
        sources,
      ),
  );
  const work = new SourceWork(scope);
  locator.registerLazySingleton(SourceRemoval, () => {
    const stopScans = (type: string, connection: string) => {
      // A connection can have work in two places: in SourceWork and among the scans. A scan is
      // stopped only if type and connection both match, so one on another connection of the same
      // type goes on.
      work.stop(type, connection);
      locator
        .get(ScraperService)
        .stopScans(
          ({ source, connectionId }) => source.type === type && connectionId === connection,
        );
    };
    return new SourceRemoval({ repository, events, stopScans });
  });
  locator.registerSingleton(SourceWork, work);
  locator.registerLazySingleton(RecommendList, () => new RecommendList(backend.mediaApi));
  locator.registerLazySingleton(FavoriteCubit, () => {
    const favorites = new FavoriteCubit(repository);
    scope.add(events.on(FavoritesUpdatedEvent, () => inBackground(favorites.checkAgain())));
    return favorites;
  });
  locator.registerLazySingleton(
    MusicStore,
    () => new MusicStore(() => repository.getAllScraperMusic(-1), events, scope),
  );
  // Made at once, unlike the stores below, because the listener loads both on the event, whether
  // or not a page has used them.
  const videoCollections = createVideoCollections(backend.mediaApi);
  const playlists = createPlaylists(backend.mediaApi);
  locator.registerSingleton(VideoCollections, videoCollections);
  locator.registerSingleton(Playlists, playlists);
  // A scan has filled one of them.
  events.on(CollectionUpdatedEvent, () => {
    inBackground(videoCollections.load());
    inBackground(playlists.load());
  });
  locator.registerLazySingleton(MusicFavorites, () => {
    const favorites = new MusicFavorites(repository);
    favorites.follow(locator.get(MusicStore), scope);
    return favorites;
  });
  // Draws in the MusicStore and the MusicFavorites, and is itself drawn in by MiniPlayerState. The
  // chain runs one way; a factory that asked back for its own caller would go round in a circle.
  locator.registerLazySingleton(MusicPlaybackController, () => {
    const services = {
      host: host(),
      library: locator.get(MusicStore),
      repository,
      favorites: locator.get(MusicFavorites),
      backend: backend.mediaApi,
      player: locator.get(VelmoraPlayer),
    };
    return new MusicPlaybackController(services, scope);
  });
  locator.registerLazySingleton(
    MiniPlayerState,
    () => new MiniPlayerState(locator.get(MusicPlaybackController), scope),
  );
  // It gets a function that reads the films, not the films themselves: begin calls load on it once
  // the owner of the data is settled.
  locator.registerLazySingleton(
    LibraryStore,
    () => new LibraryStore(() => repository.getAllScraperMedia(), events, scope),
  );
}
