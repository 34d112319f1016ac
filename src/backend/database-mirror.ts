/*
 * Translates changes of the local database into calls of the media API. Saved favourites, played
 * items, scraper results and chosen folders are passed straight on, and the caller gets the API's
 * own promise. Several removals are also noted through `OwnRemovals`, under the name of a log and
 * the names of what went. These take one of two ways: `serverFirst` waits for the server's consent
 * before it notes anything, while `OwnRemovals.tell` is handed the names together with a function
 * that sends the request and says whether it was accepted.
 */
import { AppUserIdManager } from '../app/app-user-id-manager';
import type { Answer } from '../base/http/operation';
import { accountName } from '../database/logins/account-operations';
import type { BackendMirror } from '../database/user/backend-mirror';
import { OwnRemovals } from '../database/user/own-removals';
import { backendPages } from './backend-pages';
import { type BaseResponseInfo, checkTaken, isSuccess } from './envelope';
import { ReportScraperResultsRequest } from './scan-results';
import type { VelmoraApiService } from './velmora-api-service';

/** How much of a history or of the favourites the server deletes. */
const [ONE, ALL] = [1, 2];

/** Logs of removals, which all devices of the user read. */
export const ACCOUNT_LOG = 'accounts';
export const HISTORY_LOG = 'history';
/**
 * Each pair of source type and account has a log of its own: `samba` and `7` give `samba/7`.
 */
export const resultLog = (type: string, appUserId: string) => `${type}/${appUserId}`;

/** Stands for the path where all of a history, or of the library, went. */
export const ALL_VIDEOS = 'all videos';
export const ALL_MUSIC = 'all music';

/** Tells the account's server what the database changes. */
export function createDatabaseMirror(api: VelmoraApiService): BackendMirror {
  return {
    saveOrUpdateMediaFavorite: (mediaPath, scraperType, appUserId) =>
      api.saveOrUpdateMediaFavorite({ mediaPath, appUserId, scraperType }),
    deleteMediaFavorite: (mediaPath) => api.deleteMediaFavorite({ mediaPath, deleteFlag: ONE }),
    saveOrUpdateMediaHistory: (video) => api.saveOrUpdateMediaHistory(video),
    async deleteMediaHistory(mediaPath) {
      if (mediaPath === null) {
        const cleared = api.deleteMediaHistory({ mediaPath: '', deleteFlag: ALL });
        return serverFirst(cleared, HISTORY_LOG, [ALL_VIDEOS]);
      }
      // Wrapped in a function, so the request starts when `OwnRemovals.tell` calls it and not on
      // this line.
      const forget = () => taken(api.deleteMediaHistory({ mediaPath, deleteFlag: ONE }));
      return OwnRemovals.tell(HISTORY_LOG, [mediaPath], forget);
    },
    saveOrUpdateMusicFavorite: (mediaPath, scraperType, appUserId) =>
      api.saveOrUpdateMusicFavorite({ mediaPath, scraperType, appUserId }),
    deleteMusicFavorite: (mediaPath) => api.deleteMusicFavorite({ mediaPath, deleteFlag: ONE }),
    saveOrUpdateMusicHistory: (track) => api.saveOrUpdateMusicHistory(track),
    async deleteMusicHistory(mediaPath) {
      if (mediaPath !== null) return api.deleteMusicHistory({ mediaPath, deleteFlag: ONE });
      const cleared = api.deleteMusicHistory({ mediaPath, deleteFlag: ALL });
      return serverFirst(cleared, HISTORY_LOG, [ALL_MUSIC]);
    },
    // Finds when the given paths were last watched. A path the history lacks is missing from the
    // result, and one without a time gets 0. If a path occurs more than once in the pages read,
    // the record read last wins.
    async lastPlayed(paths) {
      const played = new Map<string, number>();
      for await (const records of backendPages(api.getMediaHistoryPage)) {
        for (const { mediaPath, watchedAt } of records) {
          if (mediaPath && paths.has(mediaPath)) played.set(mediaPath, watchedAt ?? 0);
        }
        // Saves requests once every path is found: with two paths that both stand on the first
        // page, the size is 2 and no second page is needed. One path unknown to the server means
        // reading to the end.
        if (played.size === paths.size) break;
      }
      return played;
    },
    updateScraperResults(media, appUserId) {
      const { scraperType, path, connectionId } = media;
      const request = ReportScraperResultsRequest.fromScraperMediaEntity(media, { connectionId });
      return api.updateScraperResults({ scraperType: scraperType ?? '', appUserId, path }, request);
    },
    deleteScraperResults(scraperType, appUserId, paths, operateType) {
      const query = { scraperType, appUserId, operateType, deviceType: 'phone' };
      const removed = api.deleteScraperResults(query, [...paths]);
      return serverFirst(removed, resultLog(scraperType, appUserId), paths);
    },
    reportChosenFolders: (folders) => api.reportScraperPathRecords([...folders]),
    deleteResourceLibraryAccount: (appUserId, type) =>
      OwnRemovals.tell(ACCOUNT_LOG, [accountName(type, appUserId)], () =>
        taken(api.deleteResourceLibraryAccount({ appUserId, type })),
      ),
    async deleteResourceLibraryAccountByType(type) {
      const appUserId = await AppUserIdManager.getAppUserIdByType(type);
      // Without a known account id there is no name to note, so the list stays empty, but the
      // request is still handed over.
      const removed = appUserId ? [accountName(type, appUserId)] : [];
      const remove = () => taken(api.deleteResourceLibraryAccountByType({ type }));
      return OwnRemovals.tell(ACCOUNT_LOG, removed, remove);
    },
  };
}

/**
 * A removal that the phone does only after the server. It is noted down no sooner: when the app ends
 * while it waits, the server's log brings the removal here.
 */
async function serverFirst(
  asked: Promise<Answer<BaseResponseInfo>>,
  log: string,
  removed: readonly string[],
): Promise<void> {
  // Throws on a refusal, and a failed request rejects here too, so in both cases the log stays
  // untouched.
  checkTaken((await asked).data);
  await OwnRemovals.add(log, removed);
}

/**
 * Stricter than `checkTaken`: an answer with code 0 and no success flag gives false here but
 * passes there. A request that fails rejects instead of giving false.
 */
async function taken(sent: Promise<Answer<BaseResponseInfo>>): Promise<boolean> {
  return isSuccess((await sent).data);
}
