/*
 * Brings the library up to date with each connected source, drives first and then shares. At each
 * source the check for gone files comes before the look for new ones, and a source that fails to
 * answer the first is not asked the second. The checks run inside `work.run`, under a signal for
 * that one place, and send their progress through `report`. A failed drive check is logged and the
 * refresh goes on, while an unexpected failure at a share ends it. Sources that did not answer are
 * gathered by name and shown in one warning at the end.
 */
import { AppUserIdManager, type DriveType } from '../app/app-user-id-manager';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { logcatd } from '../host/log';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { sourceKind } from '../sources/accounts/source-kinds';
import type { Sources } from '../sources/sources';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { GoneFiles } from './gone-files';
import type { IncrementalSyncService } from './incremental-sync-service';
import type { SourceNews } from './source-news';
import type { SourceWork } from './source-work';
import type { Report } from './sync-report';

/**
 * The whole object is also handed to each `GoneFiles`, so it has to hold what that class needs as
 * well.
 */
interface SyncServices {
  readonly repository: DatabaseRepository;
  readonly sources: Pick<Sources, 'of'>;
  readonly incremental: Pick<IncrementalSyncService, 'sync'>;
  readonly events: Pick<AppEventBus, 'fire'>;
  readonly media: Pick<ScraperMediaHelper, 'askAgainAboutUnanswered'>;
  readonly news: Pick<SourceNews, 'hearAll'>;
  readonly work: SourceWork;
}

/** In this order. */
const drives = ['115', '123', 'baidu', 'guangya'] as const satisfies DriveType[];

/**
 * A share type can have several connections, so these are checked and reported connection by
 * connection, unlike a drive with its single login.
 */
const shares = ['samba', 'nfs'] as const;

/**
 * One refresh of the library: at each source the films that are gone leave it, and new ones in the
 * tracked folders come in. Only what a source itself calls missing is gone.
 */
export class SyncManager {
  constructor(private readonly services: SyncServices) {}

