import type { Comparison } from '../base/compare';
import { shortened } from '../base/shortened';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import type { DriveSignIn } from './drives/drive-sign-in';
import type { ScanLog } from './scan-log';

/**
 * One kind of place where films and music lie: the phone's storage, a share, a cloud drive.
 *
 * Explorer, scanner, player bridge and detail page ask the driver; none of them asks which kind it
 * is. What differs between sources is data here, or a small method. A driver keeps nothing about
 * who browses: each call says which folder it means.
 */
export interface SourceDriver<Entry extends SourceEntry = SourceEntry> {
  /** Stands in library rows (`scraperType`), tasks and trackers, and before "://" in keys. */
  readonly type: string;
  /** Over the list in which it is browsed. */
  readonly title: string;
  /**
   * A share: it is reached through saved connections, and its keys carry the connection's id and
   * the path on the server. Keys of the others carry the folder names that the user sees.
   */
  readonly hasConnections: boolean;
  readonly can: SourceAbilities;
  readonly scan: ScanRules<Entry>;

  /**
   * One page of a folder, in the order in which it is to be shown. Fails with a `SourceError` when
   * the reason is known.
   */
  list(folder: SourceFolder, request: ListRequest): Promise<ListingPage<Entry>>;
  /** In which order all loaded pages stand, where the source's own does not last over pages. */
  order?(sort: FileSort): Comparison<SourceEntry>;
  /** In which order it lists while the user has not chosen one; without it by name. */
  readonly firstSort?: FileSort;
  /** What a failed listing means to the user, where the source knows more than "failed". */
  explainFailure?(error: unknown): string | null;
  /** Lists show the day of a file without its time. */
  readonly shortDates?: true;

  /**
   * What a media path key of this source begins with, where that is more than its type; never fails.
   * `prefixOf` (`media-path-key.ts`) asks for it.
   */
  getPreFix?(connectionId: string): Promise<string>;

  /** How to play a file that was tapped in a list; null: nothing happens. */
  open(entry: Entry, request: OpenRequest): Promise<PlayRequest | null>;
  /**
   * Where a file of the library can be played now; "" or null when it has no address. The text of a
   * `SourceError` is shown to the user; any other failure goes to the host's player.
   */
  playAddress(file: StoredFile, options?: AskOptions): Promise<string | null>;
  /** The login that the host's player sends along, where the address does not hold it. */
  playLogin?(file: StoredFile): Promise<PlayLogin | null>;
  /** What must be sent along to read the file at its address; without it nothing. */
  headers?(file: StoredFile): Promise<Readonly<Record<string, string>>>;
  /** The file and its smaller versions, where the source makes some; null when it has no address. */
  streams?(file: StoredFile, options?: AskOptions): Promise<FileStreams | null>;
  /** The folder around a file, where its id does not tell it. */
  folderOf?(file: StoredFile, options?: AskOptions): Promise<string | null>;
  /** Where the whole file can be fetched, where that is not its play address. */
  downloadAddress?(
    file: StoredFile,
    options?: AskOptions,
  ): Promise<{ url: string; size?: number } | null>;
  /** Where a subtitle can be read that a list of its folder has shown; as a rule as a film. */
  subtitleAddress?(file: StoredFile, options?: AskOptions): Promise<string | null>;
  /**
   * The whole id of an episode's file, where older episode lists and histories keep less than the id
   * of the file's entry: the rest is told by the id of its folder.
   */
  wholeFileId?(fileId: string, folderId: string | null): string;
  /** Whether a connection answers and lets us in; never fails. Without it nothing can be away. */
  isConnected?(connectionId: string): Promise<boolean>;
  /** Whether a file of the library no longer exists. Fails when that cannot be told. */
  isGone(file: StoredFile, options?: AskOptions): Promise<boolean>;

  /** How the user signs in, where that happens on a page of the source. */
  readonly signIn?: DriveSignIn;

  /**
   * The entry that a saved task stands for; null when it cannot be told any more. Without this, tasks
   * of the source are restarted only when their scan has missed something.
   */
  restoreEntry?(saved: SavedEntry): Entry | null;
}

/** What a source can do. Everything that is left out it cannot. */
export interface SourceAbilities {
  /** Sorts its listings; the choice is kept. */
  readonly sort?: true;
  /** Long folders come in pages, loaded at the end of the list. */
  readonly loadMore?: true;
  /** Plays music files from a list. */
  readonly playMusic?: true;
  /** The way back shows a folder as it was left, without asking the source again. */
  readonly keepFolders?: true;
  /** Folders chosen for a video scan are looked through again later. */
  readonly trackFolders?: true;
  /** Trackers of folders without library rows go when rows are removed. */
  readonly tidyTrackers?: true;
  /**
   * `streams` gives only the smaller versions: the address of the file costs a request of its own,
   * and is asked for when the player wants it.
   */
  readonly separateStreams?: true;
  /** The backend is told what the user removed from the library. */
  readonly reportRemovals?: true;
}

/** A folder as its driver finds it again, from a list, a scan or a library row alike. */
export interface SourceFolder {
  /** Empty for sources without connections. */
  readonly connectionId: string;
  /** `thirdPartId` of the folder's entry; null: the folder in which browsing begins. */
  readonly thirdPartId: string | null;
}

export interface SourceEntry {
  /** Tells it from the other entries of its folder; the same each time it is listed. */
  readonly id: string;
  readonly name: string;
  readonly isDirectory: boolean;
  /** What a list shows and plays; false for folders. */
  readonly isVideo: boolean;
  readonly isAudio: boolean;
  /** In bytes; 0 for folders, and when unknown. */
  readonly size: number;
  /** In milliseconds since the epoch; the present time when unknown. */
  readonly modifiedAt: number;
  /** With this the source finds the file or folder again; library rows keep it. */
  readonly thirdPartId: string;
}

