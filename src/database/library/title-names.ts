import { lastSegment } from '../../base/paths';
import type { ScraperMediaEntity } from './scraper-media-entity';
import { titleKeyOf } from './title-key';

/**
 * What a title is called, by the place that asks. The rules look alike and differ on purpose: each
 * page keeps its own. "Present" is not null; some rules also pass over empty texts.
 */

/** Poster cards of all pages, and the cells of the collection pages. */
export function cardTitle({ mediaType, name, title, path }: ScraperMediaEntity): string {
  return mediaType === 'unkown' ? path : name || title || path;
}

/**
 * Slides and history cards of the home tab, and the history page. Of a path only its end tells one
 * file from another.
 */
export function getMediaName({ mediaType, name, title, path }: ScraperMediaEntity): string {
  if (mediaType === 'movie') return title ?? name ?? path;
  if (mediaType === 'tv') return name ?? title ?? path;
  return lastSegment(path);
}

/** What tells a file without a match from others; undefined where there is a match or a picture. */
export function unknownFileName(media: ScraperMediaEntity): string | undefined {
  return titleKeyOf(media) || media.posterSrc ? undefined : lastSegment(media.path);
}

/** The page of a title, in large letters where it has no logo. */
export function detailTitle({ mediaType, name, title }: ScraperMediaEntity): string {
  return (mediaType === 'movie' ? title : name) ?? '';
}

/** The history page's question before it deletes an entry. */
export function historyQuestionTitle(media: ScraperMediaEntity, mediaPath: string): string {
  return media.title ?? media.name ?? mediaPath;
}

/** Order of the library list. */
export function listSortTitle(media: ScraperMediaEntity): string {
  const { mediaType, title, originalTitle, name, originalName } = media;
  const names = {
    movie: [title, originalTitle, name, originalName],
    tv: [name, originalName, title, originalTitle],
    other: [name, title, originalName, originalTitle],
  };
  const order = mediaType === 'movie' || mediaType === 'tv' ? names[mediaType] : names.other;
  return order.find((text) => text !== null) ?? '';
}

/** Order inside a collection of the user. */
export function collectionSortTitle(media: ScraperMediaEntity): string {
  const { mediaType, title, originalTitle, name, originalName } = media;
  if (mediaType === 'movie') return title ?? originalTitle ?? name ?? '';
  return name ?? originalName ?? title ?? '';
}

/** What the search compares its query with; null for a row that it passes over. */
export function searchedTitle({ name, title }: ScraperMediaEntity): string | null {
  return name || title || null;
}

/** The search page's suggestions. */
export function getTitleStr({ mediaType, title, name }: ScraperMediaEntity): string {
  return (mediaType === 'movie' ? (title ?? name) : (name ?? title)) ?? '未知';
}

/** The first text in the title field of the manual match. */
export function manualMatchTitle(media: ScraperMediaEntity): string {
  return media.title ?? media.name ?? media.originalTitle ?? media.originalName ?? '';
}

/** The films of a series. */
export function seriesFilmTitle({ title, name }: ScraperMediaEntity): string {
  return title ?? name ?? '未知电影';
}
