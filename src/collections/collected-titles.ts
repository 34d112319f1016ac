import type { CollectionRelateMediaVo } from '../backend/collections';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';

/** Titles as a collection of the user names them. */
export function itemsOf(
  media: readonly ScraperMediaEntity[],
  collectionId: number,
): CollectionRelateMediaVo[] {
  return media.map(({ mediaId, mediaType, sourceType, path }) => ({
    collectionId,
    mediaId,
    mediaType,
    sourceType,
    path,
  }));
}
