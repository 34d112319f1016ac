import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { CurrentUser } from '../backend/current-user';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { SourceRemoval } from '../sources/accounts/source-removal';
import { Sources } from '../sources/sources';
import { AccountRestore, type RestoreServices } from './account-restore';
import { folderTrackers } from './folder-trackers';
import { IncrementalSyncService } from './incremental-sync-service';
import { SourceWork } from './source-work';
import { SyncManager } from './sync-manager';

const restores = new WeakMap<DatabaseRepository, AccountRestore>();

/** The one of this session. Its code comes with the main page, not with the app's first page. */
export function accountRestore(library: RestoreServices['library']): AccountRestore {
  const repository = locator.get(DatabaseRepository);
  const known = restores.get(repository);
  if (known) return known;
  const restore = new AccountRestore({
    repository,
    library,
    user: locator.get(CurrentUser),
    backend: locator.get(VelmoraApiService),
    events: locator.get(AppEventBus),
    media: locator.get(ScraperMediaHelper),
    removal: locator.get(SourceRemoval),
    trackers: folderTrackers(),
    work: locator.get(SourceWork),
  });
  restores.set(repository, restore);
  return restore;
}

/** For one refresh. */
export function createSyncManager(): SyncManager {
  const repository = locator.get(DatabaseRepository);
  const work = locator.get(SourceWork);
  const trackers = folderTrackers();
  const media = locator.get(ScraperMediaHelper);
  const incremental = new IncrementalSyncService({ repository, trackers, media, work });
  const events = locator.get(AppEventBus);
  return new SyncManager({ repository, sources: locator.get(Sources), incremental, events, work });
}
