import { makeObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { inBackground } from '../../base/in-background';
import { Latest } from '../../base/latest';
import type { Scope } from '../../base/scope';
import { CollectionChoice } from '../../collections/collection-choice';
import type { VideoCollections } from '../../collections/kinds';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { CollectionPicker } from '../collections/collection-picker';
import type { LibraryStore } from '../library-store';
import { type MediaSearchResult, searchMediaAdvanced } from './media-search';
import { searchIndex } from './search-index';

interface SearchServices {
  library: Pick<LibraryStore, 'media' | 'load'>;
  collections: VideoCollections;
}

interface SearchArgs {
  isAddMode: boolean;
  collectionId: number | null;
}

type Wanted = 'all' | 'movie' | 'tv';

/** A search that takes longer says so. */
const PATIENCE = 100;

/** Of the newest titles, the best rated ones are recommended. */
const NEWEST = 100;
const RECOMMENDED = 4;

/** Searches the library; or chooses titles for a collection, when it was opened to do so. */
export class SearchState {
  text = '';
  /** What was searched for last; "" shows recommendations. */
  query = '';
  isSearching = false;
  found: readonly MediaSearchResult[] = [];
  readonly picker: CollectionPicker | null;
  /** Null where the page was opened for one collection. */
  readonly choice: CollectionChoice | null;
  readonly #latest: Latest;
  /** Belongs to the last search: one that it has replaced says nothing any more. */
  #waiting: ReturnType<typeof setTimeout> | undefined;
  /** The text of the last search, also while it runs. */
  #wanted = '';

  constructor(
    private readonly services: SearchServices,
    readonly args: SearchArgs,
    scope: Scope,
    close: () => void,
  ) {
    makeObservable(this, {
      text: observable,
      query: observable,
      isSearching: observable,
      found: observableRef,
    });
    const { library, collections } = services;
    this.#latest = new Latest(scope);
    this.choice = args.collectionId === null ? new CollectionChoice(collections, 'video') : null;
    this.picker = args.isAddMode
      ? new CollectionPicker(this.choice ?? args, collections, close, '请选择合集')
      : null;
    inBackground(library.load());
    scope.add(
      reaction(
        () => library.media,
        (media) => {
          inBackground(searchIndex.prepare(media));
          // What was found may have been removed, or be called something else by now.
          if (this.#wanted) inBackground(this.#find());
        },
        // The user still has to type.
        { fireImmediately: true },
      ),
    );
    if (args.isAddMode) inBackground(collections.load());
  }

  recommended(wanted: Wanted): ScraperMediaEntity[] {
    const fits = isWanted(wanted);
    const newest: ScraperMediaEntity[] = [];
    for (const media of this.services.library.media) {
      if (newest.length === NEWEST) break;
      if (fits(media)) newest.push(media);
    }
    newest.sort((one, other) => (other.voteAverage ?? 0) - (one.voteAverage ?? 0));
    return newest.slice(0, RECOMMENDED);
  }

  results(wanted: Wanted): readonly MediaSearchResult[] {
    const fits = isWanted(wanted);
    return wanted === 'all' ? this.found : this.found.filter(({ media }) => fits(media));
  }

  type(text: string): void {
    this.text = text;
  }

  clear(): void {
    this.text = '';
    inBackground(this.search());
  }

  /** Typing alone searches nothing. */
  async search(): Promise<void> {
    this.#wanted = this.text;
    // Mostly the answer is there at once, and takes the place of the last one.
    clearTimeout(this.#waiting);
    this.#waiting = setTimeout(() => (this.isSearching = true), PATIENCE);
    await this.#find();
  }

  async #find(): Promise<void> {
    const query = this.#wanted;
    const show = (found: readonly MediaSearchResult[]) => {
      clearTimeout(this.#waiting);
      runInAction(() => {
        this.query = query;
        this.found = found;
        this.isSearching = false;
      });
    };
    try {
      await this.#latest.run(async (step) => {
        const { media } = this.services.library;
        show(query ? await step(searchMediaAdvanced(media, query)) : []);
      });
    } catch (error) {
      show([]);
      throw error;
    }
  }
}

function isWanted(wanted: Wanted): (media: ScraperMediaEntity) => boolean {
  return ({ mediaType }) => wanted === 'all' || mediaType === wanted;
}
