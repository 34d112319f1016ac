/*
 * Types for what the explorer needs from the library, scanner, player and trackers; nothing here
 * runs. Several are narrowed with Pick, so an object with just those methods will do, and the
 * browse pages put the whole set together when a page opens.
 */
import type { AppEventBus } from '../app/events';
import type { Playlists, VideoCollections } from '../collections/kinds';
import type { DatabaseRepository } from '../database/database-repository';
import type { FolderSyncTrackerEntity } from '../database/scans/folder-sync-tracker-entity';
import type { VelmoraPlayer } from '../player/velmora-player';
import type { ScraperService } from '../scanner/scraper-service';
import type { SourceNews } from '../sync/source-news';

/** What the explorer asks of the rest of the app. */
export interface ExplorerServices {
  readonly library: ExplorerLibrary;
  /** What a scan can fill. */
  readonly collections: { readonly video: VideoCollections; readonly music: Playlists };
  readonly trackers: FolderTrackers;
  readonly scanner: Pick<ScraperService, 'startScraping'>;
  readonly news: Pick<SourceNews, 'hear'>;
  readonly player: ExplorerPlayer;
  readonly events: AppEventBus;
}

/**
 * A repository method that is not named here cannot be called through the library field until it
 * is added.
 */
export type ExplorerLibrary = Pick<
  DatabaseRepository,
  | 'hasScraperMediaByPathPattern'
  | 'getScraperMediaByPath'
  | 'getScraperMediaHistoryWithPath'
  | 'saveScraperTasks'
  | 'removeFromLibrary'
  | 'hasMusicIn'
  | 'removeSongsIn'
>;

export type ExplorerPlayer = Pick<VelmoraPlayer, 'play' | 'playWithHeader' | 'playScraperMedia'>;

/** Keeps the folders that are looked through again. */
export interface FolderTrackers {
  /** True when the folder was not tracked before. */
  trackFolder(folder: {
    scraperType: string;
    /**
     * Not nullable here; the browse pages use an empty string where there is no connection.
     */
    connectionId: string;
    folderId: string;
    folderName: string;
    folderPath: string;
  }): Promise<boolean>;
  /**
   * The result is unknown, so callers can wait for the end but get nothing typed from it.
   */
  reportUserTrackedFolders(
    sourceType: string,
    connectionId: string,
    trackers: readonly FolderSyncTrackerEntity[],
  ): Promise<unknown>;
  cleanupOrphanedTrackers(sourceType: string, connectionId: string): Promise<unknown>;
}
