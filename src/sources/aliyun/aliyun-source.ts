import { AppUserIdManager } from '../../app/app-user-id-manager';
import { FileUtils } from '../../base/file-utils';
import { answerOf } from '../../base/http/http-client';
import type { Answer, SendOptions } from '../../base/http/operation';
import { isJsonObject } from '../../base/json';
import { definitionOfSize } from '../definitions';
import { needLogin } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import type { DriveSignIn } from '../drives/drive-sign-in';
import { Pace, untilServed } from '../drives/pace';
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
import type { AliyunApiService, AliyunFileItem } from './aliyun-api';
import { createAliyunApi } from './aliyun-client';
import { aliyunSignIn } from './aliyun-sign-in';

const ROOT = 'root';
const PAGE = 100;
/** Four listings a second are allowed, in milliseconds. */
const LISTING_GAP = 250;
/** As long as an address can live, in seconds. */
const FOUR_HOURS = 14_400;
const NO_LOGIN = '未找到阿里云盘登录信息';

const VIDEOS = new Set(
  'mp4 avi mkv mov wmv flv webm m4v ts mpg mpeg 3gp f4v rm rmvb strm iso m2ts'.split(' '),
);

interface AliyunEntry extends SourceEntry {
  /** The drive itself takes it for a video. */
  readonly isPlayable: boolean;
}

const scan: ScanRules<AliyunEntry> = {
  name: '阿里云盘',
  log: scanLog('Aliyun'),
  listedText: '正在收集阿里云盘文件... 已经扫描',
  isVideo: ({ isDirectory, isVideo, name }, choice) =>
    choice === 'found' ? isVideo : !isDirectory && FileUtils.isVideoFile(name),
  isAudio: ({ isDirectory, name }) => !isDirectory && FileUtils.isAudioFile(name),
  countsForSeries: ({ isDirectory }) => !isDirectory,
  episode: ({ isPlayable, thirdPartId }) => (isPlayable ? { thirdPartId, duration: 0 } : null),
  marksChosenEpisodes: true,
  entersKnownSeries: false,
  entersDiscsForMusic: true,
  refreshesKnownVideos: false,
};

interface FilePlace {
  readonly drive_id: string;
  readonly file_id: string;
}

/**
 * The Aliyun drive. An account has several drives there: files are found by the id of theirs and
 * their own, joined with ":". Films are played in the smaller versions that the drive makes.
 */
export class AliyunSource implements SourceDriver<AliyunEntry> {
  readonly type = 'aliyun';
  readonly title = '阿里云盘';
  readonly hasConnections = false;
  readonly can = { sort: true, loadMore: true, playMusic: true, reportRemovals: true } as const;
  readonly firstSort: FileSort = { field: 'time', order: 'desc' };
  readonly scan = scan;
  readonly signIn: DriveSignIn;
  readonly #api: AliyunApiService;
  readonly #pace = new Pace(() => LISTING_GAP, 'start');
  /** The account's drive with its files. */
  #drive: { readonly account: string | null; readonly id: string } | null = null;

