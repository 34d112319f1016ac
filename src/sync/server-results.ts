/*
 * Carries the backend's removals, films and songs for one source over to this phone's database.
 * `#take` runs the steps in order, counts each from zero and turns a failure into an incomplete
 * result, so later steps still run. Removals come first: a path that is listed although it is
 * remembered as removed can then count as chosen again. Such paths gather in `#chosenAgain` until
 * `#followChoices` settles them, once for each library. Progress goes to the pages as events, and
 * `signal` is checked before rows are written.
 */
import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import {
  type AppEventBus,
  ScraperCompletedEvent,
  ScraperProgressEvent,
  type ScraperProgressType,
} from '../app/events';
import { backendPages, PAGE_SIZE } from '../backend/backend-pages';
import { resultLog } from '../backend/database-mirror';
import { checkSuccess } from '../backend/envelope';
import type { ScraperMusicVo } from '../backend/music-results';
import type { UserOperateLog } from '../backend/scan-results';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { RemovedFiles } from '../database/library/removed-files';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import type { OwnRemovalsOfLog } from '../database/user/own-removals';
import { ScanNews } from '../scanner/scan-news';
import { MovedRows } from './moved-rows';
import { followRemovals } from './removal-log';

interface ServerResultsServices {
  readonly backend: Pick<
    VelmoraApiService,
    'getUserOperateLogs' | 'getScraperResults' | 'getScraperMusicResults'
  >;
  readonly repository: DatabaseRepository;
  readonly events: Pick<AppEventBus, 'fire'>;
  /** For each source the same one: a removal that is done twice would undo what was chosen between. */
  inTurn(work: () => Promise<boolean>): Promise<boolean>;
  /** The folders that the user's devices have chosen at this source, by their media path keys. */
  trackedFolders(): Promise<ReadonlySet<string>>;
}

export interface Synced {
  /** Something here is other than before. */
  readonly hasChanged: boolean;
  /** Nothing is left to hear of. */
  readonly isComplete: boolean;
}

/**
 * Milliseconds between the two attempts at a page.
 */
const BEFORE_SECOND_TRY = 1000;

/**
 * Brings the libraries in line with what the user's devices have found at one source, and taken out
 * again. Nothing here fails; `signal` ends it.
 */
export class ServerResults {
  /** As rows name the source. */
  readonly #source: { scraperType: string; connectionId: string | null };
  /**
   * Adds up over all steps and calls of this object. `#isComplete` likewise never returns to true,
   * so one failed step marks each later answer of the same object, too.
   */
  #hasChanged = false;
  #isComplete = true;
  /**
   * These two belong to the running step; `#take` sets them to zero before each.
   */
  #processed = 0;
  #succeeded = 0;
  /** What was removed and is listed all the same: another device has chosen it again. */
  #chosenAgain: string[] = [];

  constructor(
    private readonly services: ServerResultsServices,
    private readonly type: string,
    /** Of a drive's account; of the others the connection. */
    private readonly appUserId: string,
    private readonly signal: AbortSignal,
  ) {
    // Rows of a drive carry no connection, so for them the source is the type alone.
    this.#source = { scraperType: type, connectionId: isDriveType(type) ? null : appUserId };
  }

