import type { ScraperMedia } from '../backend/title-lookup';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { EpisodeCacheHelper } from '../episodes/episode-cache-helper';
import type { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { SourceWalk } from '../scanner/source-walk';
import type { SourceDriver, SourceEntry } from '../sources/source-driver';
import type { FolderSyncTrackerService, TrackedFolder } from './folder-sync-tracker-service';
import type { SourceWork } from './source-work';

interface IncrementalSyncServices {
  readonly repository: DatabaseRepository;
  readonly trackers: Pick<FolderSyncTrackerService, 'getFolders'>;
  readonly media: Pick<ScraperMediaHelper, 'scrapeAndSaveMedia'>;
  readonly work: SourceWork;
}

const BATCH = 20;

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

/** Looks through the tracked folders of a source for films that the library lacks. Never fails. */
export class IncrementalSyncService {
  constructor(private readonly services: IncrementalSyncServices) {}

  sync(source: SourceDriver, connectionId: string): Promise<SyncResult> {
    const place = { type: source.type, connectionId };
    return this.services.work.run(place, async (signal) => {
      try {
        const folders = await this.services.trackers.getFolders(source.type, connectionId);
        // A folder may lie in another one.
        const seen = new Set<string>();
        await Promise.all(
          folders.map((folder) => this.#scrape(source, connectionId, folder, { seen, signal })),
        );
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
    { seen, signal }: { seen: Set<string>; signal: AbortSignal },
  ): Promise<void> {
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
    const walk = new SourceWalk(request, {
      library: this.services.repository,
      episodes: new EpisodeCacheHelper(this.services.repository),
      signal,
      listed: () => {},
      failed: () => {},
      found(item) {
        if (seen.has(item.path ?? '')) return;
        seen.add(item.path ?? '');
        found.push(item);
      },
    });
    try {
      await walk.run();
      await this.#recognise(found, source, connectionId, signal);
    } catch (error) {
      if (!signal.aborted) console.log(`The folder ${name} of ${source.type}: ${errorText(error)}`);
    }
  }

  async #recognise(
    found: readonly ScraperMedia[],
    source: SourceDriver,
    connectionId: string,
    signal: AbortSignal,
  ): Promise<void> {
    const options = { connectionId: source.hasConnections ? connectionId : null, signal };
    let failedCount = 0;
    for (let start = 0; start < found.length; start += BATCH) {
      signal.throwIfAborted();
      const batch = found.slice(start, start + BATCH);
      try {
        await this.services.media.scrapeAndSaveMedia(batch, source.type, options);
      } catch (error) {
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
