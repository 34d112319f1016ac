/*
 * Forms the part of the repository that deals with scan tasks and folder trackers. Most calls go
 * straight to a DAO; what is added here is the current time from the context's clock and the care
 * for two values kept outside the tables. Those values, MusicTasks and IncompleteScans, refer to
 * scans by task id, so they have to be cleared together with the task rows.
 */
import type { DatabaseContext } from '../database-context';
import type { FolderSyncTrackerEntity } from './folder-sync-tracker-entity';
import { IncompleteScans } from './incomplete-scans';
import { MusicTasks } from './music-tasks';
import type { ScraperTaskEntity } from './scraper-task-entity';

/** What the user handed to scans, and which folders are looked through again. */
export function scanOperations({ database, now }: DatabaseContext) {
  return {
    async saveScraperTasks(
      tasks: readonly ScraperTaskEntity[],
      contentType: 'video' | 'music' = 'video',
    ): Promise<void> {
      // The first task speaks for the whole list, so a list must belong to one request and one
      // task id. The id is noted before the rows are stored: if noting fails, no music rows are
      // left behind that would pass for a film scan. An empty list has no id to note.
      if (contentType === 'music' && tasks[0]) await MusicTasks.remember(tasks[0].taskId);
      await database.scraperTaskDao.insertTasks(tasks);
    },

    // Reaches all rows of the task at once; there is no way here to mark a single file.
    updateScraperTaskStatus: (taskId: string, status: string) =>
      database.scraperTaskDao.updateTaskStatus(taskId, status, now()),

    getScraperTasksByTaskId: (taskId: string) => database.scraperTaskDao.getTasksByTaskId(taskId),
    getFailedScraperTasks: () => database.scraperTaskDao.getFailedTasks(),
    getUnfinishedScraperTasks: () => database.scraperTaskDao.getUnfinishedTasks(),
    async clearAllScraperTasks(): Promise<void> {
      // The rows go first, so a failure here leaves the notes about them in place.
      await database.scraperTaskDao.clearAllTasks();
      await MusicTasks.forgetAll();
      await IncompleteScans.forgetAll();
    },

    // A tracker with the same type, connection and folder is replaced, unless its connection id is
    // null.
    insertFolderSyncTracker: (tracker: FolderSyncTrackerEntity) =>
      database.folderSyncTrackerDao.insertFolderSyncTracker(tracker),

    /** A connection id of null finds only trackers without one; the empty text is an id. */
    getFolderSyncTracker: (scraperType: string, connectionId: string | null, folderId: string) =>
      database.folderSyncTrackerDao.getFolderSyncTracker(scraperType, connectionId, folderId),

    /** The most recently changed first. */
    getFolderSyncTrackersByType: (scraperType: string, connectionId: string | null) =>
      database.folderSyncTrackerDao.getFolderSyncTrackersByType(scraperType, connectionId),

    /** The time of the walk is in seconds. */
    updateFolderSyncTime: (
      scraperType: string,
      connectionId: string,
      folderId: string,
      lastSyncTime: number,
    ) =>
      database.folderSyncTrackerDao.updateFolderSyncTime(
        scraperType,
        connectionId,
        folderId,
        lastSyncTime,
        now(),
      ),

    deleteFolderSyncTracker: (scraperType: string, connectionId: string, folderId: string) =>
      database.folderSyncTrackerDao.deleteFolderSyncTracker(scraperType, connectionId, folderId),

    deleteAllFolderSyncTrackers: () => database.folderSyncTrackerDao.deleteAllFolderSyncTrackers(),
  };
}
