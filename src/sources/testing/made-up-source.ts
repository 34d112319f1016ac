import { FileUtils } from '../../base/file-utils';
import { keyPrefix } from '../media-path-key';
import { scanLog } from '../scan-log';
import type {
  AskOptions,
  FileSort,
  ListingPage,
  ListRequest,
  PlayRequest,
  SavedEntry,
  ScanRules,
  SourceAbilities,
  SourceDriver,
  SourceEntry,
  SourceFolder,
  StoredFile,
} from '../source-driver';

/** A listing that the source has been asked for and that the test answers when it likes. */
export interface Question {
  /** Path of the folder, "" for the first one. */
  readonly folder: string;
  readonly request: ListRequest;
  answer(): Promise<void>;
  fail(error: unknown): Promise<void>;
}

interface MadeUpOptions {
  /** Names by folder path: `{ '': ['Films/', 'a.mkv'], Films: ['b.mkv'] }`; "/" marks folders. */
  folders: Record<string, readonly string[]>;
  pageSize?: number;
  can?: SourceAbilities;
  hasConnections?: boolean;
  /** Tells entries apart by name alone, as some sources do. */
  idsAreNames?: boolean;
  scan?: Partial<ScanRules>;
}

/** A source for tests: with pages and sorting, and with answers that are slow, late or missing. */
export class MadeUpSource implements SourceDriver {
  readonly type = 'made-up';
  readonly title = '测试来源';
  readonly hasConnections: boolean;
  readonly can: SourceAbilities;
  readonly scan: ScanRules;
  /** Change it and the next listing shows the change. */
  readonly folders: Record<string, readonly string[]>;
  /** Every listing that was asked for, from the first to the last. */
  readonly questions: Question[] = [];
  /** Set: listings wait until the test answers them through `questions`. */
  isSlow = false;
  /** Set: every listing fails with this. */
  failure: unknown = null;
  /** Set: listings say that there is more than they tell. */
  isCutShort = false;
  readonly #pageSize: number;

  constructor(private readonly options: MadeUpOptions) {
    this.folders = { ...options.folders };
    this.hasConnections = options.hasConnections ?? false;
    this.can = options.can ?? { sort: true, loadMore: true };
    this.#pageSize = options.pageSize ?? 100;
    this.scan = {
      name: '测试',
      log: scanLog('Made-up'),
      isVideo: (entry) => entry.isVideo,
      isAudio: (entry) => entry.isAudio,
      marksChosenEpisodes: true,
      entersKnownSeries: false,
      entersDiscsForMusic: false,
      refreshesKnownVideos: false,
      ...options.scan,
    };
  }

  list(folder: SourceFolder, request: ListRequest): Promise<ListingPage> {
    const path = folder.thirdPartId ?? '';
    return new Promise((resolve, reject) => {
      const question: Question = {
        folder: path,
        request,
        answer: async () => resolve(this.#page(path, request)),
        fail: async (error) => reject(error),
      };
      this.questions.push(question);
      if (this.failure !== null) void question.fail(this.failure);
      else if (!this.isSlow) void question.answer();
    });
  }

  #page(path: string, { sort, mark }: ListRequest): ListingPage {
    const names = this.folders[path] ?? [];
    const all = names.map((name) => {
      const entry = madeUpEntry(name, path);
      return this.options.idsAreNames ? { ...entry, id: entry.name } : entry;
    });
    if (sort) all.sort(comparison(sort));
    const start = Number(mark ?? 0);
    const end = start + this.#pageSize;
    const next = end < all.length ? end : null;
    return { entries: all.slice(start, end), next, isCutShort: this.isCutShort };
  }

  async getPreFix(connectionId: string): Promise<string> {
    return keyPrefix(this.type, this.hasConnections ? connectionId : '');
  }

  async open(entry: SourceEntry): Promise<PlayRequest> {
    return { url: `made-up-file://${entry.thirdPartId}`, headers: { 'X-Test': '1' } };
  }

  async playAddress(file: StoredFile, _options?: AskOptions): Promise<string | null> {
    return file.thirdPartId;
  }

  async isGone({ thirdPartId }: StoredFile): Promise<boolean> {
    const path = thirdPartId ?? '';
    const slash = path.lastIndexOf('/');
    const names = this.folders[path.slice(0, Math.max(0, slash))] ?? [];
    const name = path.slice(slash + 1);
    return !names.includes(name) && !names.includes(`${name}/`);
  }

  restoreEntry({ fileId, fileName, isDirectory }: SavedEntry): SourceEntry {
    const folder = fileId.slice(0, Math.max(0, fileId.length - fileName.length - 1));
    return madeUpEntry(isDirectory ? `${fileName}/` : fileName, folder);
  }
}

/** Sizes and times follow from the length of the name. */
export function madeUpEntry(name: string, folder = ''): SourceEntry {
  const isDirectory = name.endsWith('/');
  const plain = isDirectory ? name.slice(0, -1) : name;
  const path = folder ? `${folder}/${plain}` : plain;
  return {
    id: path,
    name: plain,
    isDirectory,
    isVideo: !isDirectory && FileUtils.isVideoFile(plain),
    isAudio: !isDirectory && FileUtils.isAudioFile(plain),
    size: isDirectory ? 0 : plain.length * 1024,
    modifiedAt: plain.length * 86_400_000,
    thirdPartId: path,
  };
}

function comparison({ field, order }: FileSort) {
  const direction = order === 'asc' ? 1 : -1;
  const value = (entry: SourceEntry) =>
    field === 'name' ? entry.name : field === 'size' ? entry.size : entry.modifiedAt;
  return (one: SourceEntry, other: SourceEntry) =>
    value(one) < value(other) ? -direction : value(one) > value(other) ? direction : 0;
}
