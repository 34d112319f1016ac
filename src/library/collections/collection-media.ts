import type { CollectionRelateMediaVo } from '../../backend/collections';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import type { LibraryStore } from '../library-store';

/** Those of a collection's titles that the library has, in the collection's order. */
export function mediaOf(
  items: readonly CollectionRelateMediaVo[] | null,
  library: Pick<LibraryStore, 'find'>,
): ScraperMediaEntity[] {
  // Two files of a collection may have turned out to be one title.
  return [...new Set((items ?? []).flatMap((item) => library.find(item) ?? []))];
}
