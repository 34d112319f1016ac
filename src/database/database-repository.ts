import type { DatabaseContext } from './database-context';
import { mediaOperations } from './media-operations';
import { musicOperations } from './music-operations';

/** The only door to the stored data: the operations of all domains, side by side. */
export function createDatabaseRepository(context: DatabaseContext) {
  return {
    ...mediaOperations(context),
    ...musicOperations(context),
  };
}

export type DatabaseRepository = ReturnType<typeof createDatabaseRepository>;
