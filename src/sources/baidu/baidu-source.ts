import { FileUtils } from '../../base/file-utils';
import type { Answer, SendOptions } from '../../base/http/operation';
import { errorText } from '../../base/mask-secrets';
import { logcatd } from '../../host/log';
import { needLogin } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import type { DriveSignIn } from '../drives/drive-sign-in';
import { TooFast, untilServed } from '../drives/pace';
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
  type SavedEntry,
  type ScanRules,
  type SourceDriver,
  type SourceEntry,
  SourceError,
  type SourceFolder,
  type StoredFile,
} from '../source-driver';
import type { BaiduAnswer, BaiduApiService, BaiduFileDetail, BaiduFileItem } from './baidu-api';
import { baiduAgent, createBaiduApi, isSignedOut } from './baidu-client';
import { baiduSignIn } from './baidu-sign-in';
import { streamsOf } from './baidu-streams';

const ROOT = '/';
const MISSING = -9;
const TOO_FAST = 31034;
const NO_LOGIN = '未找到百度网盘登录信息';

const scan: ScanRules = {
  name: '百度网盘',
  log: scanLog('Baidu'),
  isVideo: ({ isDirectory, isVideo, name }, choice) =>
    choice === 'found' ? isVideo : !isDirectory && FileUtils.isVideoFile(name),
  isAudio: ({ isDirectory, isAudio, name }, choice) =>
    choice === 'found' ? isAudio : !isDirectory && FileUtils.isAudioFile(name),
  episode: ({ isVideo, thirdPartId }) => (isVideo ? { thirdPartId, duration: 0 } : null),
  marksChosenEpisodes: false,
  entersKnownSeries: false,
  entersDiscsForMusic: true,
  refreshesKnownVideos: false,
};

/** The Baidu drive. It finds folders by their path, and files by their id. */
export class BaiduSource implements SourceDriver {
  readonly type = 'baidu';
  readonly title = '百度网盘';
  readonly hasConnections = false;
  readonly can = {
    sort: true,
    loadMore: true,
    playMusic: true,
    reportRemovals: true,
    trackFolders: true,
  } as const;
  readonly scan = scan;
  readonly signIn: DriveSignIn;
  readonly #api: BaiduApiService;
  /** By the access token of their login. */
  readonly #members = new Map<string, boolean>();

