/*
 * Lists, scans and plays the files of the 123 drive. Its requests go through `served`, which turns
 * the code for "too fast" into an error within `untilServed`, and `isSuccess` then tells good
 * answers from refusals. Every listing waits for one shared pace, while details and links do not.
 * Files are addressed by numeric ids, and the methods for stored files check theirs with `isId`
 * before anything is sent.
 */
import { FileUtils } from '../../base/file-utils';
import type { Answer, SendOptions } from '../../base/http/operation';
import { needLogin } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import type { DriveSignIn } from '../drives/drive-sign-in';
import { Pace, TooFast, untilServed } from '../drives/pace';
import { withPlayFailure } from '../drives/play-failure';
import { scanLog } from '../scan-log';
import {
  type AskOptions,
  type FileSort,
  type FileStreams,
  type ListingPage,
  type ListRequest,
  type OpenRequest,
  type PlayRequest,
  type ScanRules,
  type SourceDriver,
  type SourceEntry,
  SourceError,
  type SourceFolder,
  type StoredFile,
} from '../source-driver';
import { type File123Item, isSuccess, type Net123ApiService } from './pan123-api';
import { createPan123Api } from './pan123-client';
import { pan123SignIn } from './pan123-sign-in';

const ROOT = '0';
const PAGE = 100;
/** An account may list one page a second; the way there is not always equally long. */
const GAP = 1050;
const TOO_FAST = 429;
const MISSING = 5066;

const scan: ScanRules = {
  name: '123',
  log: scanLog('123'),
  isVideo: (entry) => entry.isVideo,
  isAudio: ({ isDirectory, name }) => !isDirectory && FileUtils.isAudioFile(name),
  // The entries of this drive carry no length, hence the 0.
  episode: ({ isVideo, thirdPartId }) => (isVideo ? { thirdPartId, duration: 0 } : null),
  marksChosenEpisodes: true,
  entersKnownSeries: false,
  entersDiscsForMusic: false,
  refreshesKnownVideos: false,
};

/** The 123 drive. Its ids are numbers, which stay texts here. */
export class Pan123Source implements SourceDriver {
  readonly type = '123';
  readonly title = '123网盘';
  readonly hasConnections = false;
  readonly can = { sort: true, loadMore: true, playMusic: true, trackFolders: true } as const;
  readonly scan = scan;
  readonly signIn: DriveSignIn;
  readonly #api: Net123ApiService;
  readonly #pace = new Pace(() => GAP, 'start');

