import { isDriveType } from '../app/app-user-id-manager';
import { groupBy } from '../base/group-by';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { logcatd } from '../host/log';
import type { SourceDriver } from '../sources/source-driver';
import { isThere, isUnanswered } from '../sources/source-presence';
import type { Sources } from '../sources/sources';
import { ShareDisks } from './share-disks';
import type { Report } from './sync-report';

interface CheckServices {
  readonly repository: DatabaseRepository;
  readonly sources: Pick<Sources, 'of'>;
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
export class GoneFiles {
  readonly counts: Counts;
  readonly #source: SourceDriver;
  /** A drive says itself that a file is missing. */
  readonly #disks: ShareDisks | null;
  readonly #removed: string[] = [];
  #hasAnswered = false;
  /** Of `performance.now()`: since then nothing was heard about films. */
  #silentSince = performance.now();

  constructor(
    private readonly services: CheckServices,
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
