import { isDriveType } from '../app/app-user-id-manager';
import { FileUtils } from '../base/file-utils';
import { groupBy } from '../base/group-by';
import type { DatabaseRepository } from '../database/database-repository';
import { IncompleteScans } from '../database/scans/incomplete-scans';
import { MusicTasks } from '../database/scans/music-tasks';
import type { ScraperTaskEntity } from '../database/scans/scraper-task-entity';
import { logcatd } from '../host/log';
import type { SavedEntry, SourceEntry } from '../sources/source-driver';
import { isStillAway } from '../sources/source-presence';
import type { Sources } from '../sources/sources';
import type { ScraperService } from './scraper-service';

/**
 * Everything that the user ever chose for a scan is written down as a task. Tasks never end: each
 * restart looks through their folders again and finds what is new there. At sources that are followed
 * in another way, or not at all, it only looks for what a scan has missed.
 */
export class ScraperTaskService {
  constructor(
    private readonly repository: DatabaseRepository,
    private readonly scanner: Pick<ScraperService, 'startScraping' | 'isScanning'>,
    private readonly findSource: Sources['find'],
  ) {}

  getTasksByTaskId(taskId: string): Promise<ScraperTaskEntity[]> {
    return this.repository.getScraperTasksByTaskId(taskId);
  }
  getFailedTasks(): Promise<ScraperTaskEntity[]> {
    return this.repository.getFailedScraperTasks();
  }
  /** Also those whose scan has ended well. */
  getUnfinishedTasks(): Promise<ScraperTaskEntity[]> {
    return this.repository.getUnfinishedScraperTasks();
  }
  deleteAllTasks(): Promise<void> {
    return this.repository.clearAllScraperTasks();
  }

  /** Ends when the scans of the task have ended; fails when they could not be started. */
  async rescanTaskFiles(taskId: string, { asksAtOnce = false } = {}): Promise<void> {
    const tasks = await this.getTasksByTaskId(taskId);
    if (tasks.length === 0) {
      logcatd(`没有找到任务ID为 ${taskId} 的任务`);
      return;
    }
    try {
      await this.repository.updateScraperTaskStatus(taskId, 'processing');
      const groups = groupBy(tasks, ({ sourceType }) => sourceType);
      const contentType = (await MusicTasks.includes(taskId)) ? 'music' : 'video';
      for (const [sourceType, group] of groups) {
        await this.#rescan(sourceType, group, contentType, asksAtOnce);
      }
      logcatd(`任务 ${taskId} 已重新启动刮削，包含 ${tasks.length} 个文件`);
    } catch (error) {
      logcatd(`重新扫描任务 ${taskId} 时出错: ${error}`);
      await this.repository.updateScraperTaskStatus(taskId, 'failed');
      throw error;
    }
  }

  async #rescan(
    sourceType: string,
    tasks: readonly ScraperTaskEntity[],
    contentType: 'video' | 'music',
    asksAtOnce: boolean,
  ): Promise<void> {
    logcatd(`sourceType=${sourceType}`);
    const source = this.findSource(sourceType);
    const { taskId, basePath } = tasks[0]!;
    const connectionId = await IncompleteScans.connectionOf(taskId);
    const isDue = source?.restoreEntry !== undefined || connectionId !== null;
    if (!source || !isDue || !(await this.#isLoggedIn(sourceType))) return;
    if (await isStillAway(source, connectionId ?? '', { asksAtOnce })) return;
    const toEntry = source.restoreEntry?.bind(source) ?? plainEntry;
    await this.scanner.startScraping({
      source,
      connectionId: connectionId ?? '',
      basePath,
      taskId,
      entries: tasks.map(toEntry).filter((entry) => entry !== null),
      contentType,
      collectionId: null,
      isRestart: true,
    });
  }

  async #isLoggedIn(type: string): Promise<boolean> {
    return !isDriveType(type) || (await this.repository.driveLogin(type).get()) !== null;
  }

  /**
   * Of those for music that were broken off: the app ended, the source went away, or nobody could say
   * what the songs are. The user has tapped, perhaps because the source is back just now.
   */
  async continueMusicScans(): Promise<void> {
    const tasks = [...(await this.getUnfinishedTasks()), ...(await this.getFailedTasks())];
    for (const taskId of new Set(tasks.map((task) => task.taskId))) {
      const isBrokenOff = (await IncompleteScans.connectionOf(taskId)) !== null;
      if (!isBrokenOff || !(await MusicTasks.includes(taskId))) continue;
      if (!this.scanner.isScanning(taskId))
        await this.rescanTaskFiles(taskId, { asksAtOnce: true });
    }
  }

  /** Starts each failed task again; one that fails again does not hold up the others. */
  async rescanFailedTasks(): Promise<void> {
    const failed = await this.getFailedTasks();
    for (const taskId of new Set(failed.map((task) => task.taskId))) {
      try {
        await this.rescanTaskFiles(taskId);
        logcatd(`已重新扫描失败任务: ${taskId}`);
      } catch (error) {
        logcatd(`重新扫描失败任务 ${taskId} 时出错: ${error}`);
      }
    }
  }
}

function plainEntry({ fileId, fileName: name, isDirectory, isVideo }: SavedEntry): SourceEntry {
  const isAudio = !isDirectory && FileUtils.isAudioFile(name);
  const kind = { isDirectory, isVideo, isAudio };
  return { id: fileId, thirdPartId: fileId, name, ...kind, size: 0, modifiedAt: Date.now() };
}
