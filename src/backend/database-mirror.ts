import type { BackendMirror } from '../database/user/backend-mirror';
import type { VelmoraApiService } from './velmora-api-service';

/** How much of a history or of the favourites the server deletes. */
const [ONE, ALL] = [1, 2];

/** Tells the account's server what the database changes. */
export function createDatabaseMirror(api: VelmoraApiService): BackendMirror {
  return {
    saveOrUpdateMediaFavorite: (mediaPath, scraperType, appUserId) =>
      api.saveOrUpdateMediaFavorite({ mediaPath, appUserId, scraperType }),
    deleteMediaFavorite: (mediaPath) => api.deleteMediaFavorite({ mediaPath, deleteFlag: ONE }),
    saveOrUpdateMediaHistory: (video) => api.saveOrUpdateMediaHistory(video),
    deleteMediaHistory: (path) =>
      api.deleteMediaHistory({ mediaPath: path ?? '', deleteFlag: path === null ? ALL : ONE }),
    saveOrUpdateMusicFavorite: (mediaPath, scraperType, appUserId) =>
      api.saveOrUpdateMusicFavorite({ mediaPath, scraperType, appUserId }),
    deleteMusicFavorite: (mediaPath) => api.deleteMusicFavorite({ mediaPath, deleteFlag: ONE }),
    saveOrUpdateMusicHistory: (track) => api.saveOrUpdateMusicHistory(track),
    deleteMusicHistory: (mediaPath) =>
      api.deleteMusicHistory({ mediaPath, deleteFlag: mediaPath === null ? ALL : ONE }),
    deleteScraperResults: (scraperType, appUserId, paths, operateType) =>
      api.deleteScraperResults({ scraperType, appUserId, operateType, deviceType: 'phone' }, [
        ...paths,
      ]),
    deleteResourceLibraryAccount: (appUserId, type) =>
      api.deleteResourceLibraryAccount({ appUserId, type }),
    deleteResourceLibraryAccountByType: (type) => api.deleteResourceLibraryAccountByType({ type }),
  };
}