  constructor(private readonly services: DriveServices) {
    this.#api = createBaiduApi(services);
    this.signIn = baiduSignIn(this.#api, services.backend);
  }

  async list(folder: SourceFolder, request: ListRequest): Promise<ListingPage> {
    await this.#accessToken(`${NO_LOGIN}，请重新登录`);
    const start = Number(request.mark ?? 0);
    const isBrowsed = request.purpose === 'browse';
    const limit = isBrowsed ? 100 : 1000;
    const sort: FileSort | null = isBrowsed ? request.sort : null;
    const page = { dir: folder.thirdPartId ?? ROOT, start, limit };
    const order = { order: sort?.field ?? 'name', desc: sort?.order === 'desc' ? 1 : 0 };
    const query = { method: 'list', ...page, ...order };
    const ask = (how: SendOptions) => this.#api.getFileList(query, how);
    const answer = await served(ask, '获取文件列表失败', request);
    const items = answer.list ?? [];
    return { entries: items.map(toEntry), next: items.length >= limit ? start + limit : null };
  }

  async open({ thirdPartId }: SourceEntry, request: OpenRequest): Promise<PlayRequest> {
    return { url: await this.#addressOf(thirdPartId, request), headers: await this.headers() };
  }

  async playAddress({ thirdPartId }: StoredFile, options?: AskOptions): Promise<string | null> {
    return thirdPartId && withPlayFailure(() => this.#addressOf(thirdPartId, options));
  }

  /** Smaller versions are for members of the drive. */
  streams({ thirdPartId }: StoredFile, options?: AskOptions): Promise<FileStreams | null> {
    return withPlayFailure(async () => {
      if (!thirdPartId) return null;
      const { path, media_info, ...file } = await this.#fileWith(thirdPartId, 1, options);
      const url = await this.#linkTo(file);
      const isMember = await this.#isMember(options);
      const token = await this.#accessToken(NO_LOGIN);
      const smaller = isMember && path && media_info ? streamsOf(path, media_info, token) : null;
      return { url, smaller };
    });
  }

  async folderOf({ thirdPartId }: StoredFile, options?: AskOptions): Promise<string | null> {
    if (!thirdPartId) return null;
    const { path } = await this.#fileWith(thirdPartId, 0, options);
    return path && (path.slice(0, path.lastIndexOf('/')) || ROOT);
  }

  async headers(): Promise<Readonly<Record<string, string>>> {
    return { 'User-Agent': baiduAgent() };
  }

  async isGone({ thirdPartId }: StoredFile, options?: AskOptions): Promise<boolean> {
    if (thirdPartId === null) return false;
    await this.#accessToken(NO_LOGIN);
    try {
      if (!isPath(thirdPartId)) {
        return (await this.#filesWith(thirdPartId, { dlink: 0 }, options)).length === 0;
      }
      await this.list({ connectionId: '', thirdPartId }, { ...firstPage, ...options });
      return false;
    } catch (error) {
      if (error instanceof SourceError && error.kind === 'missing') return true;
      throw error;
    }
  }

  /** Older tasks keep the path of a file in the place of its id, with which nothing can be done. */
  restoreEntry({ fileId, fileName, isDirectory, isVideo }: SavedEntry): SourceEntry | null {
    if (!isDirectory && isPath(fileId)) return null;
    const item = { fs_id: fileId, path: fileId, server_filename: fileName };
    const kind = { isdir: Number(isDirectory), category: isVideo ? 1 : null };
    return toEntry({ ...item, ...kind, size: null, server_mtime: null });
  }

  async #addressOf(fileId: string, options?: AskOptions): Promise<string> {
    return this.#linkTo(await this.#fileWith(fileId, 0, options));
  }

  async #fileWith(fileId: string, detail: 0 | 1, options?: AskOptions): Promise<BaiduFileDetail> {
    await this.#accessToken(NO_LOGIN);
    const [file] = await this.#filesWith(fileId, { dlink: 1, detail }, options);
    if (!file) throw new SourceError('missing', '获取文件信息失败');
    return file;
  }

  async #linkTo({ dlink }: Pick<BaiduFileDetail, 'dlink'>): Promise<string> {
    if (!dlink) throw new SourceError('refused', '未能获取到下载链接');
    // The question may have renewed it.
    return `${dlink}&access_token=${await this.#accessToken(NO_LOGIN)}`;
  }

  /** Asked once for each login; without an answer the film is offered as it is. */
  async #isMember(options?: AskOptions): Promise<boolean> {
    const token = await this.#accessToken(NO_LOGIN);
    const known = this.#members.get(token);
    if (known !== undefined) return known;
    try {
      const ask = (how: SendOptions) => this.#api.getUserInfo(how);
      const { vip_type } = await served(ask, '获取用户信息失败', options);
      this.#members.set(token, (vip_type ?? 0) > 0);
    } catch (error) {
      logcatd(`Baidu: ${errorText(error)}`);
    }
    return this.#members.get(token) ?? false;
  }

  async #filesWith(
    fileId: string,
    { dlink, detail = 0 }: { dlink: 0 | 1; detail?: 0 | 1 },
    options?: AskOptions,
  ) {
    const request = { method: 'filemetas', fsids: `[${fileId}]`, dlink, detail };
    const ask = (how: SendOptions) => this.#api.getFileInfo(request, how);
    const answer = await served(ask, '获取文件信息失败', options);
    return answer.list ?? [];
  }

  async #accessToken(whenMissing: string): Promise<string> {
    return (await needLogin(this.services.repository, this.type, whenMissing)).accessToken;
  }
}

const firstPage = { purpose: 'browse', sort: null, mark: null } as const;

/** Folders are known by their path, files by a number. */
const isPath = (thirdPartId: string) => thirdPartId.startsWith('/');

/** A successful answer, or what the drive means by the other. */
function served<Body extends BaiduAnswer>(
  ask: (how: SendOptions) => Promise<Answer<Body>>,
  refusal: string,
  options?: AskOptions,
): Promise<Body> {
  return untilServed(async (how) => {
    const { data } = await ask(how);
    const code = data.errno || data.error_code;
    if (code === TOO_FAST) throw new TooFast('百度网盘请求过于频繁，请稍后重试');
    if (code === MISSING) throw new SourceError('missing', refusal);
    if (isSignedOut(data)) throw new SourceError('signedOut', '登录已失效，请重新登录百度网盘');
    if (data.errno !== 0) throw new SourceError('refused', refusal);
    return data;
  }, options);
}

function toEntry(item: BaiduFileItem): SourceEntry {
  const { fs_id, path, server_filename, size, isdir, category, server_mtime } = item;
  const isDirectory = isdir === 1;
  return {
    id: path ?? '',
    thirdPartId: (isDirectory ? path : fs_id) ?? '',
    name: server_filename ?? '',
    isDirectory,
    isVideo: !isDirectory && category === 1,
    isAudio: !isDirectory && category === 2,
    size: isDirectory ? 0 : (size ?? 0),
    modifiedAt: (server_mtime ?? 0) * 1000,
  };
}
