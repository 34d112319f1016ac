import { AppUserIdManager, type DriveType, isDriveType } from '../app/app-user-id-manager';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import { groupBy } from '../base/group-by';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { logcatd } from '../host/log';
import { sourceKind } from '../sources/accounts/source-kinds';
import type { SourceDriver } from '../sources/source-driver';
import { isThere, isUnanswered } from '../sources/source-presence';
import type { Sources } from '../sources/sources';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { IncrementalSyncService } from './incremental-sync-service';
import { ShareDisks } from './share-disks';
import type { SourceWork } from './source-work';

interface SyncServices {
  readonly repository: DatabaseRepository;
  readonly sources: Pick<Sources, 'of'>;
  readonly incremental: Pick<IncrementalSyncService, 'sync'>;
  readonly events: Pick<AppEventBus, 'fire'>;
  readonly work: SourceWork;
}

/** What a sync of all sources reports; absent values have not changed. */
export interface SyncReport {
  isSyncing?: boolean;
  totalCount?: number;
  processedCount?: number;
  deletedCount?: number;
}

type Report = (progress: SyncReport) => void;

/** In this order. */
const drives = ['115', '123', 'baidu', 'guangya'] as const satisfies DriveType[];

const shares = ['samba', 'nfs'] as const;

/**
 * One refresh of the library: at each source the films that are gone leave it, and new ones in the
 * tracked folders come in. Only what a source itself calls missing is gone.
 */
export class SyncManager {
  constructor(private readonly services: SyncServices) {}

