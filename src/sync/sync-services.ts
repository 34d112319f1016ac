/*
 * Puts the sync services together from what the locator holds at the time of the call. The news
 * and the account restore live as long as the session's `DatabaseRepository`, while a sync manager
 * is new for each refresh. All of them use the session's one `SourceNews`, which is made by
 * whichever asks first.
 */
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { CurrentUser } from '../backend/current-user';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import { ScraperMediaHelper } from '../scanner/scraper-media-helper';
import { ScraperMusicHelper } from '../scanner/scraper-music-helper';
import { SourceRemoval } from '../sources/accounts/source-removal';
import { Sources } from '../sources/sources';
import { AccountRestore, type RestoreServices } from './account-restore';
import { folderTrackers } from './folder-trackers';
import { IncrementalSyncService } from './incremental-sync-service';
import { SourceNews } from './source-news';
import { SourceWork } from './source-work';
import { SyncManager } from './sync-manager';

/** One for each session. Its code comes with the main page, not with the app's first page. */
function perSession<Given extends unknown[], T>(create: (...given: Given) => T) {
  // The repository is the key that stands for the session: another repository in the locator means
  // a new service. The weak key lets an old session's entry go, even though the service itself
  // refers to that repository.
  const made = new WeakMap<DatabaseRepository, T>();
  return (...given: Given): T => {
    const session = locator.get(DatabaseRepository);
    // The arguments count only at the first call in a session; later calls get the service made
    // then, whatever they pass.
    const service = made.get(session) ?? create(...given);
    made.set(session, service);
    return service;
  };
}

export const sourceNews = perSession(() => {
  const repository = locator.get(DatabaseRepository);
  const backend = locator.get(VelmoraApiService);
  return new SourceNews({
    repository,
    backend,
    events: locator.get(AppEventBus),
    media: locator.get(ScraperMediaHelper),
    music: new ScraperMusicHelper(backend, repository),
    trackers: folderTrackers(),
    work: locator.get(SourceWork),
  });
});

/**
 * The `library` of the first call stays in use for the whole session. The nested `sourceNews()`
 * has its own map, so the two services are kept apart.
 */
export const accountRestore = perSession(
  (library: RestoreServices['library']) =>
    new AccountRestore({
      repository: locator.get(DatabaseRepository),
      library,
      user: locator.get(CurrentUser),
      backend: locator.get(VelmoraApiService),
      events: locator.get(AppEventBus),
      media: locator.get(ScraperMediaHelper),
      removal: locator.get(SourceRemoval),
      trackers: folderTrackers(),
      news: sourceNews(),
      sources: locator.get(Sources),
    }),
);

/** For one refresh. */
export function createSyncManager(): SyncManager {
  const repository = locator.get(DatabaseRepository);
  const work = locator.get(SourceWork);
  const trackers = folderTrackers();
  const media = locator.get(ScraperMediaHelper);
  const news = sourceNews();
  // The manager and its incremental service get the same repository, media, news and work objects,
  // so both act on one state.
  return new SyncManager({
    repository,
    sources: locator.get(Sources),
    incremental: new IncrementalSyncService({ repository, trackers, media, news, work }),
    events: locator.get(AppEventBus),
    media,
    news,
    work,
  });
}
