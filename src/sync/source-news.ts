import { AppUserIdManager, isDriveType } from '../app/app-user-id-manager';
import { type AppEventBus, ScraperMediaUpdatedEvent } from '../app/events';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { inTime } from '../base/in-time';
import { inTurn } from '../base/in-turn';
import type { DatabaseRepository } from '../database/database-repository';
import type { FileSource } from '../database/library/file-source';
import type { AccountPlace } from '../database/user/waiting-changes';
import { sourceKinds } from '../sources/accounts/source-kinds';
import type { FolderSyncTrackerService } from './folder-sync-tracker-service';
import { ServerResults, type Synced } from './server-results';
import type { Place, SourceWork } from './source-work';
import { tellUntoldFinds, type UntoldFindsServices } from './untold-finds';

interface NewsServices extends UntoldFindsServices {
  readonly backend: VelmoraApiService;
  readonly repository: DatabaseRepository;
  readonly events: Pick<AppEventBus, 'fire'>;
  readonly trackers: Pick<FolderSyncTrackerService, 'syncUserTrackedFolders' | 'getFolderKeys'>;
  readonly work: SourceWork;
}

/** How long whoever taps waits for each of two lists, in milliseconds. */
const PATIENCE = 5000;

/**
 * What the user's other devices have found at his sources, and taken out again. A phone hears it at its
 * start, and before it tells them what files are: if it knew less than they do, it would undo what he did
 * there.
 */
export class SourceNews {
  readonly #turns = new Map<string, ReturnType<typeof inTurn>>();
  /** Lists of films that are under way. */
  readonly #reading = new Map<string, Promise<boolean>>();

  constructor(private readonly services: NewsServices) {}

  /** All of one source. Answers whether anything here is other than before. */
  async read(place: Place, appUserId: string, signal: AbortSignal): Promise<boolean> {
    const { events } = this.services;
    const synced = await this.#ask(place, appUserId, { events, signal }, (all) => all.sync());
    if (synced.isComplete) this.#tellUntold(place, { withSongs: true });
    return synced.hasChanged;
  }

  /** What is new at one source. Never fails; answers whether all was heard within some seconds. */
  async hear(place: Place): Promise<boolean> {
    if (!(await this.#hearRemovals(place))) return false;
    // This may be a long list, which does no harm when it comes by and by.
    return inTime(this.#reading.get(nameOf(place)) ?? this.#readFilms(place), PATIENCE, false);
  }

  /** The same for all sources, and the folders that were chosen on other devices: for a refresh. */
  async hearAll(): Promise<void> {
    const { repository, trackers } = this.services;
    const followed = sourceKinds.filter(({ family }) => family === 'drive' || family === 'share');
    const connected = await Promise.all(followed.map((kind) => kind.connected(repository)));
    const places = connected.flat().map(({ kind, id }) => ({ type: kind.type, connectionId: id }));
    await Promise.all([
      inTime(trackers.syncUserTrackedFolders(), PATIENCE, false),
      ...places.map(async (place) => {
        if (await this.hear(place)) this.#tellUntold(place, { withSongs: false });
      }),
    ]);
  }

  /** Only what was taken out at the sources of these files. */
  async hearRemovalsOf(files: readonly FileSource[]): Promise<void> {
    const places = files.map(({ scraperType, connectionId }) => ({
      type: scraperType ?? '',
      connectionId: isDriveType(scraperType ?? '') ? '' : (connectionId ?? ''),
    }));
    const each = new Map(places.map((place) => [nameOf(place), place]));
    await Promise.all(Array.from(each.values(), (place) => this.#hearRemovals(place)));
  }

  /** The same at one account, for work in the background, which can wait. Answers whether all was heard. */
  readRemovals({ type, account }: AccountPlace, signal: AbortSignal): Promise<boolean> {
    const place = { type, connectionId: isDriveType(type) ? '' : account };
    return this.#askQuietly(place, account, signal, (results) => results.syncRemovals());
  }

  #hearRemovals(place: Place): Promise<boolean> {
    // Heard later, they would take out what he is about to choose.
    const signal = AbortSignal.timeout(PATIENCE);
    return inTime(
      this.#askNews(place, signal, (results) => results.syncRemovals()),
      PATIENCE,
      false,
    );
  }

  #readFilms(place: Place): Promise<boolean> {
    const forever = new AbortController().signal;
    const films = this.#askNews(place, forever, (results) => results.syncNewFilms());
    const reading = films.finally(() => this.#reading.delete(nameOf(place)));
    this.#reading.set(nameOf(place), reading);
    return reading;
  }

  async #askNews(
    place: Place,
    signal: AbortSignal,
    ask: (results: ServerResults) => Promise<Synced>,
  ): Promise<boolean> {
    const { type, connectionId } = place;
    const account = isDriveType(type) ? AppUserIdManager.getAppUserIdByType(type) : connectionId;
    const appUserId = await account;
    return appUserId ? this.#askQuietly(place, appUserId, signal, ask) : false;
  }

  async #askQuietly(
    place: Place,
    appUserId: string,
    signal: AbortSignal,
    ask: (results: ServerResults) => Promise<Synced>,
  ): Promise<boolean> {
    // A scan that follows tells how far it is itself.
    const events = { fire() {} };
    const { hasChanged, isComplete } = await this.#ask(place, appUserId, { events, signal }, ask);
    if (hasChanged) this.services.events.fire(new ScraperMediaUpdatedEvent('video'));
    return isComplete;
  }

  /**
   * Nobody waits for it. Songs of which the list was not read are left out: all that were found since the
   * start would be told again, over what was corrected elsewhere.
   */
  #tellUntold(place: Place, { withSongs }: { withSongs: boolean }): void {
    const { services } = this;
    const music = withSongs ? services.music : { report: async () => false };
    void services.work.run(place, (end) => tellUntoldFinds({ ...services, music }, place, end));
  }

  #ask(
    place: Place,
    appUserId: string,
    { events, signal }: { events: Pick<AppEventBus, 'fire'>; signal: AbortSignal },
    ask: (results: ServerResults) => Promise<Synced>,
  ): Promise<Synced> {
    const { backend, repository, trackers, work } = this.services;
    const { type, connectionId } = place;
    const services = {
      backend,
      repository,
      events,
      async trackedFolders() {
        await trackers.syncUserTrackedFolders();
        return trackers.getFolderKeys(type, connectionId);
      },
      inTurn: this.#turnOf(place),
    };
    return work.run(place, (end) =>
      ask(new ServerResults(services, type, appUserId, AbortSignal.any([signal, end]))),
    );
  }

  #turnOf(place: Place): ReturnType<typeof inTurn> {
    const turn = this.#turns.get(nameOf(place)) ?? inTurn();
    this.#turns.set(nameOf(place), turn);
    return turn;
  }
}

function nameOf({ type, connectionId }: Place): string {
  return `${type}/${connectionId}`;
}
