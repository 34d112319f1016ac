/*
 * Reads and writes the rows of `download_task` over one connection. The two lookups for a file
 * narrow by source first, with the shared `SAME_SOURCE` condition, and then by path or by the
 * source's own id. Writes pass on what the connection reports: the id of the inserted row or the
 * number of changed ones.
 */
import type { Connection } from '../file/connection';
import { type FileSource, SAME_SOURCE } from '../library/file-source';
import { type DownloadTaskEntity, downloadTaskTable } from './download-task-entity';

export function downloadTaskDao(connection: Connection) {
  return {
    getAllDownloadTasks: () =>
      connection.all(downloadTaskTable, 'SELECT * FROM download_task ORDER BY createdAt DESC'),

    // `SAME_SOURCE` takes ?1 and ?2, so the source's two values must come first in the array. Rows
    // of every status are answered, newest first.
    getDownloadTasksByMediaPath: (source: FileSource, mediaPath: string) =>
      connection.all(
        downloadTaskTable,
        `SELECT * FROM download_task WHERE ${SAME_SOURCE} AND mediaPath = ?3 ORDER BY createdAt DESC`,
        [source.scraperType, source.connectionId, mediaPath],
      ),

    // When several rows match, the one changed last wins.
    getDownloadTaskByThirdPartIdAndStatus: (
      source: FileSource,
      thirdPartId: string,
      status: number,
    ) =>
      connection.first(
        downloadTaskTable,
        `SELECT * FROM download_task WHERE ${SAME_SOURCE} AND thirdPartId = ?3 AND status = ?4 ORDER BY updatedAt DESC LIMIT 1`,
        [source.scraperType, source.connectionId, thirdPartId, status],
      ),

    insertDownloadTask: async (task: DownloadTaskEntity) =>
      (await connection.run(downloadTaskTable.replace(task))).lastInsertRowid,

    updateDownloadTask: async (task: DownloadTaskEntity) =>
      (await connection.run(downloadTaskTable.update(task))).changes,

    deleteDownloadTaskById: async (id: number) => {
      await connection.run('DELETE FROM download_task WHERE id = ?1', [id]);
    },
  };
}