  constructor(private readonly services: DriveServices) {
    this.#api = createPan123Api(services);
    this.signIn = pan123SignIn(this.#api, services.backend);
  }

  async list(folder: SourceFolder, request: ListRequest): Promise<ListingPage> {
    const { sort, mark } = request;
    // The drive would take it for the first folder, and a scan would never end.
    if (folder.thirdPartId === '') throw new SourceError('missing', '目录不存在');
    // The mark is a page number counted from 1, not an offset.
    const page = Number(mark ?? 1);
    const query = {
      parentFileId: folder.thirdPartId ?? ROOT,
      page,
      limit: PAGE,
      orderBy: orders[sort?.field ?? 'name'],
      orderDirection: sort?.order ?? 'asc',
    };
    // Taking a turn is part of `ask`, so a repeated call waits for the pace again instead of
    // slipping past it.
    const ask = (how: SendOptions) => this.#pace.run(() => this.#api.getFileList(query, how), how);
    const answer = await served(ask, request);
    if (!isSuccess(answer) || !answer.data) {
      throw new SourceError('refused', answer.message ?? '获取文件列表失败');
    }
    const files = answer.data.fileList ?? [];
    // 100 files on page 1 lead to page 2, 40 end the listing. If the last page happens to be full,
    // one more request finds an empty one.
    return { entries: files.map(toEntry), next: files.length >= PAGE ? page + 1 : null };
  }

  async open({ thirdPartId: fileId }: SourceEntry, request: OpenRequest): Promise<PlayRequest> {
    // The details serve only as a check: if they cannot be had, no link is asked for.
    const file = await this.#fileInfo(fileId, request);
    if (!isSuccess(file) || !file.data) throw new SourceError('refused', '获取文件信息失败');
    const answer = await served((how) => this.#api.getFileDownloadUrl({ fileId }, how), request);
    if (!isSuccess(answer) || !answer.data) throw new SourceError('refused', '获取下载地址失败');
    const { downloadUrl: url } = answer.data;
    if (!url) throw new SourceError('refused', '未能获取到下载链接');
    return { url };
  }

  playAddress({ thirdPartId }: StoredFile, options?: AskOptions): Promise<string | null> {
    return withPlayFailure(async () => {
      // An id that is not made of digits gives an empty text without any request or look at the
      // login.
      if (!isId(thirdPartId)) return '';
      await needLogin(this.services.repository, this.type, '未找到123网盘登录信息');
      const { url, message } = await this.#fileAddress(thirdPartId, options);
      if (!url) throw noAddress(message);
      return url;
    });
  }

  /** Either the file or its smaller versions will do. */
  streams({ thirdPartId }: StoredFile, options?: AskOptions): Promise<FileStreams | null> {
    return withPlayFailure(async () => {
      if (!isId(thirdPartId)) return null;
      await needLogin(this.services.repository, this.type, '未找到123网盘登录信息');
      // A refusal in the answer does not throw here; it leaves `url` null and keeps the message
      // for `noAddress`, so the smaller versions still get their chance.
      const { url, message } = await this.#fileAddress(thirdPartId, options);
      const ask = (how: SendOptions) => this.#api.getVideoUrlList({ fileId: thirdPartId }, how);
      // With the file's own address in hand, a failure of this request is swallowed and the list
      // stays empty. Without it nothing would be left to play, so the error goes on.
      const answer = await served(ask, options).catch((error) => {
        if (!url) throw error;
        return null;
      });
      const smaller = (answer?.data?.list ?? []).flatMap(({ url, resolution }) => {
        // "1080P" is lowered to "1080p" and gives 4. A resolution outside the table gives null,
        // but its version stays in the list.
        const definition = definitions[resolution?.toLowerCase() ?? ''] ?? null;
        return url ? { url, title: resolution, width: null, height: null, definition } : [];
      });
      // Reached with neither address only when both answers came back without one; the message is
      // that of the first request.
      if (!url && smaller.length === 0) throw noAddress(message);
      return { url, smaller };
    });
  }

  async folderOf({ thirdPartId }: StoredFile, options?: AskOptions): Promise<string | null> {
    if (!isId(thirdPartId)) return null;
    // The code is not looked at: an answer without data simply yields null.
    const { data } = await this.#fileInfo(thirdPartId, options);
    return data?.parentFileId ?? null;
  }

  async isGone({ thirdPartId }: StoredFile, options?: AskOptions): Promise<boolean> {
    if (!isId(thirdPartId)) return false;
    const answer = await this.#fileInfo(thirdPartId, options);
    const { code, message, data } = answer;
    // Two forms of "not found" count. Code 1 is taken so only together with this exact message,
    // since alone it does not say what failed.
    if (code === MISSING || (code === 1 && message === '未找到文件')) return true;
    // Other refusals must throw, or a passing failure would be taken for an answer about the file.
    if (!isSuccess(answer) || !data)
      throw new SourceError('refused', message ?? '获取文件信息失败');
    // A file in the bin still has its details, but counts as gone.
    return data.trashed === 1;
  }

  #fileInfo(fileID: string, options?: AskOptions) {
    return served((how) => this.#api.getFileInfo({ fileID }, how), options);
  }

  async #fileAddress(
    fileId: string,
    options?: AskOptions,
  ): Promise<{ url: string | null; message: string | null }> {
    const answer = await served((how) => this.#api.getFileDownloadUrl({ fileId }, how), options);
    // `||` also turns an empty address into null, so callers need to test for one case only.
    const url = (isSuccess(answer) && answer.data?.downloadUrl) || null;
    return { url, message: answer.message };
  }
}

const noAddress = (message: string | null) =>
  new SourceError('refused', `获取下载地址失败: ${message ?? ''}`);

const definitions: Readonly<Record<string, number>> = {
  '480p': 2,
  '720p': 3,
  '1080p': 4,
  '2160p': 5,
};

/**
 * Null is tested as an empty text and fails, as does anything with a sign, a space or a letter.
 * Passing narrows the type to `string`.
 */
const isId = (text: string | null): text is string => /^\d+$/.test(text ?? '');

async function served<Body extends { code: number | null }>(
  ask: (how: SendOptions) => Promise<Answer<Body>>,
  options?: AskOptions,
): Promise<Body> {
  return untilServed(async (how) => {
    const { data: answer } = await ask(how);
    // Thrown inside the callback so that `untilServed` meets it; other codes are returned for the
    // caller to judge.
    if (answer.code === TOO_FAST) throw new TooFast('123网盘请求过于频繁，请稍后重试');
    return answer;
  }, options);
}

const orders: Record<FileSort['field'], string> = {
  name: 'file_name',
  time: 'update_date',
  size: 'file_size',
};

/**
 * A video is known by category 2 or by its name, so one that the drive has not sorted is still
 * found. An update time that is missing or cannot be read is replaced by the present.
 */
function toEntry(item: File123Item): SourceEntry {
  const { fileId, filename: name, type, category, size, updateAt } = item;
  const isDirectory = type === 1;
  const id = fileId ?? '';
  return {
    id,
    thirdPartId: id,
    name,
    isDirectory,
    isVideo: !isDirectory && (category === 2 || FileUtils.isVideoFile(name)),
    isAudio: !isDirectory && isSong(item),
    size: isDirectory ? 0 : (size ?? 0),
    modifiedAt: readTime(updateAt ?? '') ?? Date.now(),
  };
}

/** The drive may fill in "0" for whatever a file is; then its other marks decide. */
function isSong({ contentType, category, filename }: File123Item): boolean {
  // A content type with a slash has the last word: "video/mp4" is no song even in category 1.
  // Without one, as with "0", category or name decides.
  if (contentType?.includes('/')) return contentType.startsWith('audio/');
  return category === 1 || FileUtils.isAudioFile(filename);
}

/** "2026-01-05 12:00:00 +0800 CST" is read without its zone, an ISO time with it. */
function readTime(text: string): number | null {
  const [, day, time, zone = ''] =
    /(\d{4}-\d\d-\d\d)[T\s]+(\d\d:\d\d:\d\d)(?:\.\d+)?(Z|[+-]\d\d:?\d\d)?/.exec(text) ?? [];
  // An impossible date gives NaN, which `||` turns into null, so `toEntry` can put the present
  // time in its place.
  return day ? new Date(`${day}T${time}${zone}`).getTime() || null : null;
}