export type FileSortField = 'name' | 'time' | 'size';
export type FileSortOrder = 'asc' | 'desc';
export interface FileSort {
  readonly field: FileSortField;
  readonly order: FileSortOrder;
}

/** For whom a source is asked: so long it may take. */
export interface AskOptions {
  /**
   * - "browse", as without a purpose: the user waits. He has the answer within seconds, or the reason
   *   why there is none.
   * - "episodes": he waits for the files of a series. They come in large pages, and shares are asked
   *   over any network.
   * - "scan": all work in the background. It may wait a minute, lists in another order and in large
   *   pages, and paces itself where a source asks for it.
   */
  readonly purpose?: 'browse' | 'episodes' | 'scan';
  /** Aborted when nobody waits for the answer any more: the user has gone elsewhere. */
  readonly signal?: AbortSignal;
}

export interface ListRequest extends AskOptions {
  readonly purpose: NonNullable<AskOptions['purpose']>;
  /** Null: the user has never chosen one. */
  readonly sort: FileSort | null;
  /** `next` of the page before; null: the first page. */
  readonly mark: PageMark | null;
  /** For log lines of a scan: the folder as the user sees it, and what is looked for in it. */
  readonly scanned?: { readonly path: string; readonly contentType: 'video' | 'music' };
}

export interface OpenRequest extends AskOptions {
  /** In which the file lies. */
  readonly folder: SourceFolder;
  /** Its media path key, under which the player remembers where the user stopped. */
  readonly key: string;
}

/** Where a source's next page begins; only its driver reads it. */
export type PageMark = string | number;

export interface ListingPage<Entry extends SourceEntry = SourceEntry> {
  readonly entries: readonly Entry[];
  /** Null: this was the last page. */
  readonly next: PageMark | null;
  /** The source did not tell all: what is missing here may be there. */
  readonly isCutShort?: boolean;
}

/** A ready address, or a library row whose address the player asks for when it needs it. */
export type PlayRequest =
  | { readonly url: string; readonly headers?: Readonly<Record<string, string>> }
  | { readonly media: ScraperMediaEntity };

export interface PlayLogin {
  readonly username: string | null;
  readonly password: string | null;
}

export interface FileStreams {
  /** The file as it lies there; null while the source only gives smaller versions. */
  readonly url: string | null;
  /** Null where the source makes none of this file. */
  readonly smaller: readonly FileStream[] | null;
  readonly fileName?: string | null;
  /** The names of its sounds. */
  readonly tracks?: readonly (string | null)[] | null;
}
export interface FileStream {
  readonly url: string;
  readonly title: string | null;
  readonly width: number | null;
  readonly height: number | null;
  /** On the scale of the player's settings: 1 to 5, from 360 lines to 2160; 100 is the file. */
  readonly definition: number | null;
  /** A source may count in two ways. */
  readonly otherDefinition?: number | null;
}

/** What a library row tells about its file. */
export interface StoredFile {
  /** The media path key. */
  readonly path: string;
  readonly thirdPartId: string | null;
  readonly connectionId: string | null;
}

/** A chosen entry as a scan task keeps it. */
export interface SavedEntry {
  /** Its `thirdPartId`. */
  readonly fileId: string;
  readonly fileName: string;
  readonly isDirectory: boolean;
  readonly isVideo: boolean;
}

/** Whether the user chose an entry himself or the scan came upon it in a folder. */
export type FoundHow = 'chosen' | 'found';

/** How a scan treats this source's folders. */
export interface ScanRules<Entry extends SourceEntry = SourceEntry> {
  /** The source in messages: "开始" + name + "流式刮削...". */
  readonly name: string;
  readonly log: ScanLog;
  /** Tells the user how many entries were listed so far, where that is not the usual text. */
  readonly listedText?: string;
  /** Not always what a list shows: sources judge by name here and by their own mark there. */
  isVideo(entry: Entry, how: FoundHow): boolean;
  isAudio(entry: Entry, how: FoundHow): boolean;
  /** The names that may form a series, where these are not the found videos. */
  countsForSeries?(entry: Entry): boolean;
  /** What the episode cache keeps of a file, null for other files; without it nothing is cached. */
  episode?(entry: Entry): { thirdPartId: string; duration: number } | null;
  /** A chosen file that is named like an episode is reported as one. */
  readonly marksChosenEpisodes: boolean;
  /** Folders inside a series folder that the library knows are looked through all the same. */
  readonly entersKnownSeries: boolean;
  /** Folders named "bdmv" are skipped in video scans; some sources enter them for music. */
  readonly entersDiscsForMusic: boolean;
  /** Videos that the library knows are recognised again when the user scans them again. */
  readonly refreshesKnownVideos: boolean;
  /** The backend is sent the path of a video as the user sees it, without the type before it. */
  readonly sendsShownPaths?: true;
}

type SourceErrorKind =
  | 'signedOut' // no login, or one that has ended
  | 'missing' // the file, folder or connection is not there
  | 'refused' // the source answered, but not with what was asked for
  | 'busy' // asked too often, and still so after a while
  | 'unreachable';

/** An expected failure of a source, with a text fit for a toast. */
export class SourceError extends Error {
  constructor(
    readonly kind: SourceErrorKind,
    message: string,
  ) {
    super(shortened(message));
    this.name = 'SourceError';
  }
}
