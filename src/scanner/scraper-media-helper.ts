import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import { isSuccess } from '../backend/envelope';
import type { ScraperMedia, ScraperMediaItem } from '../backend/title-lookup';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { isCancelled } from '../base/http/http-client';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { convertToScraperMediaEntity } from '../database/library/convert-to-scraper-media-entity';
import type { FileSource } from '../database/library/file-source';
import { HandMatches } from '../database/library/hand-matches';
import { ALL_FILES, RemovedFiles } from '../database/library/removed-files';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { UnansweredFiles } from '../database/scans/unanswered-files';
import { logcatd, logcate } from '../host/log';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { LogLines } from './log-lines';
import { isRecognised, type ReportApi, ScraperReportHelper } from './scraper-report-helper';
import { countSeasons } from './season-counts';
import { rescanUnknownMedia } from './unknown-rescan';

interface ScrapeOptions {
  /** A collection of the user's to which the titles are added. */
  collectionId?: number | null;
  connectionId?: string | null;
  /** Files that nobody could identify are kept all the same. Default true. */
  needSaveUnknown?: boolean;
  /** Does here what the user has done on other devices since the files were found. Never fails. */
  hearNews?: () => Promise<unknown>;
  /** Hears that rows were stored, in place of those who listen to `ScraperMediaUpdatedEvent`. */
  onStored?: () => void;
  /** Aborted when the source was removed: then nothing of it is stored any more. */
  signal?: AbortSignal;
}

export interface Saved {
  /** The backend has answered, and all of it was stored. */
  readonly isStored: boolean;
  /** Never fails. */
  report(): Promise<void>;
}
const nothing = async () => {};

/** The scanned videos: asks the backend what files are, and answers what pages ask of the library. */
export class ScraperMediaHelper {
  /** How often the backend did not answer. */
  #silences = 0;

  constructor(
    private readonly api: Pick<VelmoraApiService, 'scraperMedia' | 'getMediaDetail'> & ReportApi,
    private readonly repository: DatabaseRepository,
    private readonly events: AppEventBus,
  ) {}

  /**
   * Has the backend identify files of one source and stores what it says. Every failure is shown to
   * the user; only storing unidentified files may fail for the caller.
   */
  async scrapeAndSaveMedia(
    items: readonly ScraperMedia[],
    scraperType: string,
    options?: ScrapeOptions,
  ): Promise<void> {
    const save = await this.scrapeMedia(items, scraperType, options);
    const { report } = await save();
    await report();
  }

  /**
   * The same in steps: the answer is here, `save` keeps it, and `report` tells the backend what the
   * files are, for the user's other devices. Meanwhile a scan asks about the next files.
   */
  async scrapeMedia(
    items: readonly ScraperMedia[],
    scraperType: string,
    options: ScrapeOptions = {},
  ): Promise<() => Promise<Saved>> {
    logcatd(`开始刮削媒体信息...${items.length}`);
    const found = await this.#identify(items);
    if (!found) {
      this.#silences++;
      await UnansweredFiles.note();
    }
    return () => this.#keep(items, found, scraperType, options);
  }

