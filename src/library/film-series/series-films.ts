import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { mediaOf } from '../collections/collection-media';
import type { LibraryStore } from '../library-store';

/** Of a series' films those that are still in the library, and still taken for a part of it. */
export function filmsOf(
  seriesId: number | null,
  films: readonly ScraperMediaEntity[],
  library: Pick<LibraryStore, 'find'>,
): ScraperMediaEntity[] {
  return mediaOf(films, library).filter(({ collectionId }) => collectionId === seriesId);
}
