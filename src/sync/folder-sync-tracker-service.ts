import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import { PAGE_SIZE } from '../backend/backend-pages';
import { isSuccess } from '../backend/envelope';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { accountName } from '../database/logins/account-operations';
import { FolderSyncTrackerEntity } from '../database/scans/folder-sync-tracker-entity';
import { logcatd } from '../host/log';
import { mediaPathKey, prefixOf } from '../sources/media-path-key';
import type { Sources } from '../sources/sources';

/** A folder that is looked through again, as the scanner names it. */
export interface TrackedFolder {
  readonly id: string;
  readonly name: string;
  /** Names of the folders above it, joined with "/". */
  readonly above: string;
}

interface ChosenFolder {
  readonly scraperType: string;
  readonly connectionId: string;
  readonly folderId: string;
  readonly folderName: string;
  readonly folderPath: string;
}

/**
 * The folders that the user has once chosen for a scan of films, here or on another device: what comes
 * into them later is found by itself.
 */
export class FolderSyncTrackerService {
  constructor(
    private readonly repository: DatabaseRepository,
    private readonly backend: Pick<VelmoraApiService, 'getScraperPathRecordPage'>,
    private readonly findSource: Sources['find'],
  ) {}

  /** True when the folder was not tracked before. */
  async trackFolder(folder: ChosenFolder): Promise<boolean> {
    const { scraperType, connectionId, folderId, folderName, folderPath } = folder;
    logcatd(
      `trackFolder scraperType: ${scraperType}, connectionId: ${connectionId}, folderId: ${folderId}, folderName: ${folderName}, folderPath: ${folderPath}`,
    );
    return orElse(false, async () => {
      const now = Date.now();
      if (await this.repository.getFolderSyncTracker(scraperType, connectionId, folderId)) {
        const seconds = Math.floor(now / 1000);
        await this.repository.updateFolderSyncTime(scraperType, connectionId, folderId, seconds);
        return false;
      }
      await this.repository.insertFolderSyncTracker(newTracker(folder, now));
      return true;
    });
  }

  untrackFolder(scraperType: string, connectionId: string, folderId: string): Promise<void> {
    return orElse(undefined, () =>
      this.repository.deleteFolderSyncTracker(scraperType, connectionId, folderId),
    );
  }

  /** The most recently chosen first. */
  getTrackedFolders(type: string, connectionId: string | null): Promise<FolderSyncTrackerEntity[]> {
    return this.repository.getFolderSyncTrackersByType(type, connectionId);
  }

  /** Each of a source's folders once, also those that were chosen on other devices. */
  async getFolders(type: string, connectionId: string): Promise<TrackedFolder[]> {
    const folders = new Map<string, TrackedFolder>();
    for (const tracker of await this.#trackersOf(type, connectionId)) {
      if (!folders.has(tracker.folderId)) folders.set(tracker.folderId, toFolder(tracker));
    }
    return [...folders.values()];
  }

  /** Forgets the folders of which the library holds nothing any more; answers how many. */
  cleanupOrphanedTrackers(type: string, connectionId: string): Promise<number> {
    return orElse(0, async () => {
      let removed = 0;
      for (const [key, tracker] of await this.#keyed(type, connectionId)) {
        if (await this.repository.hasScraperMediaByPathPattern(key)) continue;
        await this.untrackFolder(type, tracker.connectionId ?? '', tracker.folderId);
        removed++;
      }
      return removed;
    });
  }

  /** The media path keys of a source's folders. */
  getFolderKeys(type: string, connectionId: string): Promise<ReadonlySet<string>> {
    return orElse(new Set(), async () => {
      const folders = await this.#keyed(type, connectionId);
      return new Set(folders.map(([key]) => key));
    });
  }

