/*
 * Keeps in folder_sync_tracker when a folder of a source was last synced. A tracker is addressed
 * by source type, connection and folder together. Storing one writes the whole row, while later
 * syncs only move its two times forward through the update.
 */
import type { Connection } from '../file/connection';
import { type FolderSyncTrackerEntity, folderSyncTrackerTable } from './folder-sync-tracker-entity';

/** A connection id of null finds rows without one only; the empty text is an id like any other. */
export function folderSyncTrackerDao(connection: Connection) {
  return {
    // Answers the rowid under which the tracker was stored.
    insertFolderSyncTracker: async (tracker: FolderSyncTrackerEntity) =>
      (await connection.run(folderSyncTrackerTable.replace(tracker))).lastInsertRowid,

    // IS compares like "=" but also holds between two nulls, so one statement serves folders with
    // and without a connection.
    getFolderSyncTracker: (scraperType: string, connectionId: string | null, folderId: string) =>
      connection.first(
        folderSyncTrackerTable,
        'SELECT * FROM folder_sync_tracker WHERE scraperType = ?1 AND connectionId IS ?2 AND folderId = ?3 LIMIT 1',
        [scraperType, connectionId, folderId],
      ),

    getFolderSyncTrackersByType: (scraperType: string, connectionId: string | null) =>
      connection.all(
        folderSyncTrackerTable,
        'SELECT * FROM folder_sync_tracker WHERE scraperType = ?1 AND connectionId IS ?2 ORDER BY updatedAt DESC',
        [scraperType, connectionId],
      ),

    // Touches nothing and reports no error when no tracker fits, so the tracker has to be inserted
    // first.
    updateFolderSyncTime: async (
      scraperType: string,
      connectionId: string,
      folderId: string,
      lastSyncTime: number,
      updatedAt: number,
    ) => {
      await connection.run(
        'UPDATE folder_sync_tracker SET lastSyncTime = ?4, updatedAt = ?5 WHERE scraperType = ?1 AND connectionId = ?2 AND folderId = ?3',
        [scraperType, connectionId, folderId, lastSyncTime, updatedAt],
      );
    },

    // Compares with "=", so a tracker whose connectionId is null is not matched.
    deleteFolderSyncTracker: async (
      scraperType: string,
      connectionId: string,
      folderId: string,
    ) => {
      await connection.run(
        'DELETE FROM folder_sync_tracker WHERE scraperType = ?1 AND connectionId = ?2 AND folderId = ?3',
        [scraperType, connectionId, folderId],
      );
    },

    deleteAllFolderSyncTrackers: async () => {
      await connection.run('DELETE FROM folder_sync_tracker');
    },
  };
}
