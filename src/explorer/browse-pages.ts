/*
 * Builds one page for each source type, all with the same widget and each with its own
 * FileExplorerState. The locator is asked only when createState runs, not on import, so the
 * services have to be registered before a page opens rather than before this module loads.
 */
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import type { Page } from '../app/page';
import { Playlists, VideoCollections } from '../collections/kinds';
import { DatabaseRepository } from '../database/database-repository';
import { VelmoraPlayer } from '../player/velmora-player';
import type { BrowseArgs } from '../routes/routes';
import { ScraperService } from '../scanner/scraper-service';
import { Sources } from '../sources/sources';
import { folderTrackers } from '../sync/folder-trackers';
import { sourceNews } from '../sync/sync-services';
import type { ExplorerServices } from './explorer-services';
import { FileExplorerState } from './file-explorer-state';
import { FileExplorerWidget } from './file-explorer-widget';

/** The page behind a source's route; shares name their connection and are always there to scan. */
function browsePage(
  sourceType: string,
): Page<BrowseArgs & { connectionId?: string }, void, FileExplorerState> {
  return {
    createState(context) {
      const source = locator.get(Sources).of(sourceType);
      // A route without a connection gets an empty id, and isScraper is taken out so that the line
      // below can put its own value in.
      const { connectionId = '', isScraper, ...args } = context.args;
      // For a source without connections the route's own flag decides.
      const given = { ...args, isScraper: isScraper || source.hasConnections };
      return new FileExplorerState(source, connectionId, given, services(), context);
    },
    view: FileExplorerWidget,
  };
}

function services(): ExplorerServices {
  return {
    library: locator.get(DatabaseRepository),
    collections: { video: locator.get(VideoCollections), music: locator.get(Playlists) },
    scanner: locator.get(ScraperService),
    news: sourceNews(),
    player: locator.get(VelmoraPlayer),
    events: locator.get(AppEventBus),
    trackers: folderTrackers(),
  };
}

/**
 * The string goes to Sources.of when the page opens, so the source is looked up only then, not at
 * import.
 */
export const LocalFileShowPage = browsePage('local');
export const SambaShowPage = browsePage('samba');
export const NfsShowPage = browsePage('nfs');
export const Pan115ShowPage = browsePage('115');
export const Pan123ShowPage = browsePage('123');
export const PanGuangyaShowPage = browsePage('guangya');
export const WebDavShowPage = browsePage('webdav');
export const AliyunShowPage = browsePage('aliyun');
export const BaiduShowPage = browsePage('baidu');
