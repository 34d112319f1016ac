/*
 * Turns the scanner's events into the header's text and busy state, and restarts work that was
 * left unfinished. Progress events pass through #follow and the closing event through #finish,
 * which asks for a library reload; the home tab then reports the new size through showLibrarySize.
 * A restart first syncs, then rescans failed and unfinished tasks, and reloads too. The busy state
 * joins both sources, so refresh turns a tap away during either.
 */
import { makeAutoObservable } from 'mobx';
import type { AppEventBus, ScraperCompletedEvent, ScraperProgressEvent } from '../../app/events';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { ScraperTaskEntity } from '../../database/scans/scraper-task-entity';
import type { SyncReport } from '../../sync/sync-report';
import { dialogHost } from '../../ui/dialogs/dialog-host';

/** What the home tab asks of the scanner. */
export interface ScanServices {
  tasks: {
    getUnfinishedTasks(): Promise<ScraperTaskEntity[]>;
    getFailedTasks(): Promise<ScraperTaskEntity[]>;
    rescanFailedTasks(): Promise<void>;
    rescanTaskFiles(taskId: string): Promise<void>;
  };
  syncAll(report: (progress: SyncReport) => void): Promise<void>;
  getAutoDetectMediaOnStartup(): Promise<boolean>;
}

/**
 * Kept outside the class so that it outlives a ScanControl; a tab that is created again finds it
 * set.
 */
let autoDetectDone = false;

/** Follows the scanner for the home tab's header and starts its unfinished work again. */
export class ScanControl {
  /**
   * Not reset when a scan ends, so the header goes on showing the last count.
   */
  filesHandled = 0;
  mediaRecognised = 0;
  scanning = false;
  restarting = false;
  /** The running scan has told how much it recognised. */
  #hasCounted = false;
  /**
   * makeAutoObservable observes this object deeply, so reports can be written into it in place and
   * headerText follows.
   */
  sync = { isSyncing: false, totalCount: 0, processedCount: 0, deletedCount: 0 };
  readonly #services: ScanServices;
  readonly #reload: () => void;
  readonly #scope: Scope;

  constructor(services: ScanServices, reload: () => void, events: AppEventBus, scope: Scope) {
    // MobX does not see the # fields. For #hasCounted that is enough, since no getter depends on
    // it.
    makeAutoObservable(this);
    this.#services = services;
    this.#reload = reload;
    this.#scope = scope;
    scope.add(
      events.onScan('video', {
        progress: (event) => this.#follow(event),
        completed: (event) => this.#finish(event),
      }),
    );
  }

  /** The refresh icon turns. */
  get isBusy(): boolean {
    return this.scanning || this.restarting;
  }

  get headerText(): string {
    const { isSyncing, totalCount, processedCount, deletedCount } = this.sync;
    // A running sync hides the scan's figures; they come back when a report sets isSyncing to
    // false.
    if (isSyncing) return `全部:${totalCount} 完成:${processedCount} 失效:${deletedCount}部`;
    if (this.filesHandled < 1) return `已整理 ${this.mediaRecognised} 部`;
    return `已扫描 ${this.filesHandled} 个, 已整理 ${this.mediaRecognised} 部`;
  }

  /** The library was read. While a scan counts, its own figure stays: they would take turns. */
  showLibrarySize(recognised: number): void {
    // While a scan has reported no successes, a library size of 900 is taken. Right after an event
    // with successCount 3, a size of 903 is ignored and the header keeps 3.
    if (!this.scanning || !this.#hasCounted) this.mediaRecognised = recognised;
  }

  /** A tap on the refresh icon. */
  refresh(): void {
    if (this.isBusy) dialogHost.showToast('正在整理中，请稍后再试', 'notice');
    else void this.restartScraperTasks();
  }

  /** Once per process, when the user has asked for it in the settings. */
  async maybeAutoDetectMediaOnStartup(): Promise<void> {
    if (autoDetectDone || !(await this.#services.getAutoDetectMediaOnStartup())) return;
    // Checked again because the setting was awaited, and another control may have begun meanwhile.
    // The flag is set before the restart, so a failed one is not repeated. A busy control, a
    // closed scope or a setting that is off leaves it unset.
    if (autoDetectDone || this.isBusy || this.#scope.closed) return;
    autoDetectDone = true;
    await this.restartScraperTasks();
  }

  async restartScraperTasks(): Promise<void> {
    this.restarting = true;
    try {
      // If the sync fails, the tasks are not restarted, as both stand in the same try.
      await this.#services.syncAll((progress) => Object.assign(this.sync, progress));
      await this.#restartTasks();
    } catch (error) {
      // Once the scope is closed, an error ends the restart without toast, log or reload.
      if (this.#scope.closed) return;
      dialogHost.dismiss();
      dialogHost.showToast(`重新启动整理任务失败: ${errorText(error)}`, 'warning');
      console.error(`重新启动刮削任务出错: ${errorText(error)}`);
    }
    // Reached after success and after a reported error, so the icon stops turning and the next
    // restart can begin.
    this.restarting = false;
    this.#reload();
  }

  async #restartTasks(): Promise<void> {
    const { tasks } = this.#services;
    const [unfinished, failed] = await Promise.all([
      tasks.getUnfinishedTasks(),
      tasks.getFailedTasks(),
    ]);
    if (unfinished.length + failed.length === 0) return;
    dialogHost.showToast('正在重新启动整理任务...');
    // An error from this call is not caught here. It goes up to restartScraperTasks, and the
    // unfinished tasks are then left alone.
    if (failed.length > 0) await tasks.rescanFailedTasks();
    // The Set drops repeated ids and keeps the order of first appearance: 2, 1, 2, 3 becomes 2, 1,
    // 3. The calls are made one after another, and a failure is logged so that the remaining tasks
    // still get their turn.
    for (const taskId of new Set(unfinished.map((task) => task.taskId))) {
      try {
        await tasks.rescanTaskFiles(taskId);
      } catch (error) {
        console.error(`重新启动任务 ${taskId} 失败: ${errorText(error)}`);
      }
    }
  }

  #follow({ fields }: ScraperProgressEvent): void {
    const { type, progress, scannedCount, successCount, message } = fields;
    const isOver = type === 'error' || type === 'completed';
    // Progress 0 counts as running; 1 or a negative value does not. An error at 0.6 ends the scan
    // whatever the share says.
    this.scanning = !isOver && progress >= 0 && progress < 1;
    // A count of 0 leaves the last figure standing, so the header does not fall back to zero
    // during a scan.
    if (scannedCount > 0) this.filesHandled = scannedCount;
    if (successCount > 0) this.mediaRecognised = successCount;
    this.#hasCounted = successCount > 0;
    if (type === 'error') dialogHost.showToast(message, 'warning');
  }

  #finish({ fields }: ScraperCompletedEvent): void {
    const { processedCount, successCount, failedCount } = fields;
    // Cleared before the reload, so that showLibrarySize accepts the figure that the reload
    // brings.
    this.scanning = false;
    // With 10 processed, 7 successful and failedCount 1, the toast reports 3 files. With 0, 0 and
    // 1 the difference is 0, so failedCount is used and it reports 1.
    if (failedCount > 0) {
      // The event counts failed batches, and one that failed before any file was found.
      const files = processedCount - successCount || failedCount;
      dialogHost.showToast(`整理完成！成功: ${successCount}, 失败: ${files}`, 'warning');
    } else if (processedCount > 0) {
      dialogHost.showToast(`整理完成！共处理 ${processedCount} 个文件`);
    }
    this.#reload();
  }
}
