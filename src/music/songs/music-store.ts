import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import {
  type AppEventBus,
  ScraperMediaDeletedEvent,
  ScraperMediaUpdatedEvent,
} from '../../app/events';
import { Gathered } from '../../base/gathered';
import { runGivingWay } from '../../base/give-way';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import { mapInSteps } from '../../base/steps';
import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

/** A running scan reports each song; the library is read again at most this often. */
const REST = 1000;

/** The user's songs as all music pages show them. It follows the events by itself. */
export class MusicStore {
  /** Newest first; replaced as a whole. */
  songs: readonly ScraperMusicEntity[] = [];
  /** False until the first load has ended. */
  isLoaded = false;
  #byPath: ReadonlyMap<string, ScraperMusicEntity> = new Map();
  #first: Promise<void> | null = null;
  readonly #latest: Latest;
  readonly #changes: Gathered;

  constructor(
    private readonly readAll: () => Promise<ScraperMusicEntity[]>,
    events: AppEventBus,
    scope: Scope,
  ) {
    makeObservable(this, { songs: observableRef, isLoaded: observable });
    this.#latest = new Latest(scope);
    this.#changes = new Gathered(() => this.reload(), REST, scope);
    scope.add(
      events.on(ScraperMediaUpdatedEvent, (event) => {
        if (event.concerns('music')) this.#refresh();
      }),
    );
    scope.add(events.on(ScraperMediaDeletedEvent, () => this.#refresh()));
  }

  /** Reads the songs unless that has been done. */
  load(): Promise<void> {
    this.#first ??= this.reload().catch((error) => {
      this.#first = null;
      throw error;
    });
    return this.#first;
  }

  /** For pages that have changed something and want to see it now. */
  async reload(): Promise<void> {
    await this.#latest.run(async (step) => {
      const songs = await step(this.readAll());
      const byPath = new Map<string, ScraperMusicEntity>();
      const keep = (song: ScraperMusicEntity) => void byPath.set(song.path, song);
      await step(runGivingWay(mapInSteps(songs, keep)));
      runInAction(() => {
        this.#byPath = byPath;
        this.songs = songs;
        this.isLoaded = true;
      });
    });
  }

  /** The song of a media path key; views that ask are drawn again with the library. */
  find(path: string): ScraperMusicEntity | null {
    return this.songs.length > 0 ? (this.#byPath.get(path) ?? null) : null;
  }

  /** Whoever has not asked for songs yet needs no new ones. */
  #refresh(): void {
    if (this.#first) this.#changes.request();
  }
}
