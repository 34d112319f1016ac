import { type BackendMirror, DeleteFlag } from '../database/backend-mirror';
import type { VelmoraApiService } from './velmora-api-service';

/** Tells the account's server what the database changes. */
export function createDatabaseMirror(api: VelmoraApiService): BackendMirror {
  const deleteFlag = DeleteFlag.one;
  return {
    deleteMediaHistory: (mediaPath, flag) =>
      api.deleteMediaHistory({ mediaPath, deleteFlag: flag }),
    deleteMusicHistory: (mediaPath, flag) =>
      api.deleteMusicHistory({ mediaPath, deleteFlag: flag }),
    deleteMediaFavorite: (mediaPath) => api.deleteMediaFavorite({ mediaPath, deleteFlag }),
    deleteMusicFavorite: (mediaPath) => api.deleteMusicFavorite({ mediaPath, deleteFlag }),
    saveOrUpdateMusicHistory: (track) => api.saveOrUpdateMusicHistory(track),
    saveOrUpdateMusicFavorite: (mediaPath, scraperType, appUserId) =>
      api.saveOrUpdateMusicFavorite({ mediaPath, scraperType, appUserId }),
    deleteResourceLibraryAccount: (appUserId, type) =>
      api.deleteResourceLibraryAccount({ appUserId, type }),
  };
}
