import { lenientText, orElse, record, text, truncated } from '../base/json-readers';
import type { DatabaseRepository } from '../database/database-repository';
import type { MediaMap } from './media-map';

/** Which film or episode the player asks about. What nobody knows is empty or 0. */
export interface AskedMedia {
  /** The title's id, in digits. */
  readonly mediaId: string;
  readonly mediaType: string;
  readonly season: number;
  readonly episode: number;
  readonly sourceType: string | null;
}

const asked = record({
  mediaId: lenientText,
  mediaType: orElse(text, ''),
  season: orElse(truncated, 0),
  episode: orElse(truncated, 0),
  sourceType: text,
  path: orElse(text, ''),
});

/** What the player leaves out, the library row of the file tells. */
export async function askedMedia(
  map: MediaMap,
  repository: Pick<DatabaseRepository, 'getScraperMediaByPath'>,
): Promise<AskedMedia> {
  const { path, ...given } = asked(map);
  const media = { ...given, mediaId: Number(given.mediaId) === 0 ? '' : (given.mediaId ?? '') };
  const row = path === '' ? null : await repository.getScraperMediaByPath(path);
  if (!row) return media;
  return {
    mediaId: media.mediaId || (row.mediaId && row.mediaId > 0 ? String(row.mediaId) : ''),
    mediaType: media.mediaType || (row.mediaType ?? ''),
    season: media.season > 0 ? media.season : (row.season ?? 0),
    episode: media.episode > 0 ? media.episode : (row.episode ?? 0),
    sourceType: media.sourceType ?? row.sourceType,
  };
}

/** Whether the backend can be asked about it: of a series it wants the episode. */
export function isKnown({ mediaId, mediaType, season, episode }: AskedMedia): boolean {
  if (!(Number(mediaId) > 0)) return false;
  return mediaType === 'movie' || (mediaType === 'tv' && season > 0 && episode > 0);
}