  /** Null when there is no answer. */
  async #identify(items: readonly ScraperMedia[]): Promise<readonly ScraperMediaItem[] | null> {
    try {
      const { data: answer } = await this.api.scraperMedia(items);
      if (answer.code === 0 && answer.data) return answer.data;
      showFailure(answer.msg);
    } catch (error) {
      showError(error);
    }
    return null;
  }

  async #keep(
    items: readonly ScraperMedia[],
    found: readonly ScraperMediaItem[] | null,
    scraperType: string,
    options: ScrapeOptions,
  ): Promise<Saved> {
    const { collectionId = null, connectionId = null, needSaveUnknown = true, signal } = options;
    const { onStored = () => this.events.fire(new ScraperMediaUpdatedEvent('video')) } = options;
    const log = new LogLines();
    const toRow = (item: Omit<ScraperMediaItem, 'scraperType' | 'connectionId'>) =>
      convertToScraperMediaEntity({ ...item, scraperType, connectionId }, Date.now(), log.add);

    const rows = found?.map(toRow);
    if (rows) await options.hearNews?.();
    const saved = rows ? await this.#trySave(rows, signal) : null;
    if (signal?.aborted) return { isStored: false, report: nothing };
    if (saved) onStored();
    else if (needSaveUnknown) {
      await this.#save(
        items.map((item) => toRow({ ...item, mediaResult: null })),
        signal,
      );
      onStored();
    }
    log.write();
    if (!rows || !saved) return { isStored: false, report: nothing };
    // A report is also what fills the collection.
    const paths = (collectionId === null ? saved : rows).map(({ path }) => path);
    const source = { scraperType, connectionId };
    const report = async () => {
      const { api, repository } = this;
      const counting = countSeasons({ api, repository }, rows, signal);
      await this.report(paths, source, { collectionId, signal }).catch(showError);
      if (await counting) onStored();
    };
    return { isStored: true, report };
  }

  /** Null when it failed, and the user knows. */
  async #trySave(rows: readonly ScraperMediaEntity[], signal?: AbortSignal) {
    try {
      return await this.#save(rows, signal);
    } catch (error) {
      showError(error);
      return null;
    }
  }

  /**
   * Answers what was stored. What the library knows about a file is not lost when the backend does not
   * know it this time, nor what the user's other devices have told of it since it was found.
   */
  async #save(
    rows: readonly ScraperMediaEntity[],
    signal?: AbortSignal,
  ): Promise<readonly ScraperMediaEntity[]> {
    const byHand = await HandMatches.all();
    const found = await this.repository.getScraperMediaByPaths(rows.map(({ path }) => path));
    const stored = new Map(found.map((row) => [row.path, row]));
    // The user may have removed a file while the backend was asked about it.
    const isRemoved = await RemovedFiles.reader('video');
    const isNews = (row: ScraperMediaEntity) => {
      if (isRemoved(row.path)) return false;
      const known = stored.get(row.path);
      if (!known || isUnknown(known)) return true;
      const isListed = known.version !== null && known.thirdPartId === row.thirdPartId;
      return !isUnknown(row) && !byHand.has(row.path) && !isListed;
    };
    if (signal?.aborted) return [];
    const news = rows.filter(isNews);
    await this.repository.saveScraperMediaEntityList(news);
    return news;
  }

  /**
   * Tells the account's server what files of one source are; answers whether it has taken it. The user
   * may have removed some of them since they were found, or said what they are.
   */
  async report(
    paths: readonly string[],
    source: FileSource,
    { collectionId = null, signal }: { collectionId?: number | null; signal?: AbortSignal } = {},
  ): Promise<boolean> {
    const known = (await this.#inLibrary(paths)).filter(isRecognised);
    const { connectionId } = source;
    const options = { collectionId, connectionId };
    const answer = await ScraperReportHelper.reportScraperResults(this.api, known, options);
    logcatd(`上报服务器刮削结果: ${answer.success} ${answer.msg}`);
    if (signal?.aborted) return false;
    // A removal may have overtaken the report, and is told again.
    const left = new Set((await this.#inLibrary(paths)).map(({ path }) => path));
    const removed = known.map(({ path }) => path).filter((path) => !left.has(path));
    if (removed.length > 0) await this.repository.reportGoneFiles(source, removed);
    return isSuccess(answer);
  }

  async #inLibrary(paths: readonly string[]): Promise<ScraperMediaEntity[]> {
    // Waits for a removal that is under way.
    const isRemoved = await RemovedFiles.reader('video');
    const rows = await this.repository.getScraperMediaByPaths(paths);
    return rows.filter(({ path }) => !isRemoved(path));
  }

  /** The stored rows, newest first, one for each title. The limit counts files; -1 means all. */
  getAllSavedMedia(limit: number): Promise<ScraperMediaEntity[]> {
    return this.repository.getAllScraperMedia({ limit });
  }

  /** The same for "movie", "tv", "unknown" or "all". */
  getMediaByType(mediaType: string, limit: number): Promise<ScraperMediaEntity[]> {
    return mediaType === 'all'
      ? this.repository.getAllScraperMedia({ limit })
      : this.repository.getScraperMediaByType(mediaType, limit);
  }

  /** The files that the backend did not know. */
  getUnkownList(): Promise<ScraperMediaEntity[]> {
    return this.getMediaByType('unknown', -1);
  }

  /** Asks the backend again about the files that it did not know; ends when all were asked. */
  rescanUnknownMedia(signal?: AbortSignal): Promise<void> {
    return rescanUnknownMedia(this, signal);
  }

  /**
   * For a refresh: the same when some are only unknown because there was no answer. The first batch that
   * has none again ends it.
   */
  async askAgainAboutUnanswered(): Promise<void> {
    if (!(await UnansweredFiles.areThere())) return;
    const before = this.#silences;
    const silence = new AbortController();
    const scrapeAndSaveMedia: ScraperMediaHelper['scrapeAndSaveMedia'] = async (...batch) => {
      await this.scrapeAndSaveMedia(...batch);
      if (this.#silences > before) silence.abort();
    };
    const getUnkownList = () => this.getUnkownList();
    await rescanUnknownMedia({ getUnkownList, scrapeAndSaveMedia }, silence.signal);
    // Not sooner: an app that is closed meanwhile goes on with the next refresh.
    if (this.#silences === before) await UnansweredFiles.forget();
  }

  /** Keeps what the player told about a file's streams; an empty text forgets it. */
  setMediaTag(path: string, tag: string): Promise<void> {
    return this.repository.setMediaTag(path, tag);
  }

  /**
   * Empties the video library of this phone. The backend knows of it, or does the same in `askFirst`:
   * when that fails, nothing has changed.
   */
  async deleteAllMedia({ isDeleteSyncTracker = false, askFirst = nothing } = {}): Promise<void> {
    logcatd('deleteAllMedia');
    const { repository } = this;
    await RemovedFiles.remove('video', [ALL_FILES], { withContents: true }, async () => {
      await askFirst();
      await repository.deleteAllScraperMedia();
      await repository.deleteAllEpisodeCache();
      await repository.clearAllFavorites(false);
      await repository.clearAllScraperMediaHistory(false);
      if (isDeleteSyncTracker) await repository.deleteAllFolderSyncTrackers();
      await repository.clearAllScraperTasks();
      return true;
    });
    await HandMatches.forget();
    this.events.fire(new ScraperMediaUpdatedEvent('video'));
  }
}

function isUnknown({ mediaType }: Pick<ScraperMediaEntity, 'mediaType'>): boolean {
  return mediaType === null || mediaType === 'unknown';
}

/** What ends with the user's session is no failure. */
function showError(error: unknown): void {
  if (!isCancelled(error)) showFailure(errorText(error));
}

function showFailure(reason: string): void {
  dialogHost.showToast(`整理失败: ${reason}`, 'warning');
  logcate(`刮削失败: ${reason}`);
}
