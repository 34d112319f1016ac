/*
 * Assembles the repository object from the operations of every domain. It first builds the outbox
 * from the given context, then hands the context with that outbox to each group, so all of them
 * share one outbox and one database. The groups' methods are spread into a single flat object.
 */
import { token } from '../app/locator';
import { connectionOperations } from './connections/connection-operations';
import type { DatabaseContext } from './database-context';
import { downloadOperations } from './downloads/download-operations';
import { episodeOperations } from './episodes/episode-operations';
import { favoriteOperations } from './favourites/favorite-operations';
import { musicHistoryOperations, videoHistoryOperations } from './history/history-operations';
import { knownFileOperations } from './library/known-file-operations';
import { mediaOperations } from './library/media-operations';
import { removalOperations } from './library/removal-operations';
import { accountOperations } from './logins/account-operations';
import { tokenOperations } from './logins/token-operations';
import { musicOperations } from './music/music-operations';
import { scanOperations } from './scans/scan-operations';
import { eraseOperations } from './user/erase-operations';
import { Outbox } from './user/outbox';
import { outboxSenders } from './user/outbox-senders';

/** The only door to the stored data: the operations of all domains, side by side. */
export function createDatabaseRepository(given: DatabaseContext) {
  const { mirror, log, now } = given;
  // Called through the mirror, so the method keeps its own this.
  const lastPlayed = (paths: ReadonlySet<string>) => mirror.lastPlayed(paths);
  // The senders get the plain context, because the outbox they serve does not exist yet.
  const outbox = new Outbox({ senders: outboxSenders(given), lastPlayed, log, now });
  const context = { ...given, outbox };
  // Names must be unique across the groups: on a clash the later spread silently replaces the
  // earlier method.
  return {
    /** What the user has changed and the account's server has not heard yet. */
    outbox,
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
    ...accountOperations(context),
    ...connectionOperations(context),
    ...eraseOperations(context),
  };
}

/**
 * Derived from the factory, so a new operation shows up in the type without further edits.
 */
export type DatabaseRepository = ReturnType<typeof createDatabaseRepository>;
/**
 * Type and token share a name, so one import serves both uses.
 */
export const DatabaseRepository = token<DatabaseRepository>('DatabaseRepository');