  async syncAll(report: Report): Promise<void> {
    const missed: string[] = [];
    for (const type of drives) {
      if (!(await this.services.repository.driveLogin(type).get())) continue;
      const name = sourceKind(type)!.label;
      dialogHost.showToast(`正在同步${name}文件...`);
      const isThere = await this.syncDriveFiles(type, name, report);
      if (!isThere || !(await this.#syncIncremental(type, ''))) missed.push(name);
    }
    for (const type of shares) {
      const connections = await sourceKind(type)!.connected(this.services.repository);
      if (connections.length === 0) continue;
      dialogHost.showToast(`正在同步${type}文件...`);
      const ids = connections.map(({ id }) => id).filter(Boolean);
      const away = await this.syncShareFiles(type, ids, report);
      for (const { id, name } of connections) {
        const isThere = !away.includes(id);
        if (id && !(isThere && (await this.#syncIncremental(type, id)))) missed.push(name);
      }
    }
    if (missed.length > 0) {
      dialogHost.showToast(`没有回答，这次没有检查: ${missed.join('、')}`, 'warning');
    }
  }

  /**
   * Fails never; what it has removed before a failure stays removed. False: the drive does not answer,
   * so that not all was looked at.
   */
  async syncDriveFiles(type: DriveType, name: string, report: Report): Promise<boolean> {
    const place = { type, connectionId: '' };
    try {
      return await this.services.work.run(place, async (signal) => {
        const files = await this.#filesOfDrive(type);
        if (files.length === 0) return true;
        const check = new GoneFiles(this.services, place, signal);
        const isComplete = await check.run(files, report);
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
    return rows.filter(({ thirdPartId, createdAt }) => thirdPartId && (createdAt ?? 0) >= since);
  }

  #tellEnd(name: string, deletedCount: number, isComplete: boolean): void {
    if (deletedCount > 0) {
      dialogHost.showToast(`${name}同步完成，清理了 ${deletedCount} 个失效文件`);
      this.services.events.fire(new ScraperMediaUpdatedEvent('video'));
    } else if (isComplete) dialogHost.showToast(`${name}文件同步完成`);
  }

  /** Fails when the library or the backend does. Answers the shares that were not looked at. */
  async syncShareFiles(type: string, ids: readonly string[], report: Report): Promise<string[]> {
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
      report({ isSyncing: false });
    }
    return away;
  }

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
    const result = await this.services.incremental.sync(source, connectionId);
    const outcome = result.isSuccess ? `${result.foldersCount} folders` : result.errorMessage;
    logcatd(`Looked for new files: ${type} ${connectionId}: ${outcome}`);
    return result.isSuccess;
  }
}

interface Counts {
  totalCount: number;
  /** Of a drive those that are there, of a share all that were asked for. */
  processedCount: number;
  deletedCount: number;
}

/** Films that nobody can tell about one after the other end the check after so many milliseconds. */
const PATIENCE = 120_000;

/** Asks one source about the files of the library, one after the other. */
class GoneFiles {
  readonly counts: Counts;
  readonly #source: SourceDriver;
  /** A drive says itself that a file is missing. */
  readonly #disks: ShareDisks | null;
  readonly #removed: string[] = [];
  #hasAnswered = false;
  /** Of `performance.now()`: since then nothing was heard about films. */
  #silentSince = performance.now();

  constructor(
    private readonly services: SyncServices,
    private readonly place: { type: string; connectionId: string },
    private readonly signal: AbortSignal,
    before: Counts = { totalCount: 0, processedCount: 0, deletedCount: 0 },
  ) {
    this.counts = { ...before };
    this.#source = services.sources.of(place.type);
    const { hasConnections } = this.#source;
    this.#disks = hasConnections
      ? new ShareDisks(this.#source, place.connectionId, services.repository)
      : null;
  }

  /** False when the source has gone away before all was asked. */
  async run(files: readonly ScraperMediaEntity[], report: Report): Promise<boolean> {
    const byId = groupBy(files, ({ thirdPartId, path }) => thirdPartId ?? path);
    this.counts.totalCount += byId.size;
    report({ ...this.counts, isSyncing: true });
    for (const rows of byId.values()) {
      this.signal.throwIfAborted();
      try {
        if (!(await this.#check(rows))) return false;
        this.#silentSince = performance.now();
      } catch (error) {
        this.signal.throwIfAborted();
        // Whoever cannot tell has not said that the file is gone.
        console.log(`${this.place.type}: ${errorText(error)}`);
        if (!(await this.#mayGoOn(error, rows[0]!))) return false;
        if (!this.#source.hasConnections) continue;
        this.counts.processedCount++;
      }
      report({ ...this.counts, isSyncing: true });
    }
    return true;
  }

  /** After a film of which nobody could tell. */
  async #mayGoOn(error: unknown, film: ScraperMediaEntity): Promise<boolean> {
    if (!isUnanswered(error)) this.#silentSince = performance.now();
    else if (!(await this.isThere(true))) return false;
    await this.#disks?.noteUnclear(film);
    return performance.now() - this.#silentSince < PATIENCE;
  }

  /** False when the source itself has gone away. */
  async #check(rows: readonly ScraperMediaEntity[]): Promise<boolean> {
    const film = rows[0]!;
    const how = { purpose: 'scan', signal: this.signal } as const;
    const isMissing = !this.#disks?.isKnownAway(film) && (await this.#source.isGone(film, how));
    if (isMissing && !(await this.isThere())) return false;
    const isGone = isMissing && !(await this.#disks?.isAway(film));
    this.signal.throwIfAborted();
    if (!isGone || this.#source.hasConnections) this.counts.processedCount++;
    if (!isGone) return true;
    this.counts.deletedCount++;
    const paths = rows.map(({ path }) => path);
    await this.services.repository.deleteScraperMediaByPaths(paths);
    this.#removed.push(...paths);
    for (const path of paths) logcatd(`Gone: ${path}`);
    return true;
  }

  /**
   * Asked before anything goes: of a share that has just gone away all files seem to be missing. A
   * drive says itself that a file is missing, so one look is enough there.
   */
  async isThere(asksAgain = this.#source.hasConnections): Promise<boolean> {
    if (!this.#hasAnswered || asksAgain) {
      this.#hasAnswered = await isThere(this.#source, this.place.connectionId);
    }
    return this.#hasAnswered;
  }

  /** The user's other devices hear of it. */
  async tellBackend(): Promise<void> {
    if (this.#removed.length === 0) return;
    const { type, connectionId } = this.place;
    await this.services.repository.reportGoneFiles(
      { scraperType: type, connectionId: isDriveType(type) ? null : connectionId },
      this.#removed,
    );
  }
}
