import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { ApiRepository } from '../backend/api-repository';
import { createBackend } from '../backend/backend';
import { CurrentUser } from '../backend/current-user';
import { createDatabaseMirror } from '../backend/database-mirror';
import { DeviceLoginManager } from '../backend/device-login-manager';
import { ReportUtils } from '../backend/report-utils';
import { UserApiService } from '../backend/user-api-service';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { Scope } from '../base/scope';
import { AppDatabase } from '../database/app-database';
import { createDatabaseRepository, DatabaseRepository } from '../database/database-repository';
import { libraryMemory } from '../database/library-memory';
import { openAppDatabase } from '../database/open-app-database';
import { host } from '../host/current';
import { logcatd } from '../host/log';
import { FavoriteCubit } from '../library/favourites/favorite-cubit';
import { LibraryStore } from '../library/library-store';
import { RecommendList } from '../main-screen/recommend-list';
import { createVelmoraPlayer, VelmoraPlayer } from '../player/velmora-player';
import { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { ScraperService } from '../scanner/scraper-service';
import { ScraperTaskService } from '../scanner/scraper-task-service';
import { findSource } from '../sources/sources';

/**
 * Fills the registry: the database first, then the backend, then what stands on both. Everything
 * here lives as long as the app.
 */
export async function initializeDependencies(): Promise<void> {
  const database = await openAppDatabase(host());
  const events = new AppEventBus();
  // The backend keeps its tokens in the database, and the database tells the backend of changes.
  const backend = createBackend({
    getToken: () => repository.getToken(),
    saveToken: (...token) => repository.saveToken(...token),
    deleteToken: () => repository.deleteToken(),
  });
  const repository: DatabaseRepository = createDatabaseRepository({
    database,
    now: Date.now,
    fire: (event) => events.fire(event),
    log: logcatd,
    mirror: createDatabaseMirror(backend.mediaApi),
    memory: libraryMemory,
  });

  locator.registerSingleton(AppDatabase, database);
  locator.registerSingleton(DatabaseRepository, repository);
  locator.registerSingleton(UserApiService, backend.userApi);
  locator.registerSingleton(VelmoraApiService, backend.mediaApi);
  locator.registerSingleton(ApiRepository, backend.apiRepository);
  const scraperMedia = new ScraperMediaHelper(backend.mediaApi, repository, events);
  locator.registerSingleton(ScraperMediaHelper, scraperMedia);
  locator.registerLazySingleton(
    ScraperService,
    () => new ScraperService({ repository, media: scraperMedia, events }),
  );
  locator.registerLazySingleton(
    ScraperTaskService,
    () => new ScraperTaskService(repository, locator.get(ScraperService)),
  );
  locator.registerSingleton(
    VelmoraPlayer,
    createVelmoraPlayer({ host: host(), repository, api: backend.mediaApi, findSource }),
  );
  locator.registerSingleton(CurrentUser, backend.currentUser);
  locator.registerSingleton(DeviceLoginManager, backend.deviceLogin);
  locator.registerSingleton(ReportUtils, backend.reports);
  locator.registerSingleton(AppEventBus, events);
  locator.registerSingleton(RecommendList, new RecommendList(backend.mediaApi));
  locator.registerSingleton(FavoriteCubit, new FavoriteCubit(repository, backend.mediaApi));
  locator.registerLazySingleton(
    LibraryStore,
    () =>
      new LibraryStore(() => repository.getAllScraperMedia(), libraryMemory, events, new Scope()),
  );
}
