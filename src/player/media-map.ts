import { flag, integer, orElse, record, required, text } from '../base/json-readers';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';

/**
 * What the host's player is told of a library file, and sends back with each question about it.
 * `ScraperMediaEntity.toMap` makes it.
 */
export type MediaMap = Readonly<Record<string, unknown>>;

const playedMedia = record({
  mediaId: orElse(integer, 0),
  path: required(text),
  title: orElse(text, ''),
  originalTitle: text,
  mediaType: orElse(text, ''),
  video: orElse(flag, false),
  season: orElse(integer, 1),
  episode: orElse(integer, 0),
  seasonName: text,
  scraperType: text,
  thirdPartId: text,
  thirdParentId: text,
  connectionId: orElse(text, ''),
});

/** Fails without a path, and when a value is of another kind than its column. */
export function parseScraperMedia(map: MediaMap): ScraperMediaEntity {
  return ScraperMediaEntity.create(playedMedia(map));
}

/** The map of one file of a series: the row's own file stands as the folder around it. */
export function episodeMap(
  row: ScraperMediaEntity,
  episodeId: string,
  logoUrl: string | null = null,
): MediaMap {
  const map = ScraperMediaEntity.toMap(row, logoUrl);
  return { ...map, thirdParentId: map.thirdPartId, thirdPartId: episodeId };
}
