import { FileUtils } from '../../base/file-utils';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { logcatd } from '../../host/log';
import { definitionOfSize } from '../definitions';
import type { DriveServices } from '../drives/drive-services';
import type { DriveSignIn } from '../drives/drive-sign-in';
import { Pace, untilServed } from '../drives/pace';
import { withPlayFailure } from '../drives/play-failure';
import {
  type FileSort,
  type FileStreams,
  type ListingPage,
  type ListRequest,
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
  readonly type = 'guangya';
  readonly title = '光鸭网盘';
  readonly hasConnections = false;
  readonly can = { sort: true, loadMore: true, playMusic: true, trackFolders: true } as const;
  readonly scan = scan;
  readonly signIn: DriveSignIn;
  readonly #api: GuangyaApiService;
  readonly #pace = new Pace(() => GAP, 'start');

  constructor(private readonly services: DriveServices) {
    this.#api = createGuangyaApi(services);
    this.signIn = guangyaSignIn(this.#api, createGuangyaAccountApi(services), services.backend);
  }

  async list({ thirdPartId: folderId }: SourceFolder, request: ListRequest): Promise<ListingPage> {
    const { purpose, sort, mark, signal, scanned } = request;
    // The drive would take it for the first folder, and a scan would never end.
    if (folderId === '') throw new SourceError('missing', '目录不存在');
    const isScan = purpose === 'scan';
    const [page, before] = readMark(mark);
    const orderBy = orders[sort?.field ?? 'name'];
    const sortType = sort?.order === 'desc' ? 1 : 0;
    const query = { parentId: folderId, page, pageSize: PAGE, orderBy, sortType };
    const ask = () => this.#api.getFileList(query, { signal });
    const { data: answer } = await untilServed(isScan ? () => this.#pace.run(ask) : ask, signal);
    const isListed = isSuccess(answer) && answer.data !== null;
    const files = answer.data?.list ?? [];
    const total = before + files.length;
    if (scanned) {
      const failure = isListed ? undefined : `success=${isSuccess(answer)}, msg=${answer.msg}`;
      logPage(scanned, { folderId, page, fetched: files.length, total, failure });
    }
    if (!isListed) throw new SourceError('refused', answer.msg ?? '获取文件列表失败');
    // A scan must miss nothing, so it asks until a page is empty.
    const hasMore = files.length >= (isScan ? 1 : PAGE);
    return { entries: files.map(toEntry), next: hasMore ? `${page + 1}+${total}` : null };
  }

  /** A video is played as one of the library, so that the player goes on where it was left. */
  async open(entry: SourceEntry, folder: SourceFolder, key: string): Promise<PlayRequest> {
    const { name, thirdPartId, isVideo } = entry;
    if (!isVideo) {
      const url = await this.#fileAddress(thirdPartId);
      if (!url) throw new SourceError('refused', '未能获取播放地址');
      return { url };
    }
    const known = await this.services.repository.getScraperMediaByPath(key);
    if (known) return { media: { ...known, thirdPartId } };
    const names = { title: name, name, originFileName: name };
    const place = { path: key, thirdPartId, thirdParentId: folder.thirdPartId ?? '' };
    const row = { ...names, ...place, mediaType: 'movie', scraperType: this.type };
    return { media: ScraperMediaEntity.create(row) };
  }

  playAddress({ thirdPartId: fileId }: StoredFile): Promise<string | null> {
    return withPlayFailure(async () => {
      if (!fileId) return '';
      const address = (await this.#video(fileId))?.url || (await this.#fileAddress(fileId));
      if (!address) logcatd(`Guangya: no play address for ${fileId}`);
      return address ?? '';
    });
  }

  async isGone({ thirdPartId: fileId }: StoredFile): Promise<boolean> {
    if (!fileId) return false;
    const { data: answer } = await untilServed(() => this.#api.getFileDetail({ fileId }));
    if (!isSuccess(answer)) throw new SourceError('refused', answer.msg ?? '获取文件信息失败');
    return !answer.data?.fileInfo;
  }

  streams({ thirdPartId: fileId }: StoredFile): Promise<FileStreams | null> {
    return withPlayFailure(async () => {
      if (!fileId) return null;
      const video = await this.#video(fileId);
      if (!video) {
        const url = await this.#fileAddress(fileId);
        return url ? { url, smaller: null } : null;
      }
      const { url, info } = video;
      const { width, height } = info?.resolution ?? { width: null, height: null };
      const definition = definitionOfSize(width ?? 0, height ?? 0);
      const title = info?.resolutionName || '原画';
      return { url, smaller: [{ url, title, width, height, definition }] };
    });
  }

  async folderOf({ thirdPartId: fileId }: StoredFile): Promise<string | null> {
    if (!fileId) return null;
    const { data: detail } = await untilServed(() => this.#api.getFileDetail({ fileId }));
    return (isSuccess(detail) && detail.data?.fileInfo?.parentId) || null;
  }

  /** The drive has a form of each video that is made for playing. */
  async #video(fileId: string) {
    const { data: detail } = await untilServed(() => this.#api.getFileDetail({ fileId }));
    const { fileInfo, videoResource } = (isSuccess(detail) && detail.data) || {};
    const [resource] = videoResource ?? [];
    const bizId = resource?.bizId ?? fileInfo?.bizId ?? fileInfo?.biziId;
    if (!bizId) return null;
    const { data: answer } = await untilServed(() =>
      this.#api.getVodDownloadUrl({ fileId, bizId }),
    );
    const url = isSuccess(answer) && answer.data?.signedURL;
    return url ? { url, info: resource?.info ?? null } : null;
  }

  /** The file as it lies there. */
  async #fileAddress(fileId: string): Promise<string | null> {
    const { data: answer } = await untilServed(() => this.#api.getResDownloadUrl({ fileId }));
    return isSuccess(answer) ? (answer.data?.signedURL ?? null) : null;
  }
}

/** The next page, and how many entries came before it. */
function readMark(mark: PageMark | null): [page: number, before: number] {
  const [page = 0, before = 0] = String(mark ?? 0)
    .split('+')
    .map(Number);
  return [page, before];
}

const orders: Record<FileSort['field'], number> = { name: 0, size: 1, time: 3 };

function toEntry(item: GuangyaFileItem): SourceEntry {
  const { fileId, fileName: name, fileSize, mineType, fileType, resType, ctime } = item;
  const isDirectory = resType === 2;
  const id = fileId ?? '';
  const isSong = fileType === 3 || mineType?.startsWith('audio/') || FileUtils.isAudioFile(name);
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
