/*
 * Lists, scans and plays the files of the 115 drive. The requests made here run through `served`,
 * which throws the drive's "too fast" answer as an error inside `untilServed`; the methods judge
 * the rest of the answer themselves. Playing takes two steps: the file id is traded for a pick
 * code, which the database keeps, and the code for a link. The folder reads of a scan and the
 * checks for removed files share one pace, while browsing and playing do not wait for it.
 */
import { getPan115RequestIntervalMs } from '../../app/preferences';
import type { Comparison } from '../../base/compare';
import { FileSortingUtils } from '../../base/file-sorting-utils';
import { FileUtils } from '../../base/file-utils';
import type { Answer, SendOptions } from '../../base/http/operation';
import { errorText } from '../../base/mask-secrets';
import { PickCode115Entity } from '../../database/downloads/pick-code-115-entity';
import { ORIGIN } from '../definitions';
import type { DriveServices } from '../drives/drive-services';
import type { DriveSignIn } from '../drives/drive-sign-in';
import { Pace, TooFast, untilServed } from '../drives/pace';
import { scanLog } from '../scan-log';
import {
  type AskOptions,
  type FileSort,
  type FileStreams,
  type ListingPage,
  type ListRequest,
  type OpenRequest,
  type PlayRequest,
  type SavedEntry,
  type ScanRules,
  type SourceDriver,
  type SourceEntry,
  SourceError,
  type SourceFolder,
  type StoredFile,
} from '../source-driver';
import type { FileItem, Net115ApiService } from './pan115-api';
import { createPan115Api, pan115Agent } from './pan115-client';
import { pan115SignIn } from './pan115-sign-in';

const ROOT = '0';
const MISSING = 430004;
/** The drive says so with an ordinary status. */
const TOO_FAST = 406;
/** … or with one of these, once it has had enough. */
const LIMITED = /(^|\D)(403|405)(\D|$)/;

interface Pan115Entry extends SourceEntry {
  /** In whole seconds. */
  readonly duration: number;
}

const scan: ScanRules<Pan115Entry> = {
  name: '115',
  log: scanLog('115'),
  isVideo: (entry) => entry.isVideo,
  isAudio: (entry) => entry.isAudio,
  episode: ({ isVideo, thirdPartId, duration }) => (isVideo ? { thirdPartId, duration } : null),
  marksChosenEpisodes: true,
  entersKnownSeries: false,
  entersDiscsForMusic: true,
  refreshesKnownVideos: false,
};

/** The 115 drive. It finds files by their id, and hands them out by a code that belongs to it. */
export class Pan115Source implements SourceDriver<Pan115Entry> {
  readonly type = '115';
  readonly title = '115网盘';
  readonly hasConnections = false;
  readonly can = {
    sort: true,
    loadMore: true,
    keepFolders: true,
    playMusic: true,
    reportRemovals: true,
    separateStreams: true,
    trackFolders: true,
    tidyTrackers: true,
  } as const;
  readonly scan = scan;
  readonly signIn: DriveSignIn;
  readonly #api: Net115ApiService;
  /** The account is asked no faster than its owner has chosen, whatever number of folders is read. */
  readonly #pace = new Pace(getPan115RequestIntervalMs, 'end');

