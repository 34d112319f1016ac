import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { inTime } from '../base/in-time';
import { inTurn } from '../base/in-turn';
import { untilSilent } from '../base/until-silent';
import type { DatabaseRepository } from '../database/database-repository';
import type { FileSource } from '../database/library/file-source';
import { sourceKinds } from '../sources/accounts/source-kinds';
import type { FolderSyncTrackerService } from './folder-sync-tracker-service';
import { type ResultsBackend, ServerResults } from './server-results';
import type { Place, SourceWork } from './source-work';

interface NewsServices {
  readonly backend: VelmoraApiService;
  readonly repository: DatabaseRepository;
  readonly events: Pick<AppEventBus, 'fire'>;
  readonly trackers: Pick<FolderSyncTrackerService, 'syncUserTrackedFolders' | 'getFolderKeys'>;
  readonly work: SourceWork;
}

/** How long a silent server is waited for, in milliseconds. */
const PATIENCE = 5000;

/**
 * What the user's other devices have found at his sources, and taken out again. A phone hears it at its
 * start, and before it tells them what files are: if it knew less than they do, it would undo what he did
 * there.
 */
export class SourceNews {
  readonly #turns = new Map<string, ReturnType<typeof inTurn>>();

  constructor(private readonly services: NewsServices) {}

  /** All of one source. Answers whether anything here is other than before. */
  read(place: Place, appUserId: string, signal: AbortSignal): Promise<boolean> {
    const { backend, events } = this.services;
    return this.#with(place, appUserId, { backend, events, signal }, (results) => results.sync());
  }

  /** What is new at one source. Never fails, and leaves a silent server alone. */
  async hear(place: Place): Promise<void> {
    const { type, connectionId } = place;
    const appUserId = isDriveType(type)
      ? await AppUserIdManager.getAppUserIdByType(type)
      : connectionId;
    if (!appUserId) return;
    const hasChanged = await untilSilent(PATIENCE, (signal, heard) => {
      const backend = answering(this.services.backend, signal, heard);
      // The scan that follows tells how far it is.
      const events = { fire() {} };
      return this.#with(place, appUserId, { backend, events, signal }, (news) => news.syncNews());
    });
    if (hasChanged) this.services.events.fire(new ScraperMediaUpdatedEvent('video'));
  }

  /** The same for the sources of these files. */
  async hearOf(files: readonly FileSource[]): Promise<void> {
    const places = files.map(({ scraperType, connectionId }) => ({
      type: scraperType ?? '',
      connectionId: isDriveType(scraperType ?? '') ? '' : (connectionId ?? ''),
    }));
    const each = new Map(places.map((place) => [nameOf(place), place]));
    await Promise.all(Array.from(each.values(), (place) => this.hear(place)));
  }

  /** The same for all sources, and the folders that were chosen on other devices. */
  async hearAll(): Promise<void> {
    const { repository, trackers } = this.services;
    const followed = sourceKinds.filter(({ family }) => family === 'drive' || family === 'share');
    const connected = await Promise.all(followed.map((kind) => kind.connected(repository)));
    await Promise.all([
      inTime(trackers.syncUserTrackedFolders(), PATIENCE, false),
      ...connected.flat().map(({ kind, id }) => this.hear({ type: kind.type, connectionId: id })),
    ]);
  }

  #with(
    place: Place,
    appUserId: string,
    how: { backend: ResultsBackend; events: Pick<AppEventBus, 'fire'>; signal: AbortSignal },
    work: (results: ServerResults) => Promise<boolean>,
  ): Promise<boolean> {
    const { repository, trackers } = this.services;
    const { type, connectionId } = place;
    const services = {
      ...how,
      repository,
      async trackedFolders() {
        await trackers.syncUserTrackedFolders();
        return trackers.getFolderKeys(type, connectionId);
      },
      inTurn: this.#turnOf(place),
    };
    return this.services.work.run(place, (end) =>
      work(new ServerResults(services, type, appUserId, AbortSignal.any([how.signal, end]))),
    );
  }

  #turnOf(place: Place): ReturnType<typeof inTurn> {
    const name = nameOf(place);
    const turn = this.#turns.get(name) ?? inTurn();
    this.#turns.set(name, turn);
    return turn;
  }
}

function nameOf({ type, connectionId }: Place): string {
  return `${type}/${connectionId}`;
}

/** Whose questions end with the signal. */
function answering(
  { getUserOperateLogs, getScraperResults, getScraperMusicResults }: ResultsBackend,
  signal: AbortSignal,
  heard: () => void,
): ResultsBackend {
  return {
    getUserOperateLogs: (query) => getUserOperateLogs(query, { signal }).finally(heard),
    getScraperResults: (query) => getScraperResults(query, { signal }).finally(heard),
    getScraperMusicResults: (query) => getScraperMusicResults(query, { signal }).finally(heard),
  };
}
