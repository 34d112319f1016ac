/*
 * Turns the loosely typed map of the player into a database query for a completed download. Each
 * field is checked for its type first, so a wrong value never reaches the query.
 */
import type { DatabaseRepository } from '../database/database-repository';
import type { DownloadTaskEntity } from '../database/downloads/download-task-entity';
import type { MediaMap } from './media-map';

/** The record of the file that plays, if the user has downloaded it. The file itself may be gone. */
export async function finishedDownload(
  map: MediaMap,
  repository: Pick<DatabaseRepository, 'findCompletedDownloadTask'>,
): Promise<DownloadTaskEntity | null> {
  const { scraperType, path } = map;
  // Without a source type and a path there is nothing to search by, and local files are not looked
  // up at all.
  if (!isFilled(scraperType) || scraperType === 'local' || !isFilled(path)) return null;
  return repository.findCompletedDownloadTask({
    mediaPath: path,
    scraperType,
    connectionId: textOrNull(map.connectionId),
    mediaType: textOrNull(map.mediaType),
    thirdPartId: textOrNull(map.thirdPartId),
    seasonNumber: integerOrNull(map.season),
    episodeNumber: integerOrNull(map.episode),
  });
}

function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

function integerOrNull(value: unknown): number | null {
  // A season of 2 is kept, while "2", 1.5 or a missing value becomes null.
  return Number.isSafeInteger(value) ? (value as number) : null;
}