  /**
   * The news is heard before any source is looked at. A rejection from it, from a share check or
   * from an incremental sync leaves this method at once, so the closing warning is then not shown.
   */
  async syncAll(report: Report): Promise<void> {
    await this.services.news.hearAll();
    const missed: string[] = [];
    for (const type of drives) {
      // A drive without a stored login is passed over and does not count as missed.
      if (!(await this.services.repository.driveLogin(type).get())) continue;
      const name = sourceKind(type)!.label;
      dialogHost.showToast(`正在同步${name}文件...`);
      const isThere = await this.syncDriveFiles(type, name, report);
      // The name is added once, whichever of the two steps fails. A check that ended in an error
      // still answers true, so new files are looked for after it.
      if (!isThere || !(await this.#syncIncremental(type, ''))) missed.push(name);
    }
    for (const type of shares) {
      const connections = await sourceKind(type)!.connected(this.services.repository);
      if (connections.length === 0) continue;
      dialogHost.showToast(`正在同步${type}文件...`);
      const ids = connections.map(({ id }) => id).filter(Boolean);
      // All connections of one type are checked before any is searched for new files, so that
      // their counts run on as one progress.
      const away = await this.syncShareFiles(type, ids, report);
      for (const { id, name } of connections) {
        const isThere = !away.includes(id);
        // With ids a and b and `away` holding b, a is searched for new files, while b goes
        // straight into `missed`. A connection without an id is neither searched nor named.
        if (id && !(isThere && (await this.#syncIncremental(type, id)))) missed.push(name);
      }
    }
    await this.services.media.askAgainAboutUnanswered();
    if (missed.length > 0) {
      dialogHost.showToast(`没有回答，这次没有检查: ${missed.join('、')}`, 'warning');
    }
  }

  /**
   * Fails never; what it has removed before a failure stays removed. False: the drive does not answer,
   * so that not all was looked at.
   */
  async syncDriveFiles(type: DriveType, name: string, report: Report): Promise<boolean> {
    // The empty connection id stands for the drive's one login, as in the incremental sync of
    // drives.
    const place = { type, connectionId: '' };
    try {
      return await this.services.work.run(place, async (signal) => {
        const files = await this.#filesOfDrive(type);
        // With no files to check the drive counts as complete, without a report or a closing
        // message.
        if (files.length === 0) return true;
        const check = new GoneFiles(this.services, place, signal);
        const isComplete = await check.run(files, report);
        // Also runs after an incomplete check, since files may have been removed before it
        // stopped. If it throws, the zero counts below are reported instead.
        await check.tellBackend();
        report({ ...check.counts, isSyncing: false });
        this.#tellEnd(name, check.counts.deletedCount, isComplete);
        return isComplete;
      });
    } catch (error) {
      console.log(`The check of ${type} has ended: ${errorText(error)}`);
      report({ isSyncing: false, totalCount: 0, processedCount: 0, deletedCount: 0 });
      return true;
    }
  }

  /** Files of another account are none of this login's business. */
  async #filesOfDrive(type: DriveType): Promise<ScraperMediaEntity[]> {
    const rows = await this.services.repository.getScraperMediaByScraperType(type);
    const since = (await AppUserIdManager.getDriveOwner(type))?.since ?? 0;
    // With `since` at 1000, a row created at 1000 stays, while one from 999 or without a date
    // drops out. Without a known owner `since` is 0, and all rows that have a `thirdPartId` stay.
    return rows.filter(({ thirdPartId, createdAt }) => thirdPartId && (createdAt ?? 0) >= since);
  }

  /**
   * An incomplete check that removed nothing stays silent here, because `syncAll` names the drive
   * in its warning.
   */
  #tellEnd(name: string, deletedCount: number, isComplete: boolean): void {
    if (deletedCount > 0) {
      dialogHost.showToast(`${name}同步完成，清理了 ${deletedCount} 个失效文件`);
      this.services.events.fire(new ScraperMediaUpdatedEvent('video'));
    } else if (isComplete) dialogHost.showToast(`${name}文件同步完成`);
  }

  /** Fails when the library or the backend does. Answers the shares that were not looked at. */
  async syncShareFiles(type: string, ids: readonly string[], report: Report): Promise<string[]> {
    // Running totals over all shares of the call: each check is given them and its own counts
    // replace them, so the figures do not start again at the second share.
    const before = { totalCount: 0, processedCount: 0, deletedCount: 0 };
    const away: string[] = [];
    try {
      for (const connectionId of ids) {
        const place = { type, connectionId };
        await this.services.work.run(place, async (signal) => {
          const check = new GoneFiles(this.services, place, signal, before);
          try {
            if (!(await this.#checkShare(check, place, report))) away.push(connectionId);
          } catch (error) {
            // The user has just removed it.
            if (!signal.aborted) throw error;
          }
          Object.assign(before, check.counts);
        });
      }
    } finally {
      // Sent after a failure too, so that the progress display does not stay on. The counts are
      // left out, so the last ones remain.
      report({ isSyncing: false });
    }
    return away;
  }

  /**
   * Asks for the share before reading its files: one that is away answers false with nothing
   * checked and nothing told to the backend.
   */
  async #checkShare(
    check: GoneFiles,
    { type, connectionId }: { type: string; connectionId: string },
    report: Report,
  ): Promise<boolean> {
    if (!(await check.isThere())) return false;
    const { repository } = this.services;
    const files = await repository.getScraperMediaByScraperTypeAndConnectionId(type, connectionId);
    logcatd(`${type} ${connectionId}: ${files.length} files`);
    const isComplete = await check.run(files, report);
    await check.tellBackend();
    return isComplete;
  }

  /** False when the source does not answer. */
  async #syncIncremental(type: string, connectionId: string): Promise<boolean> {
    logcatd(`Looking for new files: ${type} ${connectionId}`);
    const source = this.services.sources.of(type);
    // Only a result without success becomes false; a thrown error passes through and ends the
    // refresh.
    const result = await this.services.incremental.sync(source, connectionId);
    const outcome = result.isSuccess ? `${result.foldersCount} folders` : result.errorMessage;
    logcatd(`Looked for new files: ${type} ${connectionId}: ${outcome}`);
    return result.isSuccess;
  }
}
