/*
 * Lists, scans and plays the files of a Guangya drive. A listing is fetched page by page, with the
 * position kept in a text mark that the caller hands back, so the source itself remembers nothing
 * between pages. Playing asks for a file's details first, to find the form made for playing, and
 * falls back to the file itself. Requests go through `untilServed`, and the listings of scans also
 * through one shared pace. Refusals come as ordinary answers, so each answer is checked with
 * `isSuccess`.
 */
import { FileUtils } from '../../base/file-utils';
import type { SendOptions } from '../../base/http/operation';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { logcatd } from '../../host/log';
import { definitionOfSize } from '../definitions';
import type { DriveServices } from '../drives/drive-services';
import type { DriveSignIn } from '../drives/drive-sign-in';
import { Pace, untilServed } from '../drives/pace';
import { withPlayFailure } from '../drives/play-failure';
import {
  type AskOptions,
  type FileSort,
  type FileStreams,
  type ListingPage,
  type ListRequest,
  type OpenRequest,
  type PageMark,
  type PlayRequest,
  type ScanRules,
  type SourceDriver,
  type SourceEntry,
  SourceError,
  type SourceFolder,
  type StoredFile,
} from '../source-driver';
import { type GuangyaApiService, type GuangyaFileItem, isSuccess } from './guangya-api';
import { createGuangyaAccountApi, createGuangyaApi } from './guangya-client';
import { guangyaScanLog, logPage } from './guangya-scan-log';
import { guangyaSignIn } from './guangya-sign-in';

/**
 * `logPage` writes this number as fixed text, so the two must change together.
 */
const PAGE = 100;
/** Between the listings of all scans, in milliseconds. */
const GAP = 200;

const scan: ScanRules = {
  name: '光鸭网盘',
  log: guangyaScanLog,
  isVideo: (entry) => entry.isVideo,
  isAudio: (entry) => entry.isAudio,
  marksChosenEpisodes: true,
  entersKnownSeries: true,
  entersDiscsForMusic: true,
  refreshesKnownVideos: false,
};

/** The Guangya drive. */
export class GuangyaSource implements SourceDriver {
  /**
   * Also stored as the `scraperType` of the library rows that `open` creates.
   */
  readonly type = 'guangya';
  readonly title = '光鸭网盘';
  readonly hasConnections = false;
  readonly can = { sort: true, loadMore: true, playMusic: true, trackFolders: true } as const;
  readonly scan = scan;
  readonly signIn: DriveSignIn;
  readonly #api: GuangyaApiService;
  readonly #pace = new Pace(() => GAP, 'start');

