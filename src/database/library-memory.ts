import type { ScraperMediaEntity } from './entities/scraper-media-entity';

/** The video library as the pages last loaded it; pages filter it instead of asking the file. */
export interface LibraryMemory {
  /** Newest first, one row per title. */
  myAllScraperMediaList: readonly ScraperMediaEntity[];
  /** Rows by `mediaKey`. */
  readonly mediaById: Map<string, ScraperMediaEntity>;
  /** The logo that the detail page loaded last; the host's player shows it. */
  currentLogoUrl: string | null;
}

export function createLibraryMemory(): LibraryMemory {
  return { myAllScraperMediaList: [], mediaById: new Map(), currentLogoUrl: null };
}

/** The one instance of the running app. */
export const libraryMemory = createLibraryMemory();

/** What makes a title: film 1399 and series 1399 are two. */
export function mediaKey(media: { mediaId: number | null; mediaType: string | null }): string {
  return `${media.mediaId}_${media.mediaType ?? ''}`;
}
