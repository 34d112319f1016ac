import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { getAutoDetectMediaOnStartup } from '../app/preferences';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { inBackground } from '../base/in-background';
import { DatabaseRepository } from '../database/database-repository';
import { FavoriteCubit } from '../library/favourites/favorite-cubit';
import type { HomeTabServices } from '../library/home/home-tab-state';
import { LibraryStore } from '../library/library-store';
import { VelmoraPlayer } from '../player/velmora-player';
import { ScraperTaskService } from '../scanner/scraper-task-service';
import { SyncManager } from '../sync/sync-manager';

/** What the home tab takes from the registry. */
export function homeTabServices(): HomeTabServices {
  return {
    library: locator.get(LibraryStore),
    repository: locator.get(DatabaseRepository),
    backend: locator.get(VelmoraApiService),
    // No kind of media server can be added yet, so nobody is ever asked.
    mediaServers: { getViews: async () => [], libraryImage: () => ({ url: '', headers: {} }) },
    scan: {
      tasks: locator.get(ScraperTaskService),
      syncAll: (report) => locator.get(SyncManager).syncAll(report),
      getAutoDetectMediaOnStartup,
    },
    events: locator.get(AppEventBus),
    playScraperMedia: (media) => inBackground(locator.get(VelmoraPlayer).playScraperMedia(media)),
    favorites: locator.get(FavoriteCubit),
  };
}