  constructor(private readonly services: DriveServices) {
    // The API comes first, because the sign-in uses it to ask for the account.
    this.#api = createGuangyaApi(services);
    this.signIn = guangyaSignIn(this.#api, createGuangyaAccountApi(services), services.backend);
  }

  async list({ thirdPartId: folderId }: SourceFolder, request: ListRequest): Promise<ListingPage> {
    const { purpose, sort, mark, scanned } = request;
    // The drive would take it for the first folder, and a scan would never end.
    if (folderId === '') throw new SourceError('missing', '目录不存在');
    // Only scans wait their turn, but every purpose other than browsing wants the whole folder.
    const isScan = purpose === 'scan';
    const isWhole = purpose !== 'browse';
    const [page, before] = readMark(mark);
    const orderBy = orders[sort?.field ?? 'name'];
    const sortType = sort?.order === 'desc' ? 1 : 0;
    const query = { parentId: folderId, page, pageSize: PAGE, orderBy, sortType };
    const ask = (how: SendOptions) => this.#api.getFileList(query, how);
    // The pace lies inside the function given to `untilServed`, so an attempt that is repeated
    // waits its turn again.
    const inTurn = (how: SendOptions) => this.#pace.run(() => ask(how), how);
    const { data: answer } = await untilServed(isScan ? inTurn : ask, request);
    // A success without data is no listing and is refused below, while data without a list counts
    // as an empty page.
    const isListed = isSuccess(answer) && answer.data !== null;
    const files = answer.data?.list ?? [];
    const total = before + files.length;
    // Logged before the refusal is thrown, so that a failed page leaves its line too.
    if (scanned) {
      const failure = isListed ? undefined : `success=${isSuccess(answer)}, msg=${answer.msg}`;
      logPage(scanned, { folderId, page, fetched: files.length, total, failure });
    }
    if (!isListed) throw new SourceError('refused', answer.msg ?? '获取文件列表失败');
    // Whoever must miss nothing asks until a page is empty.
    const hasMore = files.length >= (isWhole ? 1 : PAGE);
    // A first page of 100 files gives the mark '1+100'. If 30 follow, browsing ends there, but a
    // whole listing goes on with '2+130' and gets null only from the empty page after it.
    return { entries: files.map(toEntry), next: hasMore ? `${page + 1}+${total}` : null };
  }

  /** A video is played as one of the library, so that the player goes on where it was left. */
  async open(entry: SourceEntry, request: OpenRequest): Promise<PlayRequest> {
    const { name, thirdPartId, isVideo } = entry;
    const { folder, key } = request;
    // Anything but a video is played straight from its address and leaves the library alone.
    if (!isVideo) {
      const url = await this.#fileAddress(thirdPartId, request);
      if (!url) throw new SourceError('refused', '未能获取播放地址');
      return { url };
    }
    const known = await this.services.repository.getScraperMediaByPath(key);
    // The row keeps what the library knows, but takes the id just listed: the key is made of
    // names, and a file replaced under the same path has another id.
    if (known) return { media: { ...known, thirdPartId } };
    const names = { title: name, name, originFileName: name };
    const place = { path: key, thirdPartId, thirdParentId: folder.thirdPartId ?? '' };
    // Only the file name is known here, so it fills all three name fields and the row counts as a
    // movie.
    const row = { ...names, ...place, mediaType: 'movie', scraperType: this.type };
    return { media: ScraperMediaEntity.create(row) };
  }

  playAddress({ thirdPartId: fileId }: StoredFile, options?: AskOptions): Promise<string | null> {
    return withPlayFailure(async () => {
      // Without an id there is nothing to ask for, so the empty address is given without a
      // request.
      if (!fileId) return '';
      const video = await this.#video(fileId, options);
      // The file itself is asked for only when there is no playable form, which saves a request
      // otherwise.
      const address = video?.url || (await this.#fileAddress(fileId, options));
      if (!address) logcatd(`Guangya: no play address for ${fileId}`);
      return address ?? '';
    });
  }

  async isGone({ thirdPartId: fileId }: StoredFile, options?: AskOptions): Promise<boolean> {
    // A file without an id cannot be looked up, and is not reported as gone.
    if (!fileId) return false;
    const answer = await this.#detail(fileId, options);
    // A refusal must not pass for a deleted file, so it is thrown. Gone means that the drive
    // answers with success but without `fileInfo`.
    if (!isSuccess(answer)) throw new SourceError('refused', answer.msg ?? '获取文件信息失败');
    return !answer.data?.fileInfo;
  }

  streams({ thirdPartId: fileId }: StoredFile, options?: AskOptions): Promise<FileStreams | null> {
    return withPlayFailure(async () => {
      if (!fileId) return null;
      const video = await this.#video(fileId, options);
      if (!video) {
        const url = await this.#fileAddress(fileId, options);
        // The file as it lies there has no described forms, so `smaller` stays null.
        return url ? { url, smaller: null } : null;
      }
      const { url, info } = video;
      const { width, height } = info?.resolution ?? { width: null, height: null };
      // An unknown size is judged as 0 by 0, while the stream itself keeps null for width and
      // height.
      const definition = definitionOfSize(width ?? 0, height ?? 0);
      const title = info?.resolutionName || '原画';
      // The single form listed has the same address as the main one; it is there to carry title,
      // size and definition.
      return { url, smaller: [{ url, title, width, height, definition }] };
    });
  }

  async folderOf({ thirdPartId: fileId }: StoredFile, options?: AskOptions) {
    if (!fileId) return null;
    const detail = await this.#detail(fileId, options);
    // A refused answer, a missing file and an empty parent id all end as null.
    return (isSuccess(detail) && detail.data?.fileInfo?.parentId) || null;
  }

  /**
   * Hands the answer on unchecked. Callers apply `isSuccess` themselves, because `isGone` throws
   * on a refusal where the others make do without details.
   */
  async #detail(fileId: string, options?: AskOptions) {
    return (await untilServed((how) => this.#api.getFileDetail({ fileId }, how), options)).data;
  }

  /** The drive has a form of each video that is made for playing. */
  async #video(fileId: string, options?: AskOptions) {
    const detail = await this.#detail(fileId, options);
    // A refusal becomes an empty object, so that it ends as "no playable form" below and callers
    // can fall back.
    const { fileInfo, videoResource } = (isSuccess(detail) && detail.data) || {};
    const [resource] = videoResource ?? [];
    // The first video resource goes before the file's own fields. If it has no id and `bizId` is
    // null as well, the second spelling `biziId` decides.
    const bizId = resource?.bizId ?? fileInfo?.bizId ?? fileInfo?.biziId;
    if (!bizId) return null;
    const ask = (how: SendOptions) => this.#api.getVodDownloadUrl({ fileId, bizId }, how);
    const { data: answer } = await untilServed(ask, options);
    const url = isSuccess(answer) && answer.data?.signedURL;
    return url ? { url, info: resource?.info ?? null } : null;
  }

  /** The file as it lies there. */
  async #fileAddress(fileId: string, options?: AskOptions): Promise<string | null> {
    const ask = (how: SendOptions) => this.#api.getResDownloadUrl({ fileId }, how);
    const { data: answer } = await untilServed(ask, options);
    return isSuccess(answer) ? (answer.data?.signedURL ?? null) : null;
  }
}

/** The next page, and how many entries came before it. */
function readMark(mark: PageMark | null): [page: number, before: number] {
  // '2+200' gives page 2 with 200 entries before it; no mark gives '0', where the missing second
  // part falls back to 0.
  const [page = 0, before = 0] = String(mark ?? 0)
    .split('+')
    .map(Number);
  return [page, before];
}

const orders: Record<FileSort['field'], number> = { name: 0, size: 1, time: 3 };

function toEntry(item: GuangyaFileItem): SourceEntry {
  const { fileId, fileName: name, fileSize, mineType, fileType, resType, ctime } = item;
  const isDirectory = resType === 2;
  // A missing id becomes empty text, which `list` refuses and `playAddress` and `streams` answer
  // without a request.
  const id = fileId ?? '';
  // One sign is enough: the drive's file type, the media type or the file name.
  const isSong = fileType === 3 || mineType?.startsWith('audio/') || FileUtils.isAudioFile(name);
  // `ctime` counts seconds and `modifiedAt` milliseconds, so 1700000000 becomes 1700000000000; an
  // entry without a time counts as modified now. A folder is neither video nor song, even when it
  // is named like one.
  return {
    id,
    thirdPartId: id,
    name,
    isDirectory,
    isVideo: !isDirectory && (fileType === 2 || FileUtils.isVideoFile(name)),
    isAudio: !isDirectory && isSong,
    size: isDirectory ? 0 : (fileSize ?? 0),
    modifiedAt: ctime === null ? Date.now() : ctime * 1000,
  };
}
