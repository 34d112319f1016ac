import type { ScraperMediaEntity } from '../library/scraper-media-entity';

/** What the server learns of a played track. */
export interface PlayedTrack {
  mediaPath: string;
  musicId: number | null;
  type: string;
  appUserId: string;
}

/** What the server learns of a played video; times are in milliseconds. */
export interface PlayedVideo {
  mediaPath: string;
  appUserId: string;
  scraperType: string;
  thirdPartId: string | null;
  episodeThirdPartId: string | null;
  watchedAt: number;
  watchDuration: number | null;
  totalDuration: number | null;
  watchProgress: number;
  deviceInfo: string;
  episode: number | null;
  allEpisode: number;
  episodeName: string;
  season: number | null;
  mediaId: number | null;
  episodeUrl: null;
}

/** A folder that the user has chosen for the library, as his other devices need it. */
export interface FolderRecord {
  type: string;
  appUserId: string;
  path: string;
  folderId: string;
  folderName: string;
  connectionId: string;
}

/** What the server knows of a file whose title was corrected. */
interface Corrected {
  readonly data: { readonly code: number | null; readonly data: ScraperMediaEntity | null };
}

/**
 * What the database tells the account's server when the user changes something here. The backend
 * client implements it; the database only knows this much of it. Small changes reach it through the
 * outbox.
 */
export interface BackendMirror {
  saveOrUpdateMediaFavorite(path: string, type: string, appUserId: string): Promise<unknown>;
  deleteMediaFavorite(mediaPath: string): Promise<unknown>;
  saveOrUpdateMediaHistory(video: PlayedVideo): Promise<unknown>;
  /** Null: all of it, and it fails when the server does not do it; so below. */
  deleteMediaHistory(mediaPath: string | null): Promise<unknown>;
  saveOrUpdateMusicFavorite(path: string, type: string, appUserId: string): Promise<unknown>;
  deleteMusicFavorite(mediaPath: string): Promise<unknown>;
  saveOrUpdateMusicHistory(track: PlayedTrack): Promise<unknown>;
  deleteMusicHistory(mediaPath: string | null): Promise<unknown>;
  /** When these videos were played last, on whichever device. */
  lastPlayed(paths: ReadonlySet<string>): Promise<ReadonlyMap<string, number>>;
  /** The title that the user has picked for a file. Nobody else's answer says more of it. */
  updateScraperResults(media: ScraperMediaEntity, appUserId: string): Promise<Corrected | null>;
  /** "pathDelete" takes along what lies below the paths. Fails when the server does not do it. */
  deleteScraperResults(
    type: string,
    appUserId: string,
    paths: readonly string[],
    operateType: 'delete' | 'pathDelete',
  ): Promise<unknown>;
  reportChosenFolders(folders: readonly FolderRecord[]): Promise<unknown>;
  /** Drops the server's copy of a source account. */
  deleteResourceLibraryAccount(appUserId: string, type: string): Promise<unknown>;
  deleteResourceLibraryAccountByType(type: string): Promise<unknown>;
}
