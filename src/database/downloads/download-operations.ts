import type { DatabaseContext } from '../database-context';
import type { FileSource } from '../library/file-source';
import { DownloadStatus, type DownloadTaskEntity } from './download-task-entity';
import type { PickCode115Entity } from './pick-code-115-entity';

/** The library item that is about to play. */
export interface DownloadedItem extends FileSource {
  mediaPath: string;
  mediaType?: string | null;
  seasonNumber?: number | null;
  episodeNumber?: number | null;
  /** The source's id of the file. */
  thirdPartId?: string | null;
}

/** Files kept on the phone, and the codes under which the 115 drive hands out its files. */
export function downloadOperations({ database }: DatabaseContext) {
  return {
    /** Answers the new row's id. */
    saveDownloadTask: (task: DownloadTaskEntity) =>
      database.downloadTaskDao.insertDownloadTask(task),

    /** Answers how many rows changed: 0 when none has this id. */
    updateDownloadTask: (task: DownloadTaskEntity) =>
      database.downloadTaskDao.updateDownloadTask(task),

    getAllDownloadTasks: () => database.downloadTaskDao.getAllDownloadTasks(),
    /** The library's rows of all that is downloaded, or is to be. */
    getDownloadedMedia: () => database.scraperMediaDao.getDownloadedMedia(),
    deleteDownloadTaskById: (id: number) => database.downloadTaskDao.deleteDownloadTaskById(id),

    /**
     * The completed download of an item, by its file or else by its title. The file on the phone may
     * be gone: the caller looks.
     */
    async findCompletedDownloadTask(item: DownloadedItem): Promise<DownloadTaskEntity | null> {
      const dao = database.downloadTaskDao;
      const byFile =
        item.thirdPartId &&
        (await dao.getDownloadTaskByThirdPartIdAndStatus(
          item,
          item.thirdPartId,
          DownloadStatus.completed,
        ));
      if (byFile) return byFile;
      const tasks = await dao.getDownloadTasksByMediaPath(item, item.mediaPath);
      return tasks.find((task) => isDownloadOf(task, item)) ?? null;
    },

    savePickCode115: (row: PickCode115Entity) => database.pickCode115Dao.insert(row),
    getPickCode115ByFileId: (fileId: string) => database.pickCode115Dao.getByFileId(fileId),
  };
}

function isDownloadOf(task: DownloadTaskEntity, item: DownloadedItem): boolean {
  if (task.status !== DownloadStatus.completed) return false;
  if (item.mediaType !== 'tv') return !task.episodeNumber;
  const sameSeason = item.seasonNumber == null || item.seasonNumber === task.seasonNumber;
  return item.episodeNumber != null && item.episodeNumber === task.episodeNumber && sameSeason;
}
