/*
 * Browses, scans and plays files of the phone's storage, with full paths as ids, so playing needs
 * no lookup. A listing comes whole, without further pages: it is read from the host, turned into
 * entries and, unless a scan asks, sorted. Converting and sorting run in steps through
 * `runGivingWay`, so that a large folder need not be worked through in one go.
 */
import { FileUtils } from '../../base/file-utils';
import { hurry, runGivingWay } from '../../base/give-way';
import { sortInSteps } from '../../base/sort-in-steps';
import { mapInSteps } from '../../base/steps';
import { type FileEntry, type Files, HostError } from '../../host/host';
import { scanLog } from '../scan-log';
import type {
  ListingPage,
  ListRequest,
  PlayRequest,
  SavedEntry,
  ScanRules,
  SourceDriver,
  SourceEntry,
  SourceFolder,
  StoredFile,
} from '../source-driver';
import { SourceError } from '../source-driver';

/** Files that a scan takes when they are chosen one by one; a folder's files are judged by name. */
const CHOSEN_VIDEO_EXTENSIONS = new Set(
  'mp4 avi mkv mov wmv flv webm m4v ts mpg mpeg 3gp f4v rm rmvb strm iso'.split(' '),
);

const scan: ScanRules = {
  name: '本地文件',
  log: scanLog('Local'),
  // 'found' relies on the flag set by `toEntry`; otherwise the extension alone decides.
  // 'clip.M2TS' is therefore not taken when chosen, whatever its flag says.
  isVideo: (entry, choice) =>
    choice === 'found'
      ? entry.isVideo
      : !entry.isDirectory && CHOSEN_VIDEO_EXTENSIONS.has(afterLastDot(entry.name)),
  isAudio: (entry) => entry.isAudio,
  marksChosenEpisodes: true,
  entersKnownSeries: true,
  entersDiscsForMusic: true,
  refreshesKnownVideos: true,
  sendsShownPaths: true,
};

/** The phone's shared storage. An entry's id is its full path. */
export class LocalSource implements SourceDriver {
  readonly type = 'local';
  readonly title = '本地文件';
  readonly hasConnections = false;
  readonly can = {};
  readonly scan = scan;

  constructor(private readonly files: Files) {}

  async list(folder: SourceFolder, request: ListRequest): Promise<ListingPage> {
    // Null stands for the top of the storage, whose path the host knows.
    const path = folder.thirdPartId ?? (await this.files.folders()).storage;
    const listed = await this.#listFolder(path);
    // A scan gets the entries in the host's order and is spared the sorting.
    if (request.purpose === 'scan') return { entries: listed, next: null };
    return { entries: await runGivingWay(sortInSteps(listed, placeInView), hurry), next: null };
  }

  async #listFolder(path: string): Promise<SourceEntry[]> {
    try {
      return await runGivingWay(mapInSteps(await this.files.list(path), toEntry), hurry);
    } catch (error) {
      // Only a missing folder gets a message for the user; other failures pass through unchanged.
      if (isMissing(error)) throw new SourceError('missing', '目录不存在');
      throw error;
    }
  }

  async open(entry: SourceEntry): Promise<PlayRequest> {
    return { url: entry.id };
  }

  async playAddress(file: StoredFile): Promise<string | null> {
    return file.thirdPartId;
  }

  async isGone(file: StoredFile): Promise<boolean> {
    // A file without a path is not reported as gone, and the host is not asked.
    return file.thirdPartId !== null && !(await this.files.exists(file.thirdPartId));
  }

  /**
   * A saved entry holds neither size nor time, so these become 0 and now. `isVideo` is taken over
   * as saved, while `isAudio` is judged anew by the name.
   */
  restoreEntry({ fileId, fileName, isDirectory, isVideo }: SavedEntry): SourceEntry {
    const isAudio = !isDirectory && FileUtils.isAudioFile(fileName);
    const kind = { name: fileName, isDirectory, isVideo, isAudio };
    return { id: fileId, thirdPartId: fileId, ...kind, size: 0, modifiedAt: Date.now() };
  }
}

/**
 * A video needs a dot in its name, so a file called just 'ts' is none here, although a scan takes
 * it when it is chosen. Folders count as neither video nor song, and their size as 0.
 */
function toEntry({ name, path, isDirectory, size, modifiedAt }: FileEntry): SourceEntry {
  return {
    id: path,
    name,
    isDirectory,
    isVideo: !isDirectory && name.includes('.') && FileUtils.isVideoFile(name),
    isAudio: !isDirectory && FileUtils.isAudioFile(name),
    size: isDirectory ? 0 : size,
    modifiedAt,
    thirdPartId: path,
  };
}

/** Folders first, then by name without regard to case. */
function placeInView({ isDirectory, name }: SourceEntry): string {
  // The leading digit outweighs the name: folder 'z' gives '0z' and file 'A.mkv' gives '1a.mkv',
  // so the folder comes first.
  return (isDirectory ? '0' : '1') + name.toLowerCase();
}

function afterLastDot(name: string): string {
  // Without a dot `lastIndexOf` gives -1, so the slice starts at 0 and the whole name is returned:
  // 'ts' stays 'ts', and 'a.b.MKV' gives 'mkv'.
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}

function isMissing(error: unknown): boolean {
  return error instanceof HostError && error.code === 'missing';
}
