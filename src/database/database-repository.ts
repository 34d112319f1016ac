import { token } from '../app/locator';
import { connectionOperations } from './connection-operations';
import type { DatabaseContext } from './database-context';
import { downloadOperations } from './download-operations';
import { episodeOperations } from './episode-operations';
import { eraseOperations } from './erase-operations';
import { favoriteOperations } from './favorite-operations';
import { musicHistoryOperations, videoHistoryOperations } from './history-operations';
import { knownFileOperations } from './known-file-operations';
import { mediaOperations } from './media-operations';
import { musicOperations } from './music-operations';
import { removalOperations } from './removal-operations';
import { scanOperations } from './scan-operations';
import { tokenOperations } from './token-operations';

/** The only door to the stored data: the operations of all domains, side by side. */
export function createDatabaseRepository(context: DatabaseContext) {
  return {
    ...mediaOperations(context),
    ...removalOperations(context),
    ...musicOperations(context),
    ...videoHistoryOperations(context),
    ...musicHistoryOperations(context),
    ...favoriteOperations(context),
    ...scanOperations(context),
    ...knownFileOperations(context),
    ...episodeOperations(context),
    ...downloadOperations(context),
    ...tokenOperations(context),
    ...connectionOperations(context),
    ...eraseOperations(context),
  };
}

export type DatabaseRepository = ReturnType<typeof createDatabaseRepository>;
export const DatabaseRepository = token<DatabaseRepository>('DatabaseRepository');
