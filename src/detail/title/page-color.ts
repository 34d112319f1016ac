/*
 * Finds a background colour for a title: a fixed one by type when it has no poster, otherwise one
 * extracted from the poster and adapted as a background.
 */
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { ColorExtractor, GREY } from '../../ui/pictures/color-extractor';
import type { Argb } from '../../ui/pictures/dominant-color';
import { doubanHeaders, isDoubanAddress } from '../../ui/pictures/picture-services';

const UNREADABLE: Argb = 0xff2f485c;
const WITHOUT_POSTER: Record<string, Argb> = { tv: 0xff09213f, movie: 0xff2c3e50 };
const UNKNOWN: Argb = 0xff34495e;

/** The colour of the page on which the title is shown, dark enough for white text. */
export async function findPageColor({ posterSrc, mediaType }: ScraperMediaEntity): Promise<Argb> {
  // A type that is null or not in the table ends at UNKNOWN.
  if (!posterSrc) return WITHOUT_POSTER[mediaType ?? ''] ?? UNKNOWN;
  const headers = isDoubanAddress(posterSrc) ? doubanHeaders() : undefined;
  const color = await ColorExtractor.extractDominantColor(posterSrc, headers);
  // GREY is compared by value, so a poster that really yields this grey gets the fixed colour too.
  return color === GREY ? UNREADABLE : ColorExtractor.getBackgroundColor(color);
}
