import { makeObservable, observableRef } from 'mobx';
import type { AppEventBus } from '../app/events';
import {
  ScraperMediaDeletedEvent,
  ScraperMediaHistoryUpdatedEvent,
  ScraperMediaUpdatedEvent,
} from '../app/events';
import { Gathered } from '../base/gathered';
import { errorText } from '../base/mask-secrets';
import type { Scope } from '../base/scope';
import type { SourceEntry } from '../sources/source-driver';
import type { ExplorerLibrary } from './explorer-services';
import { watchedText } from './watched-text';

/** What the library knows of an entry. */
export interface RowCaption {
  readonly organised: boolean;
  /** Empty when it was never watched. */
  readonly watched: string;
}

/** An entry with its media path key, which names its folder too. */
export interface KeyedEntry {
  readonly key: string;
  readonly entry: SourceEntry;
}

const NOTHING: RowCaption = { organised: false, watched: '' };
const PAUSE_BETWEEN_RELOADS = 1000;
/** While the list flies by, the rows that pass are not worth a question. */
const PAUSE_BETWEEN_SCREENFULS = 250;

/**
 * The second halves of the rows' second lines. They are read for the rows on the screen, one
 * screenful after the other, so that a fling over ten thousand rows asks for a few dozen.
 */
export class RowCaptions {
  /** Grows with each screenful of which something new was read. */
  readings = 0;
  readonly #captions = new Map<string, RowCaption>();
  /** Of which state of the library each caption tells. */
  readonly #versions = new Map<string, number>();
  #version = 0;
  readonly #reading: Gathered;

  constructor(
    private readonly library: ExplorerLibrary,
    /** Asked for when there is time to read them. */
    private readonly visibleRows: () => readonly KeyedEntry[],
    events: AppEventBus,
    scope: Scope,
  ) {
    makeObservable(this, { readings: observableRef });
    this.#reading = new Gathered(() => this.#read(), PAUSE_BETWEEN_SCREENFULS, scope);
    const readAgain = async () => {
      this.#version++;
      this.#reading.request();
    };
    const reloads = new Gathered(readAgain, PAUSE_BETWEEN_RELOADS, scope);
    const reload = () => reloads.request();
    scope.add(events.on(ScraperMediaUpdatedEvent, (event) => event.concerns('video') && reload()));
    scope.add(events.on(ScraperMediaDeletedEvent, reload));
    scope.add(events.on(ScraperMediaHistoryUpdatedEvent, reload));
  }

  /** Nothing known yet reads like nothing to tell. */
  of(key: string): RowCaption {
    return this.#captions.get(key) ?? NOTHING;
  }

  /** Other rows are on the screen now. */
  rowsChanged(): void {
    this.#reading.request();
  }

  async #read(): Promise<void> {
    const version = this.#version;
    const rows = this.visibleRows().filter(({ key }) => this.#versions.get(key) !== version);
    const captions = await Promise.all(rows.map((row) => this.#captionOf(row)));
    let isNew = false;
    rows.forEach(({ key }, index) => {
      this.#versions.set(key, version);
      const caption = captions[index]!;
      if (isSameCaption(caption, this.of(key))) return;
      this.#captions.set(key, caption);
      isNew = true;
    });
    // Mostly there is nothing to tell, and the rows stay as they are.
    if (isNew) this.readings++;
  }

  async #captionOf({ key, entry }: KeyedEntry): Promise<RowCaption> {
    try {
      if (entry.isDirectory) {
        return { organised: await this.library.hasScraperMediaByPathPattern(key), watched: '' };
      }
      const [media, watched] = await Promise.all([
        this.library.getScraperMediaByPath(key),
        entry.isVideo || entry.isAudio ? this.library.getScraperMediaHistoryWithPath(key) : null,
      ]);
      return { organised: media !== null, watched: watched ? watchedText(watched.history) : '' };
    } catch (error) {
      console.error(`Error getting file info: ${errorText(error)}`);
      return NOTHING;
    }
  }
}

function isSameCaption(one: RowCaption, other: RowCaption): boolean {
  return one.organised === other.organised && one.watched === other.watched;
}
