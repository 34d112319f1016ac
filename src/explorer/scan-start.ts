/*
 * Turns the chosen files and folders into stored tasks and starts the scanner without waiting for
 * it to finish. The order matters: an empty choice or a failed save returns false before the
 * scanner is called, so it starts only once the tasks are saved. For content other than music the
 * scanner also gets a callback for news, and folders are registered for tracking if the source
 * supports it.
 */
import { errorText } from '../base/mask-secrets';
import { FolderSyncTrackerEntity } from '../database/scans/folder-sync-tracker-entity';
import { ScraperTaskEntity } from '../database/scans/scraper-task-entity';
import { logcatd } from '../host/log';
import type { ScanRequest } from '../scanner/scan-request';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { ExplorerServices } from './explorer-services';

export type ScanServices = Pick<ExplorerServices, 'library' | 'scanner' | 'trackers' | 'news'>;

/**
 * Notes down what was chosen, then hands it to the scanner, which goes on when the page is gone.
 * False: nothing was started.
 */
export async function startScan(services: ScanServices, chosen: ScanRequest): Promise<boolean> {
  // Music scans keep folders and audio files only. Choosing nothing but videos therefore leaves an
  // empty list and ends in the toast below.
  const request = chosen.contentType === 'music' ? withoutVideos(chosen) : chosen;
  if (request.entries.length === 0) {
    dialogHost.showToast('请选择音乐文件或文件夹', 'warning');
    return false;
  }
  // One timestamp serves the whole choice, so all its rows carry the same taskId and tasks[0] can
  // stand for them. The check above guarantees that there is a first one.
  const tasks = tasksOf(request, Date.now());
  try {
    await services.library.saveScraperTasks(tasks, request.contentType);
  } catch (error) {
    console.error(`保存刮削任务到数据库时出错: ${errorText(error)}`);
    dialogHost.showToast('保存任务信息失败', 'warning');
    return false;
  }
  console.log(`刮削任务已保存到数据库，任务ID: ${tasks[0]!.taskId}，文件数量: ${tasks.length}`);
  dialogHost.showToast('整理任务已启动');
  logcatd(`startScraping collectionId: ${request.collectionId}`);
  const scan = { ...request, taskId: tasks[0]!.taskId };
  if (request.contentType === 'music') {
    // Not awaited: true means that the scan was started, not that it succeeded.
    void services.scanner.startScraping(scan);
    return true;
  }
  const { source, connectionId } = request;
  const hearNews = () => services.news.hear({ type: source.type, connectionId });
  void services.scanner.startScraping({ ...scan, hearNews });
  // The backend hears of the folders while the user is already back on the main page.
  if (source.can.trackFolders) void trackFolders(services, request);
  return true;
}

/**
 * Returns a copy, so the caller's request keeps its full list of entries.
 */
function withoutVideos(request: ScanRequest): ScanRequest {
  const entries = request.entries.filter((entry) => entry.isDirectory || entry.isAudio);
  return { ...request, entries };
}

/** One row for each entry; restarts walk them again. */
function tasksOf({ source, basePath, entries }: ScanRequest, now: number): ScraperTaskEntity[] {
  return entries.map((entry) =>
    ScraperTaskEntity.create({
      taskId: String(now),
      sourceType: source.type,
      basePath,
      filePath: entry.id,
      fileName: entry.name,
      fileId: entry.thirdPartId,
      isDirectory: entry.isDirectory,
      isVideo: entry.isVideo,
      fileSize: String(entry.size),
      modifiedDate: new Date(entry.modifiedAt).toISOString(),
      createdAt: now,
      status: 'pending',
    }),
  );
}

/** The chosen folders are looked through for new files from now on. */
async function trackFolders(services: ScanServices, request: ScanRequest): Promise<void> {
  const { source, connectionId, basePath } = request;
  const folders = request.entries.filter((entry) => entry.isDirectory);
  // One try surrounds the whole loop: a folder that throws ends the tracking of those after it and
  // skips the report, while the scan itself goes on.
  try {
    const { trackers } = services;
    const added = [];
    for (const { id, name } of folders) {
      const folder = { connectionId, folderId: id, folderName: name, folderPath: basePath };
      // A false answer leaves this folder out of the report and moves on to the next.
      if (!(await trackers.trackFolder({ ...folder, scraperType: source.type }))) continue;
      const now = Date.now();
      // lastSyncTime is in whole seconds, the other two in milliseconds: 1700000000123 is stored
      // as 1700000000 in the first.
      const times = { lastSyncTime: Math.floor(now / 1000), createdAt: now, updatedAt: now };
      const row = { ...folder, ...times, scraperType: source.type, videoFiles: 0 };
      added.push(FolderSyncTrackerEntity.create(row));
    }
    await trackers.reportUserTrackedFolders(source.type, connectionId, added);
    console.log(`Total ${folders.length} folders tracked for incremental sync`);
  } catch (error) {
    console.error(`Error tracking folder: ${errorText(error)}`);
  }
}