  constructor(private readonly services: DriveServices) {
    this.#api = createAliyunApi(services);
    this.signIn = aliyunSignIn(this.#api, services.backend);
  }

  async list(folder: SourceFolder, request: ListRequest): Promise<ListingPage<AliyunEntry>> {
    await needLogin(this.services.repository, this.type, `${NO_LOGIN}，请重新登录`);
    const { drive_id, file_id } = await this.#placeOf(folder.thirdPartId ?? ROOT, request);
    const sort = (request.purpose === 'browse' && request.sort) || this.firstSort;
    const page = {
      drive_id,
      parent_file_id: file_id,
      limit: PAGE,
      order_by: orders[sort.field],
      order_direction: sort.order === 'desc' ? 'DESC' : 'ASC',
      ...(request.mark === null ? {} : { marker: String(request.mark) }),
    } as const;
    const ask = (how: SendOptions) => this.#pace.run(() => this.#api.getFileList(page, how), how);
    const answer = await served(ask, request);
    if (!answer.items) throw new SourceError('refused', '获取文件列表失败');
    const entries = answer.items.map((item) => toEntry(item, drive_id));
    return { entries, next: answer.next_marker || null };
  }

  async open({ id, thirdPartId, isAudio }: SourceEntry, request: OpenRequest) {
    if (!id) throw new SourceError('missing', '文件信息不完整');
    const url = await this.#addressOf(thirdPartId, isAudio, request);
    return { url } satisfies PlayRequest;
  }

  async playAddress({ path, thirdPartId }: StoredFile, options?: AskOptions) {
    if (thirdPartId === null) return '';
    const isSong = FileUtils.isAudioFile(path);
    return withPlayFailure(() => this.#addressOf(thirdPartId, isSong, options));
  }

  /** Films play from a smaller version. */
  async downloadAddress({ thirdPartId }: StoredFile, options?: AskOptions) {
    if (!thirdPartId) return null;
    await needLogin(this.services.repository, this.type, NO_LOGIN);
    const { url, size } = await this.#wholeFile(await this.#placeOf(thirdPartId, options), options);
    return url ? { url, size: size ?? undefined } : null;
  }

  /** The drive plays nothing else: the first of them stands for the file. */
  streams({ thirdPartId }: StoredFile, options?: AskOptions): Promise<FileStreams | null> {
    return withPlayFailure(async () => {
      if (thirdPartId === null) return null;
      await needLogin(this.services.repository, this.type, NO_LOGIN);
      const versions = await this.#versionsOf(await this.#placeOf(thirdPartId, options), options);
      const smaller = versions.flatMap(({ url, template_id, template_width, template_height }) => {
        const definition = definitionOfSize(template_width ?? 0, template_height ?? 0);
        return url ? { url, title: template_id, width: null, height: null, definition } : [];
      });
      return smaller[0] ? { url: smaller[0].url, smaller } : null;
    });
  }

  async folderOf({ thirdPartId }: StoredFile, options?: AskOptions): Promise<string | null> {
    if (!thirdPartId) return null;
    const place = await this.#placeOf(thirdPartId, options);
    const ask = (how: SendOptions) => this.#api.getFileDetail(place, how);
    const { parent_file_id: folder } = await served(ask, options);
    return folder && `${place.drive_id}:${folder}`;
  }

  async subtitleAddress({ thirdPartId }: StoredFile, options?: AskOptions) {
    if (!thirdPartId) return null;
    return this.#fileAddress(await this.#placeOf(thirdPartId, options), options);
  }

  /** Some lists of episodes leave out the drive, which is that of the folder. */
  wholeFileId(fileId: string, folderId: string | null): string {
    const colon = folderId?.indexOf(':') ?? -1;
    return fileId.includes(':') || colon < 0 ? fileId : folderId!.slice(0, colon + 1) + fileId;
  }

  async isGone({ thirdPartId }: StoredFile, options?: AskOptions): Promise<boolean> {
    if (thirdPartId === null) return false;
    await needLogin(this.services.repository, this.type, NO_LOGIN);
    const place = await this.#placeOf(thirdPartId, options);
    try {
      await served((how) => this.#api.getFileDetail(place, how), options);
      return false;
    } catch (error) {
      if (error instanceof SourceError && error.kind === 'missing') return true;
      throw error;
    }
  }

  /** The drive makes no smaller versions of songs. */
  async #addressOf(thirdPartId: string, isSong: boolean, options?: AskOptions): Promise<string> {
    await needLogin(this.services.repository, this.type, NO_LOGIN);
    const place = await this.#placeOf(thirdPartId, options);
    const url = await (isSong
      ? this.#fileAddress(place, options)
      : this.#filmAddress(place, options));
    if (!url) throw new SourceError('refused', '未能获取到播放链接');
    return url;
  }

  async #fileAddress(place: FilePlace, options?: AskOptions): Promise<string | null> {
    return (await this.#wholeFile(place, options)).url;
  }

  #wholeFile(place: FilePlace, options?: AskOptions) {
    const request = { ...place, expire_sec: FOUR_HOURS };
    return served((how) => this.#api.getDownloadUrl(request, how), options);
  }

  async #filmAddress(place: FilePlace, options?: AskOptions) {
    return (await this.#versionsOf(place, options)).find(({ url }) => url)?.url;
  }

  async #versionsOf(place: FilePlace, options?: AskOptions) {
    const request = { ...place, category: 'live_transcoding', url_expire_sec: FOUR_HOURS } as const;
    const ask = (how: SendOptions) => this.#api.getVideoPreviewPlayInfo(request, how);
    const answer = await served(ask, options);
    return answer.video_preview_play_info?.live_transcoding_task_list ?? [];
  }

  /** Older episodes are kept without the id of their drive. */
  async #placeOf(thirdPartId: string, options?: AskOptions): Promise<FilePlace> {
    const colon = thirdPartId.indexOf(':');
    const file_id = thirdPartId.slice(colon + 1);
    return {
      drive_id: thirdPartId.slice(0, Math.max(0, colon)) || (await this.#driveId(options)),
      file_id,
    };
  }

  async #driveId(options?: AskOptions): Promise<string> {
    const account = await AppUserIdManager.getAliyunAppUserId();
    if (this.#drive?.account !== account) {
      const { default_drive_id: id } = await served((how) => this.#api.getUserInfo(how), options);
      if (!id) throw new SourceError('refused', '无法获取驱动器ID');
      this.#drive = { account, id };
    }
    return this.#drive!.id;
  }
}

/** What the drive answers, or what its refusal means. */
function served<Body>(
  ask: (how: SendOptions) => Promise<Answer<Body>>,
  options?: AskOptions,
): Promise<Body> {
  return untilServed(async (how) => {
    try {
      return (await ask(how)).data;
    } catch (error) {
      const { status, data } = answerOf(error) ?? {};
      const code = isJsonObject(data) ? String(data.code) : '';
      if (MISSING.test(code)) throw new SourceError('missing', '文件不存在或已删除');
      if (status === 401) throw new SourceError('signedOut', `${NO_LOGIN}，请重新登录`);
      throw error;
    }
  }, options);
}

const MISSING = /^(NotFound\.File|ForbiddenFileInTheRecycleBin)/;

const orders = { name: 'name', time: 'updated_at', size: 'size' } as const;

function toEntry(item: AliyunFileItem, driveId: string): AliyunEntry {
  const { file_id, name, type, category, file_extension, size, created_at, updated_at } = item;
  const isDirectory = type === 'folder';
  const ending = (file_extension ?? '').toLowerCase();
  const changed = Date.parse(updated_at ?? created_at ?? '');
  return {
    id: file_id ?? '',
    thirdPartId: `${driveId}:${file_id ?? ''}`,
    name: name ?? '',
    isDirectory,
    isVideo: !isDirectory && VIDEOS.has(ending),
    isAudio: !isDirectory && FileUtils.isAudioFile(ending),
    isPlayable: !isDirectory && category === 'video',
    size: isDirectory ? 0 : (size ?? 0),
    modifiedAt: Number.isNaN(changed) ? Date.now() : changed,
  };
}