  /**
   * Each `#followChoices` must directly follow its own library: the list of paths is shared, and
   * film paths left in it would be looked up among the songs.
   */
  sync(): Promise<Synced> {
    return this.#take([
      () => this.syncDeletedScraperMedia(),
      () => this.syncNewAddedScraperMedia(),
      () => this.#followChoices('video'),
      () => this.syncNewAddedScraperMusic(),
      () => this.#followChoices('music'),
    ]);
  }

  syncRemovals(): Promise<Synced> {
    return this.#take([() => this.syncDeletedScraperMedia()]);
  }

  /** Only the films of which the server has heard since the last time. */
  syncNewFilms(): Promise<Synced> {
    // Leaves out the removals and does not touch the time of the daily sync.
    return this.#take([
      () => this.#syncFilms({ isWhole: false }),
      () => this.#followChoices('video'),
    ]);
  }

  /**
   * Only an explicit `false` makes a step incomplete; those that return nothing count as done
   * unless they throw.
   */
  async #take(steps: readonly (() => Promise<unknown>)[]): Promise<Synced> {
    console.log(`sync of ${this.type}/${this.appUserId}`);
    for (const step of steps) {
      if (this.signal.aborted) break;
      this.#processed = this.#succeeded = 0;
      try {
        if ((await step()) === false) this.#isComplete = false;
      } catch (error) {
        this.#isComplete = false;
        // After an abort the error is just the way out and not worth a log entry.
        if (!this.signal.aborted) console.log(`sync of ${this.type}: ${errorText(error)}`);
      }
      // Also true for a step that failed halfway, as its earlier pages are already stored.
      this.#hasChanged ||= this.#processed > 0;
    }
    return {
      hasChanged: this.#hasChanged,
      isComplete: this.#isComplete && !this.signal.aborted,
    };
  }

  /**
   * Gives `followRemovals` what it needs for this source. `apply` deletes rows at once and
   * collects the paths in `removed`; `endPage` then remembers them, before the version moves on.
   * If remembering fails, the version stays and the page is read again.
   */
  async syncDeletedScraperMedia(): Promise<boolean> {
    const { type, appUserId } = this;
    const removed: { keys: string[]; withContents: boolean }[] = [];
    const log = {
      name: resultLog(type, appUserId),
      readVersion: () => AppUserIdManager.getLastMaxVersion(appUserId),
      keepVersion: (version: number) => AppUserIdManager.setLastMaxVersion(appUserId, version),
      ask: (page: { page: number; pageSize: number; version: number }) =>
        this.services.backend.getUserOperateLogs(
          { ...page, scraperType: type, appUserId, operateType: 'delete,pathDelete' },
          { signal: this.signal },
        ),
      apply: async ({ operateType, pathList }: UserOperateLog, own: OwnRemovalsOfLog) => {
        const withContents = operateType === 'pathDelete';
        // Paths this phone removed itself are skipped: the folder may have been chosen again
        // since, and deleting once more would take out the new rows.
        const paths = pathList.filter((path) => path && !own.take(path));
        await this.#remove(paths, withContents);
        const last = removed.at(-1);
        // Neighbours of the same kind are joined, but the order of kinds is kept: delete a, delete
        // b, pathDelete F, delete c become [a, b], [F], [c].
        if (last?.withContents === withContents) last.keys.push(...paths);
        else removed.push({ keys: paths, withContents });
      },
      endPage: async (entries: readonly UserOperateLog[]) => {
        // In their order: a folder that was removed before one of its films says nothing of that film.
        for (const { keys, withContents } of removed) {
          // A group is empty when all its paths were this phone's own removals.
          if (keys.length > 0) {
            await RemovedFiles.remember('video', keys, { withContents, isEverywhere: true });
          }
          // Counts paths, while `#processed` counts entries: one entry with three paths adds 3
          // here and 1 there.
          this.#succeeded += keys.length;
        }
        this.#processed += entries.length;
        // Emptied in place, because `apply` goes on filling the same array for the next page.
        removed.length = 0;
        this.#tell('scraping', `正在同步服务器删除数据... 已处理 ${this.#processed} 条记录`);
      },
    };
    try {
      // The kept version is read inside the turn, so a second caller starts where the first has
      // stopped instead of applying the same entries again.
      return await this.services.inTurn(() => followRemovals(log, this.signal));
    } finally {
      // Without numbers it is silent, and only ends what the pages show.
      if (this.#processed > 0)
        this.#tellEnd({ processedCount: 0, successCount: 0, failedCount: 0 });
    }
  }

  /**
   * A folder takes all rows that match its path pattern within this source type; otherwise exactly
   * the named rows go.
   */
  async #remove(paths: readonly string[], withContents: boolean): Promise<void> {
    const { repository } = this.services;
    if (withContents) await repository.deleteScraperMediaByPathPattern(this.type, paths);
    else await repository.deleteScraperMediaByPaths(paths);
  }

  /** All of it once a day, else what is new. */
  async syncNewAddedScraperMedia(): Promise<boolean> {
    const { type, appUserId } = this;
    const isWhole = await AppUserIdManager.isFirstSyncToday(type, appUserId);
    const isComplete = await this.#syncFilms({ isWhole });
    // Noted only when all pages were stored, so a whole sync that failed is tried again as a
    // whole.
    if (isComplete) await AppUserIdManager.setLastSyncTime(type, appUserId);
    return isComplete;
  }

  /** Answers whether all of it is here. */
  async #syncFilms({ isWhole }: { isWhole: boolean }): Promise<boolean> {
    const { repository, events } = this.services;
    const highest = await repository.getHighestMediaVersion(this.#source);
    // Zero asks for everything, which also finds rows that this phone lacks below its highest
    // version.
    const version = isWhole ? 0 : highest;
    // A new phone shows the films as they come.
    const news = highest === 0 ? new ScanNews(events, 'video') : null;
    const moved = new MovedRows();
    let isRepeated = false;
    let failedCount = 0;
    try {
      for (let page = 1; ; page++) {
        // Must be read before the question goes out. It separates what had been removed before,
        // and is listed again, from what the user removes while the answer is on its way.
        const wasRemoved = await RemovedFiles.reader('video');
        const askedAt = Date.now();
        const answer = await this.#askForFilms(page, version);
        // The pages have had the error event by now, so no end event with numbers follows.
        if (!answer) return false;
        const rows = answer.data ?? [];
        const count = moved.add(
          rows.map(({ path }) => path),
          answer.total,
        );
        if (rows.length > 0) {
          // A page that could not be stored does not stop the following ones; it only makes the
          // result incomplete.
          if (await this.#keepFilms(rows, wasRemoved, askedAt)) this.#succeeded += count;
          else failedCount += count;
          news?.add();
          this.#processed += count;
          this.#tell('scraping', `正在同步服务器刮削数据... 已处理 ${this.#processed} 条记录`);
        }
        // With a page size of 100 and a total of 250, pages 1 and 2 go on (200 < 250) and page 3
        // ends it (300). An empty page ends it whatever the total says.
        if (rows.length > 0 && page * PAGE_SIZE < answer.total) continue;
        // Rows that shifted between pages may have been missed, so everything is read once more,
        // but only once: a list that keeps changing would otherwise never end.
        if (!moved.areThere || isRepeated) break;
        isRepeated = true;
        // The loop's `page++` makes this page 1.
        page = 0;
      }
    } finally {
      news?.end();
    }
    this.signal.throwIfAborted();
    const counts = { processedCount: this.#processed, successCount: this.#succeeded, failedCount };
    if (this.#processed > 0) this.#tellEnd(counts);
    return failedCount === 0;
  }

  /** Null when two attempts have failed, and the pages know. */
  async #askForFilms(page: number, version: number) {
    const { type: scraperType, appUserId } = this;
    for (let attempt = 1; attempt <= 2; attempt++) {
      this.signal.throwIfAborted();
      try {
        const query = { page, pageSize: PAGE_SIZE, scraperType, appUserId, version };
        const { signal } = this;
        const { data: answer } = await this.services.backend.getScraperResults(query, { signal });
        this.signal.throwIfAborted();
        // An answer with rows is taken as it is; only an empty one has to prove that it is not a
        // failure, or a refusal would pass for the end of the list.
        if (!answer.data?.length)
          checkSuccess({ ...answer, success: null }, `code: ${answer.code}`);
        return answer;
      } catch (error) {
        this.signal.throwIfAborted();
        console.log(`Page ${page} of ${scraperType}, attempt ${attempt}/2: ${errorText(error)}`);
        if (attempt === 1) await new Promise((resolve) => setTimeout(resolve, BEFORE_SECOND_TRY));
      }
    }
    this.#tell('error', `同步服务器刮削数据失败: 请求第 ${page} 页数据失败，已重试1次`);
    return null;
  }

  async #keepFilms(
    rows: readonly ScraperMediaEntity[],
    wasRemoved: (path: string) => boolean,
    askedAt: number,
  ): Promise<boolean> {
    // Asked anew for each page, after the answer has come, so that it knows of removals made in
    // the meantime.
    const isWanted = await this.#wanted('video', wasRemoved);
    const { scraperType, connectionId } = this.#source;
    const placed = rows
      .filter(({ path }) => isWanted(path))
      .map((row) => ({
        ...row,
        scraperType: row.scraperType || scraperType,
        // Without it nobody would find the rows of a share.
        connectionId: row.connectionId || connectionId,
      }));
    // The last check before writing: after an abort these rows must not reach the database.
    this.signal.throwIfAborted();
    try {
      await this.services.repository.takeOverScraperMedia(placed, askedAt);
      // Only after storing, so that a page that failed does not count as chosen again.
      this.#chosenAgain.push(...placed.map(({ path }) => path).filter(wasRemoved));
      return true;
    } catch (error) {
      this.signal.throwIfAborted();
      console.log(`A page of films was not stored: ${errorText(error)}`);
      return false;
    }
  }

  async #followChoices(library: 'video' | 'music'): Promise<void> {
    // Takes the paths and empties the shared list in one step, so the next library starts with
    // none.
    const chosen = this.#chosenAgain.splice(0);
    if (chosen.length === 0) return;
    const tracked = await this.services.trackedFolders();
    const { repository } = this.services;
    // The user may have taken them out once more since they were listed.
    const stillThere = async () =>
      library === 'video'
        ? (await repository.getMediaTypesByPath(chosen)).keys()
        : await repository.getKnownMusicPaths(chosen);
    await RemovedFiles.chosenElsewhere(library, stillThere, tracked);
  }

  /** What the user has taken out without the server's knowing, or while it was asked, stays out. */
  async #wanted(library: 'video' | 'music', wasRemoved: (path: string) => boolean) {
    // A path that was removed before the question and is listed now is wanted, as `wasRemoved` is
    // true. One removed during the question is not: `wasRemoved` is false, `isRemoved` true. What
    // `isUnwanted` names stays out in either case.
    const isUnwanted = await RemovedFiles.readerOfListed(library);
    const isRemoved = await RemovedFiles.reader(library);
    return (path: string) => !isUnwanted(path) && (wasRemoved(path) || !isRemoved(path));
  }

  async syncNewAddedScraperMusic(): Promise<void> {
    const { repository, backend } = this.services;
    const { type: scraperType, appUserId } = this;
    const version = String(await repository.getHighestMusicVersion(this.#source));
    let wasRemoved = await RemovedFiles.reader('music');
    const ask = (page: { page: number; pageSize: number }) =>
      backend.getScraperMusicResults({ ...page, scraperType, appUserId, version });
    // The requests get no signal, so an abort takes effect only at the check before a page is
    // written.
    for await (const records of backendPages(ask)) {
      const isWanted = await this.#wanted('music', wasRemoved);
      const rows = records.flatMap((record) => toSong(record, this.#source));
      this.signal.throwIfAborted();
      const wanted = rows.filter(({ path }) => isWanted(path));
      await repository.takeOverMusic(wanted);
      this.#chosenAgain.push(...wanted.map(({ path }) => path).filter(wasRemoved));
      this.#processed += records.length;
      // Renewed before the next page is asked for, for the same reason as with the films.
      wasRemoved = await RemovedFiles.reader('music');
    }
    console.log(`${this.#processed} songs of ${scraperType} were read`);
  }

  #tell(type: ScraperProgressType, message: string): void {
    if (this.signal.aborted) return;
    const counts = { scannedCount: this.#processed, successCount: this.#succeeded };
    // The total of the work is not known here, so the bar stands at a fixed value while a sync
    // runs.
    const progress = type === 'error' ? 0 : 0.8;
    const fields = { contentType: 'video', message, ...counts, progress, type } as const;
    this.services.events.fire(new ScraperProgressEvent(fields));
  }

  /**
   * Unlike `#tell` this also fires after an abort, so that the progress on the pages comes to an
   * end.
   */
  #tellEnd(counts: { processedCount: number; successCount: number; failedCount: number }): void {
    this.services.events.fire(new ScraperCompletedEvent({ contentType: 'video', ...counts }));
  }
}

/**
 * Answers a list of one or none, so that `flatMap` drops records with a missing or blank path. The
 * fields named before `...same` are taken out so that they do not reach the entity; the path
 * returns trimmed.
 */
function toSong(
  {
    path,
    thirdId,
    thirdParentId,
    remotePath,
    originFileName,
    posterLocalPath,
    ...same
  }: ScraperMusicVo,
  source: { scraperType: string; connectionId: string | null },
): ScraperMusicEntity[] {
  const trimmed = path?.trim();
  if (!trimmed) return [];
  // A record's own source wins; that of the sync only fills the gap, so that the song can be found
  // by its source.
  const scraperType = same.scraperType || source.scraperType;
  const connectionId = same.connectionId || source.connectionId;
  return [ScraperMusicEntity.create({ ...same, path: trimmed, scraperType, connectionId })];
}
