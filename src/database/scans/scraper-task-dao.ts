/*
 * Holds the SQL for the rows of chosen files, bound to one connection. Reads pass the table along
 * with the query, so that rows come back as entities, with real booleans for instance. All lists
 * are ordered by createdAt, newest first.
 */
import type { Connection } from '../file/connection';
import { type ScraperTaskEntity, scraperTaskTable } from './scraper-task-entity';

export function scraperTaskDao(connection: Connection) {
  return {
    insertTasks: async (tasks: readonly ScraperTaskEntity[]) => {
      // All rows go out in one batch rather than one request per file. An empty list becomes an
      // empty batch.
      await connection.batch(tasks.map((task) => scraperTaskTable.insert(task)));
    },

    clearAllTasks: async () => {
      await connection.run('DELETE FROM scraper_task');
    },

    updateTaskStatus: async (taskId: string, status: string, updatedAt: number) => {
      // The numbers tie each placeholder to a position in the array, so taskId can come first
      // there although the SQL uses it last.
      await connection.run(
        'UPDATE scraper_task SET status = ?2, updatedAt = ?3 WHERE taskId = ?1',
        [taskId, status, updatedAt],
      );
    },

    getTasksByTaskId: (taskId: string) =>
      connection.all(
        scraperTaskTable,
        'SELECT * FROM scraper_task WHERE taskId = ?1 ORDER BY createdAt DESC',
        [taskId],
      ),

    getFailedTasks: () =>
      connection.all(
        scraperTaskTable,
        "SELECT * FROM scraper_task WHERE status = 'failed' ORDER BY createdAt DESC",
      ),

    // Together with the failed ones these cover the three known statuses; a row with any other
    // status is found only by its task id.
    getUnfinishedTasks: () =>
      connection.all(
        scraperTaskTable,
        "SELECT * FROM scraper_task WHERE status IN ('pending', 'processing') ORDER BY createdAt DESC",
      ),
  };
}
