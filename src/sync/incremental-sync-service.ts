/*
 * Walks all tracked folders of one source at the same time and hands the videos found there, in
 * batches, to the scraper, which stores them. The folders share one run object: the paths already
 * taken, the caller's signal and a second signal for a source that has gone away. Errors of a
 * folder or a batch end in the log; only a lost source or a failure outside the folders turns the
 * result into an error.
 */
import type { ScraperMedia } from '../backend/title-lookup';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import { nowAndThen } from '../scanner/now-and-then';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { SourceAway, SourceWalk } from '../scanner/source-walk';
import type { SourceDriver, SourceEntry } from '../sources/source-driver';
import type { FolderSyncTrackerService, TrackedFolder } from './folder-sync-tracker-service';
import type { SourceNews } from './source-news';
import type { SourceWork } from './source-work';

interface IncrementalSyncServices {
  readonly repository: DatabaseRepository;
  readonly trackers: Pick<FolderSyncTrackerService, 'getFolders'>;
  readonly media: Pick<ScraperMediaHelper, 'scrapeAndSaveMedia'>;
  readonly news: Pick<SourceNews, 'hear'>;
  readonly work: SourceWork;
}

const BATCH = 20;

/** What the folders of one source have in common. */
interface Run {
  readonly signal: AbortSignal;
  /** Aborted when the source has gone away. */
  readonly away: AbortController;
  readonly seen: Set<string>;
  readonly hearNews: () => Promise<unknown>;
}

/**
 * The private constructor leaves two shapes: a success has no message, an error has a message and
 * a folder count of 0.
 */
export class SyncResult {
  private constructor(
    readonly isSuccess: boolean,
    readonly foldersCount: number,
    readonly errorMessage: string | null,
  ) {}

  static success({ foldersCount = 0 } = {}): SyncResult {
    return new SyncResult(true, foldersCount, null);
  }
  static error(message: string): SyncResult {
    return new SyncResult(false, 0, message);
  }
}

/**
 * Looks through the tracked folders of a source for films that the library lacks. Never fails; when the
 * source goes away, the result is an error.
 */
export class IncrementalSyncService {
  constructor(private readonly services: IncrementalSyncServices) {}

  sync(source: SourceDriver, connectionId: string): Promise<SyncResult> {
    const place = { type: source.type, connectionId };
    return this.services.work.run(place, async (signal) => {
      // A folder may lie in another one.
      const hearNews = nowAndThen(() => this.services.news.hear(place));
      // Made anew for each sync, so paths seen in an earlier one do not hide anything now.
      const run = { signal, away: new AbortController(), seen: new Set<string>(), hearNews };
      try {
        const folders = await this.services.trackers.getFolders(source.type, connectionId);
        await Promise.all(folders.map((folder) => this.#scrape(source, connectionId, folder, run)));
        // The folders swallow their own errors, so this flag is the one way in which a lost source
        // reaches the result. A folder that failed for another reason still counts in
        // foldersCount.
        if (run.away.signal.aborted) return SyncResult.error(`${source.title} is away`);
        return SyncResult.success({ foldersCount: folders.length });
      } catch (error) {
        return SyncResult.error(errorText(error));
      }
    });
  }

  async #scrape(
    source: SourceDriver,
    connectionId: string,
    { id, name, above }: TrackedFolder,
    run: Run,
  ): Promise<void> {
    const { signal, away, seen } = run;
    const found: ScraperMedia[] = [];
    const request = {
      source,
      connectionId,
      basePath: above,
      entries: [folderEntry(id, name)],
      contentType: 'video',
      collectionId: null,
      isRestart: true,
      isTracked: true,
    } as const;
    // Either signal ends the walk: the caller's, or the one that another folder's walk sets off
    // when the source is lost.
    const walk = new SourceWalk(request, {
      library: this.services.repository,
      episodes: new EpisodeCacheHelper(this.services.repository),
      signal: AbortSignal.any([signal, away.signal]),
      listed: () => {},
      failed: () => {},
      found(item) {
        // There is no await between the look and the add, so two walks running side by side cannot
        // both take the same path.
        if (seen.has(item.path ?? '')) return;
        seen.add(item.path ?? '');
        found.push(item);
      },
    });
    const log = (error: unknown) => {
      // After the caller has aborted, errors are merely the echo of that and stay out of the log.
      if (!signal.aborted) console.log(`The folder ${name} of ${source.type}: ${errorText(error)}`);
    };
    await walk.run().catch((error) => {
      // Nobody asks for the other folders any more.
      if (error instanceof SourceAway) away.abort();
      log(error);
    });
    // Runs after a failed walk too: what was found before the failure is still stored. It heeds
    // the caller's signal alone, so a lost source does not throw these finds away.
    await this.#recognise(found, source, connectionId, run).catch(log);
  }

  async #recognise(
    found: readonly ScraperMedia[],
    source: SourceDriver,
    connectionId: string,
    { signal, hearNews }: Run,
  ): Promise<void> {
    const place = source.hasConnections ? connectionId : null;
    const options = { connectionId: place, hearNews, signal };
    let failedCount = 0;
    for (let start = 0; start < found.length; start += BATCH) {
      // Stands outside the try, so an abort ends the loop instead of counting as one more failed
      // batch.
      signal.throwIfAborted();
      const batch = found.slice(start, start + BATCH);
      try {
        await this.services.media.scrapeAndSaveMedia(batch, source.type, options);
      } catch (error) {
        // A failing batch counts as failed as a whole and the next one still gets its turn. With
        // 45 finds the batches hold 20, 20 and 5; if the second fails, the log says 25 stored and
        // 20 failed.
        failedCount += batch.length;
        console.log(`A batch of ${source.type}: ${errorText(error)}`);
      }
    }
    const success = found.length - failedCount;
    console.log(`New files of ${source.type}: ${success} stored, ${failedCount} failed`);
  }
}

/** As a list of the source would show the folder. */
function folderEntry(id: string, name: string): SourceEntry {
  const kind = { isDirectory: true, isVideo: false, isAudio: false };
  return { id, thirdPartId: id, name, ...kind, size: 0, modifiedAt: Date.now() };
}
