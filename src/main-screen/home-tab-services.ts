/*
 * Gathers what the home tab's state needs, so that the state itself never touches the locator.
 * Most services are handed over as they are; the media servers, the sync and the player are
 * wrapped in small functions of the shape the tab expects.
 */
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { getAutoDetectMediaOnStartup } from '../app/preferences';
import { inBackground } from '../base/in-background';
import { VideoCollections } from '../collections/kinds';
import { DatabaseRepository } from '../database/database-repository';
import { FavoriteCubit } from '../library/favourites/favorite-cubit';
import type { HomeTabServices } from '../library/home/home-tab-state';
import { LibraryStore } from '../library/library-store';
import { EmbyRepositoryImpl } from '../media-servers/emby-repository-impl';
import { VelmoraPlayer } from '../player/velmora-player';
import { ScraperTaskService } from '../scanner/scraper-task-service';
import { createSyncManager } from '../sync/sync-services';

/** What the home tab takes from the registry. */
export function homeTabServices(): HomeTabServices {
  const servers = locator.get(EmbyRepositoryImpl);
  const library = locator.get(LibraryStore);
  return {
    library,
    repository: locator.get(DatabaseRepository),
    collections: locator.get(VideoCollections),
    mediaServers: {
      // The tab gets the bare list of views, without the envelope around it.
      getViews: async (connection) => (await servers.getViews(connection)).Items,
      libraryImage: (connection, { Id, ImageTags }) =>
        servers.itemImage(connection, Id, ImageTags?.Primary),
    },
    scan: {
      tasks: locator.get(ScraperTaskService),
      // A new manager for each sync, and none before the first.
      syncAll: (report) => createSyncManager().syncAll(report),
      getAutoDetectMediaOnStartup,
    },
    events: locator.get(AppEventBus),
    // The player is looked up only when something is played. The tab has nothing to await, so a
    // failure goes to inBackground.
    playScraperMedia: (media) => inBackground(locator.get(VelmoraPlayer).playScraperMedia(media)),
    favorites: locator.get(FavoriteCubit),
  };
}
