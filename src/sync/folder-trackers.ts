import { locator } from '../app/locator';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import { Sources } from '../sources/sources';
import { FolderSyncTrackerService } from './folder-sync-tracker-service';

/** It keeps nothing of its own, so each page may have one. */
export function folderTrackers(): FolderSyncTrackerService {
  const repository = locator.get(DatabaseRepository);
  return new FolderSyncTrackerService(
    repository,
    locator.get(VelmoraApiService),
    locator.get(Sources).find,
  );
}