  async #keyed(type: string, connectionId: string): Promise<[string, FolderSyncTrackerEntity][]> {
    const source = this.findSource(type);
    if (!source) return [];
    const prefix = await prefixOf(source, connectionId);
    return (await this.#trackersOf(type, connectionId)).map((tracker) => {
      const { id: thirdPartId, name, above } = toFolder(tracker);
      return [mediaPathKey(source, prefix, above, { name, thirdPartId }), tracker];
    });
  }

  /**
   * Tells the user's other devices of new folders, if need be later; answers whether the server has heard
   * of them.
   */
  reportUserTrackedFolders(
    sourceType: string,
    connectionId: string,
    trackers: readonly FolderSyncTrackerEntity[],
  ): Promise<boolean> {
    return orElse(false, async () => {
      const appUserId = await getAppUserId(sourceType, connectionId);
      if (!appUserId) return false;
      if (trackers.length === 0) return true;
      const records = trackers.map(({ folderPath, folderName, folderId, ...tracker }) => {
        if (folderPath === null || folderName === null) throw new Error('A folder without a path');
        return {
          type: tracker.scraperType,
          appUserId,
          path: `${folderPath}/${folderName}`,
          folderId,
          folderName,
          connectionId: tracker.connectionId ?? '',
        };
      });
      const name = `${accountName(sourceType, appUserId)}/${records[0]!.folderId}`;
      return this.repository.outbox.tell('folders', name, records);
    });
  }

  /** Tracks what other devices have reported. */
  syncUserTrackedFolders(): Promise<boolean> {
    return orElse(false, async () => {
      const page = { page: 1, pageSize: PAGE_SIZE };
      const { data: answer } = await this.backend.getScraperPathRecordPage(page);
      if (!isSuccess(answer)) return false;
      for (const record of answer.data ?? []) {
        const { type: scraperType, folderId, folderName, path: folderPath } = record;
        const connectionId = record.appUserId;
        if (await this.#isTracked(scraperType, connectionId, folderId)) continue;
        const folder = { scraperType, connectionId, folderId, folderName, folderPath };
        await this.repository.insertFolderSyncTracker(newTracker(folder, Date.now()));
      }
      return true;
    });
  }

  async #isTracked(type: string, appUserId: string, folderId: string): Promise<boolean> {
    // The folders that were chosen here carry no account of a drive.
    const places = isDriveType(type) ? [appUserId || null, ''] : [appUserId || null];
    for (const place of places) {
      if (await this.repository.getFolderSyncTracker(type, place, folderId)) return true;
    }
    return false;
  }

  /** Folders of a drive stand there without an account when chosen here, else with it. */
  async #trackersOf(type: string, connectionId: string): Promise<FolderSyncTrackerEntity[]> {
    const chosen = await this.getTrackedFolders(type, connectionId);
    const account = isDriveType(type) && (await AppUserIdManager.getAppUserIdByType(type));
    return account ? [...chosen, ...(await this.getTrackedFolders(type, account))] : chosen;
  }
}

/** The id under which the backend keeps what belongs to a source; null: it keeps nothing. */
async function getAppUserId(sourceType: string, connectionId: string): Promise<string | null> {
  const type = sourceType.toLowerCase();
  if (isDriveType(type)) return AppUserIdManager.getAppUserIdByType(type);
  return ['webdav', 'samba', 'nfs'].includes(type) ? connectionId : null;
}

function newTracker(folder: ChosenFolder, now: number): FolderSyncTrackerEntity {
  const times = { lastSyncTime: Math.floor(now / 1000), createdAt: now, updatedAt: now };
  return FolderSyncTrackerEntity.create({ ...folder, ...times, videoFiles: 0 });
}

/** What came from another device holds the path of the folder itself, with a "/" before it. */
function toFolder(tracker: FolderSyncTrackerEntity): TrackedFolder {
  const { folderId: id, folderName, folderPath, connectionId, scraperType } = tracker;
  const path = folderPath ?? '';
  const name = folderName ?? 'Unknown';
  const isOwnPath = isDriveType(scraperType) && Boolean(connectionId);
  if (!isOwnPath) return { id, name, above: path };
  const above = path.slice(0, Math.max(0, path.lastIndexOf('/')));
  return { id, name, above: above.replace(/^\//, '') };
}

async function orElse<T>(value: T, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    console.log(`Tracked folders: ${errorText(error)}`);
    return value;
  }
}
