import type { Answer } from '../backend/operation';
import type { DatabaseRepository } from '../database/database-repository';
import type { FolderSyncTrackerEntity } from '../database/entities/folder-sync-tracker-entity';
import type { ScraperMediaEntity } from '../database/entities/scraper-media-entity';
import type { SourceDriver, SourceEntry } from '../sources/source-driver';

/** What the explorer asks of the stored library. */
export type ExplorerLibrary = Pick<
  DatabaseRepository,
  | 'hasScraperMediaByPathPattern'
  | 'getScraperMediaByPath'
  | 'getScraperMediaHistoryWithPath'
  | 'saveScraperTasks'
  | 'deleteScraperMediaByPathPattern'
>;

/** A collection or playlist, as far as a scan needs to know it. */
export interface ScanCollection {
  readonly collectionId: number | null;
  readonly name: string | null;
}
interface Envelope<T> {
  readonly code: number | null;
  readonly msg: string | null;
  readonly success: boolean | null;
  readonly data: T | null;
}
type ListAnswer = Promise<Answer<Envelope<readonly ScanCollection[]>>>;
type AddAnswer = Promise<Answer<Envelope<{ readonly id: number | null }>>>;

/** What the explorer asks of the media API. */
export interface ExplorerBackend {
  getCollectionList(): ListAnswer;
  getMusicCollectionList(): ListAnswer;
  addCollection(query: { name: string }): AddAnswer;
  addMusicCollection(query: { name: string }): AddAnswer;
  deleteScraperResults(
    query: { scraperType: string; appUserId: string; operateType: string; deviceType: string },
    paths: string[],
  ): Promise<unknown>;
}

export interface FolderTrackers {
  trackFolder(folder: {
    scraperType: string;
    connectionId: string;
    folderId: string;
    folderName: string;
    folderPath: string;
  }): Promise<boolean>;
  reportUserTrackedFolders(
    sourceType: string,
    connectionId: string,
    trackers: readonly FolderSyncTrackerEntity[],
  ): Promise<unknown>;
  cleanupOrphanedTrackers(sourceType: string, connectionId: string): Promise<unknown>;
}

/** The folders and files that a scan is to look through. */
export interface ScanRequest {
  readonly source: SourceDriver;
  readonly connectionId: string;
  /** Names of the folders above the entries, joined with "/". */
  readonly basePath: string;
  readonly entries: readonly SourceEntry[];
  readonly contentType: 'video' | 'music';
  readonly collectionId: number | null;
}
export interface Scanner {
  /** Ends with the scan and never fails. */
  startScraping(request: ScanRequest): Promise<void>;
}

/** The part of the player that starts what is tapped in a list. */
export interface ExplorerPlayer {
  play(url: string): Promise<void>;
  playWithHeader(url: string, headers: Readonly<Record<string, string>>): Promise<void>;
  playScraperMedia(media: ScraperMediaEntity): Promise<void>;
}
