import type { Unsubscribe } from '../host/host';

export type ScraperProgressType = 'collecting' | 'scraping' | 'completed' | 'error';

/** Films or songs: what a scan looks for. */
export type ScannedContent = 'video' | 'music';

/** A step of a running scan, for the scan indicators. `progress` runs from 0 to 1. */
export class ScraperProgressEvent {
  constructor(
    readonly fields: {
      contentType: ScannedContent;
      message: string;
      scannedCount: number;
      successCount: number;
      progress: number;
      type: ScraperProgressType;
    },
  ) {}
}

export class ScraperCompletedEvent {
  constructor(
    readonly fields: {
      contentType: ScannedContent;
      processedCount: number;
      successCount: number;
      failedCount: number;
    },
  ) {}
}

/** Library rows were stored, changed or removed. */
export class ScraperMediaUpdatedEvent {
  /** Which library: both where it is not said. "none": all rows are as before, something has ended. */
  constructor(readonly contentType: ScannedContent | 'none' | null = null) {}

  concerns(contentType: ScannedContent): boolean {
    return this.contentType === null || this.contentType === contentType;
  }
}
export class ScraperMediaDeletedEvent {
  readonly deleted = true;
}

export const HistoryChange = { saved: 1, deleted: 2, cleared: 3 } as const;
export class ScraperMediaHistoryUpdatedEvent {
  constructor(readonly type: (typeof HistoryChange)[keyof typeof HistoryChange]) {}
}

/** The account's hearts of films and series have come; those of songs come with the music library. */
export class FavoritesUpdatedEvent {
  readonly favorites = true;
}

/** A song was played, or taken out of the history. */
export class ScraperMusicHistoryUpdatedEvent {
  readonly played = true;
}

/** The library list in memory was replaced. */
export class ScraperMediaListUpdatedEvent {
  readonly listUpdated = true;
}
export class AccountStatusUpdatedEvent {
  readonly account = true;
}
export class EmbyConnectionUpdatedEvent {
  readonly emby = true;
}
export class JellyfinConnectionUpdatedEvent {
  readonly jellyfin = true;
}
export class FlybullConnectionUpdatedEvent {
  readonly flybull = true;
}
/** Something of a media server was played, and the server knows where it was left. */
export class ServerPlaybackStoppedEvent {
  readonly serverPlayback = true;
}
export class CollectionUpdatedEvent {
  readonly collection = true;
}
export class CarouselDisplayLogicUpdatedEvent {
  readonly carousel = true;
}
export class HomeSectionConfigUpdatedEvent {
  readonly homeSections = true;
}
export class MainScreenTabSwitchEvent {
  constructor(readonly tabIndex: number) {}
}

type AppEvent = object;
type EventType<T> = abstract new (...args: never[]) => T;
interface Listener {
  type: EventType<AppEvent>;
  run: (event: AppEvent) => void;
  active: boolean;
}

/**
 * Tells pages that shared data has changed. An event arrives after the firing call has returned,
 * at those who listened when it was fired and still do.
 */
export class AppEventBus {
  #listeners: Listener[] = [];

  fire(event: AppEvent): void {
    const listeners = this.#listeners.filter((listener) => event instanceof listener.type);
    if (listeners.length === 0) return;
    queueMicrotask(() => {
      for (const listener of listeners) if (listener.active) deliver(listener, event);
    });
  }

  /** What a scan for this content tells; pages of films hear nothing of songs. */
  onScan(
    contentType: ScannedContent,
    listeners: {
      progress?(event: ScraperProgressEvent): void;
      completed?(event: ScraperCompletedEvent): void;
    },
  ): Unsubscribe {
    const isWanted = ({ fields }: { fields: { contentType: ScannedContent } }) =>
      fields.contentType === contentType;
    const ends = [
      this.on(ScraperProgressEvent, (event) => isWanted(event) && listeners.progress?.(event)),
      this.on(ScraperCompletedEvent, (event) => isWanted(event) && listeners.completed?.(event)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }

  on<T extends AppEvent>(type: EventType<T>, run: (event: T) => void): Unsubscribe {
    const listener: Listener = { type, run: run as (event: AppEvent) => void, active: true };
    this.#listeners.push(listener);
    return () => {
      listener.active = false;
      this.#listeners = this.#listeners.filter((other) => other !== listener);
    };
  }
}

/** One broken listener must not keep the event from the others. */
function deliver(listener: Listener, event: AppEvent): void {
  try {
    listener.run(event);
  } catch (error) {
    reportError(error);
  }
}