  /**
   * The sign-in reads the account through the same API object, so that has to be made first.
   */
  constructor(private readonly services: DriveServices) {
    this.#api = createPan115Api(services);
    this.signIn = pan115SignIn(this.#api, services.backend);
  }

  async list(folder: SourceFolder, request: ListRequest): Promise<ListingPage<Pan115Entry>> {
    // The mark is the number of entries to skip, as the page before handed it out in `next`;
    // without one the listing starts at 0.
    const offset = Number(request.mark ?? 0);
    const cid = folder.thirdPartId ?? ROOT;
    const query = { cid, offset, ...listings[request.purpose](request.sort) };
    const ask = (how: SendOptions) => this.#api.getFileList(query, how);
    // The pace sits inside what `served` calls, so each call that `untilServed` makes takes its
    // own turn.
    const inTurn = (how: SendOptions) => this.#pace.run(() => ask(how), how);
    const answer = await served(request.purpose === 'scan' ? inTurn : ask, request);
    // Both are needed: an unsuccessful answer and one without a list end in an error, so neither
    // can pass for an empty folder.
    if (!answer.state || !answer.data) {
      throw new SourceError('refused', answer.message ?? '获取文件列表失败');
    }
    // Only a full page promises another. When scanning, 200 entries from offset 200 give 400 as
    // the next mark, 150 give null. A folder that ends exactly on a full page costs one more
    // request, which comes back empty.
    const next = answer.data.length >= query.limit ? offset + query.limit : null;
    return { entries: answer.data.map(toEntry), next };
  }

  /** Folders first, in whichever order; the drive sorts each page by itself. */
  order({ field, order }: FileSort): Comparison<SourceEntry> {
    const compare = comparisons[field];
    // The sign turns only the comparison of the field. The difference of the folder flags stays
    // outside it, so descending order does not push folders to the end.
    const sign = order === 'desc' ? -1 : 1;
    return (one, other) =>
      Number(other.isDirectory) - Number(one.isDirectory) || sign * compare(one, other);
  }

  explainFailure(error: unknown): string | null {
    // The number must stand alone: "HTTP 403" matches, "14031" does not.
    const isLimited = error instanceof TooFast || LIMITED.test(errorText(error));
    return isLimited ? '请求过于频繁，已被限制，请稍后再试' : null;
  }

  async open({ thirdPartId }: SourceEntry, request: OpenRequest): Promise<PlayRequest> {
    // The address comes before the headers, and both belong together: a player that leaves out the
    // `User-Agent` does not ask under the name the link was made for.
    const url = await this.#addressOf(thirdPartId, request);
    if (!url) throw new SourceError('refused', '未能获取到下载链接');
    return { url, headers: await this.headers() };
  }

  /** Links hold only for the name that asked for them. */
  async headers(): Promise<Readonly<Record<string, string>>> {
    return { 'User-Agent': pan115Agent() };
  }

  async playAddress({ thirdPartId }: StoredFile, options?: AskOptions): Promise<string | null> {
    // A file without an id gets an empty text and no request, whereas null means that the drive
    // answered without a link.
    return thirdPartId === null ? '' : this.#addressOf(thirdPartId, options);
  }

  /** Without the one that is the file itself. */
  async streams({ thirdPartId }: StoredFile, options?: AskOptions): Promise<FileStreams | null> {
    if (thirdPartId === null) return null;
    const pick_code = await this.#pickCodeOf(thirdPartId, options);
    const answer = await served((how) => this.#api.getPlayUrl({ pick_code }, how), options);
    if (!answer.state || !answer.data) return null;
    const { file_name, video_url, multitrack_list } = answer.data;
    // Entries without an address are dropped, and so are those that carry `ORIGIN` in either of
    // the two definition fields. `definition_n` lives on as `otherDefinition`.
    const smaller = (video_url ?? []).flatMap(({ url, definition_n, ...stream }) => {
      const isFile = stream.definition === ORIGIN || definition_n === ORIGIN;
      return url && !isFile ? { ...stream, url, otherDefinition: definition_n } : [];
    });
    // Null when the drive names no tracks at all, an empty list when it gives an empty one.
    const tracks = multitrack_list?.map(({ title }) => title) ?? null;
    // `url` stays null because this request yields only the smaller versions; the address of the
    // file itself comes from `playAddress`.
    return { url: null, smaller, fileName: file_name, tracks };
  }

  async folderOf({ thirdPartId: file_id }: StoredFile, options?: AskOptions) {
    if (!file_id) return null;
    const answer = await served((how) => this.#api.getFileInfo({ file_id }, how), options);
    // The path runs from the outermost folder inwards, so the last one holds the file. An
    // unsuccessful answer is not told apart from a missing path: both give null.
    return answer.data?.paths?.at(-1)?.file_id ?? null;
  }

  async isGone({ thirdPartId: file_id }: StoredFile, options?: AskOptions): Promise<boolean> {
    if (file_id === null) return false;
    // Paced like the folder reads of a scan, unlike the same request in `folderOf` and
    // `#pickCodeOf`.
    const ask = (how: SendOptions) =>
      this.#pace.run(() => this.#api.getFileInfo({ file_id }, how), how);
    const answer = await served(ask, options);
    // A missing file shows in two ways: a successful answer with an empty list for its data, or an
    // unsuccessful one with the code `MISSING`.
    if (answer.state ? answer.isNoFile : answer.code === MISSING) return true;
    // Whatever else went wrong must throw. Returning true here would report a file as removed
    // merely because the drive refused to answer.
    if (!answer.state || !answer.data) {
      throw new SourceError('refused', answer.message ?? '获取文件信息失败');
    }
    return false;
  }

  restoreEntry({ fileId, fileName, isDirectory, isVideo }: SavedEntry): Pan115Entry {
    const fc = isDirectory ? '0' : '1';
    // Only id, name and the two kinds are known of a saved entry. The rest comes from `emptyItem`,
    // so size and duration are 0, the time is now, and whether it is audio is read off the name.
    return toEntry({ ...emptyItem, fid: fileId, fn: fileName, fc, isv: Number(isVideo) });
  }

  /** Codes do not change, so each is asked for once. */
  async #pickCodeOf(fileId: string, options?: AskOptions): Promise<string> {
    const known = await this.services.repository.getPickCode115ByFileId(fileId);
    // A stored row without a code counts as unknown and leads to a new request.
    if (known?.pick_code) return known.pick_code;
    const answer = await served((how) => this.#api.getFileInfo({ file_id: fileId }, how), options);
    if (!answer.state) throw new SourceError('refused', answer.message ?? '获取文件信息失败');
    const { pick_code, file_name } = answer.data ?? {};
    if (!pick_code) throw new SourceError('missing', '未能获取到 pick_code');
    const update_time = new Date().toISOString();
    const row = { file_id: fileId, parent_id: '', file_name, pick_code, update_time };
    // Saved only after the code has proved to be there, so a failed request leaves no row behind
    // that later calls would rely on.
    await this.services.repository.savePickCode115(PickCode115Entity.create(row));
    return pick_code;
  }

  async #addressOf(fileId: string, options?: AskOptions): Promise<string | null> {
    const pick_code = await this.#pickCodeOf(fileId, options);
    const answer = await served((how) => this.#api.getFileDownloadUrl({ pick_code }, how), options);
    if (!answer.state) throw new SourceError('refused', '未能获取到 pick_code');
    return answer.data?.url?.url ?? null;
  }
}

/**
 * Unpacks the body of an answer and tells "too fast" from other refusals. Those are returned as
 * they are, so callers still have to look at `state`.
 */
async function served<Body extends { state: boolean; code: number | null }>(
  ask: (how: SendOptions) => Promise<Answer<Body>>,
  options?: AskOptions,
): Promise<Body> {
  return untilServed(async (how) => {
    const { data: answer } = await ask(how);
    // Has to be thrown within the callback, since `untilServed` sees nothing but what its callback
    // returns or throws.
    if (!answer.state && answer.code === TOO_FAST) {
      throw new TooFast('115网盘请求过于频繁，请稍后重试');
    }
    return answer;
  }, options);
}

const orders = { name: 'file_name', time: 'user_utime', size: 'file_size' } as const;

/** Without `custom_order` the drive takes the order that it remembers for the folder. */
const listings: Record<ListRequest['purpose'], (sort: FileSort | null) => ListingQuery> = {
  // The one listing that heeds the chosen sort; without any it goes by name, ascending. The limits
  // here also decide in `list` whether a next page is expected.
  browse: (sort) => ({
    limit: 100,
    o: orders[sort?.field ?? 'name'],
    asc: sort?.order === 'desc' ? 0 : 1,
    show_dir: 1,
    code: 1,
    custom_order: 1,
  }),
  episodes: () => ({ limit: 1000, o: 'file_name', asc: 1, show_dir: 0, code: 1 }),
  // Ordered by time with `asc` 0, whatever sort was asked for.
  scan: () => ({ limit: 200, o: 'user_utime', asc: 0, show_dir: 1, code: 0 }),
};
interface ListingQuery {
  readonly limit: number;
  readonly o: string;
  readonly asc: number;
  readonly show_dir: number;
  readonly code: number;
  readonly custom_order?: number;
}

const comparisons: Record<FileSort['field'], Comparison<SourceEntry>> = {
  name: (one, other) => FileSortingUtils.naturalCompare(one.name, other.name),
  time: (one, other) => one.modifiedAt - other.modifiedAt,
  size: (one, other) => one.size - other.size,
};

/**
 * `ico` has to be null here and not an empty text, or `toEntry` would not fall back on the name
 * for the ending.
 */
const emptyItem: FileItem = {
  ...{ fid: '', fn: '', fc: null, isv: null, ico: null, fs: null, uppt: null, play_long: 0 },
};

/**
 * With `fc` "1", `isv` 1, `uppt` 1700000000 and `play_long` 12.7 this gives a video of 12 seconds,
 * changed at 1700000000000 ms. Folders are never video or audio and have size 0; a missing time
 * becomes the present one.
 */
function toEntry({ fid, fn, fc, isv, ico, fs, uppt, play_long }: FileItem): Pan115Entry {
  const isDirectory = fc === '0';
  // Without a dot `lastIndexOf` gives -1, so the slice starts at 0 and the whole name is taken for
  // the ending.
  const ending = ico ?? fn.slice(fn.lastIndexOf('.') + 1);
  return {
    id: fid ?? '',
    thirdPartId: fid ?? '',
    name: fn,
    isDirectory,
    isVideo: !isDirectory && isv === 1,
    isAudio: !isDirectory && FileUtils.isAudioFile(ending),
    size: isDirectory ? 0 : (fs ?? 0),
    modifiedAt: uppt === null ? Date.now() : uppt * 1000,
    duration: Math.max(0, Math.trunc(play_long)),
  };
}
