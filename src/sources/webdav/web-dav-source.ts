/*
 * Lets the app browse, play and check files on WebDAV servers. Each question first reads the
 * connection's row from the repository and then asks the manager, which deals with tokens and the
 * kind of server. Folders become entries that carry the server path in thirdPartId, and later
 * calls find the file by that path. Addresses and login headers come from fresh file information,
 * and the login is given out only if the file's address passes mayKnowLogin.
 */
import { FileUtils } from '../../base/file-utils';
import { hurry, runGivingWay } from '../../base/give-way';
import { mapInSteps } from '../../base/steps';
import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import type { DatabaseRepository } from '../../database/database-repository';
import { keyPrefix } from '../media-path-key';
import { scanLog } from '../scan-log';
import {
  type AskOptions,
  type ListingPage,
  type OpenRequest,
  type PlayLogin,
  type PlayRequest,
  type ScanRules,
  type SourceDriver,
  type SourceEntry,
  SourceError,
  type SourceFolder,
  type StoredFile,
} from '../source-driver';
import { basicAuthorization } from './standard-token';
import type { WebDavFile } from './web-dav-file';
import type { WebDavManager } from './web-dav-manager';

const scan: ScanRules = {
  name: 'WebDAV',
  log: scanLog('WebDAV', 'WebDav'),
  isVideo: (entry) => entry.isVideo,
  isAudio: (entry) => entry.isAudio,
  marksChosenEpisodes: false,
  entersKnownSeries: false,
  entersDiscsForMusic: true,
  refreshesKnownVideos: false,
};

/** A file with the connection through which it is reached. */
interface Reached {
  /**
   * As it was read before the file was asked for; a token renewed by that question is not in it.
   */
  readonly connection: WebDavConnection;
  readonly file: WebDavFile | null;
}

/** Files on WebDAV servers. An entry is found again by its path on the server. */
export class WebDavSource implements SourceDriver {
  readonly type = 'webdav';
  readonly title = 'WebDAV网络存储';
  readonly hasConnections = true;
  readonly can = { reportRemovals: true, trackFolders: true } as const;
  readonly shortDates = true;
  readonly scan = scan;
  /** The player asks for address and login at once; the server is asked once. */
  readonly #asked = new Map<string, Promise<Reached>>();

  constructor(
    private readonly manager: Pick<WebDavManager, 'getDirList' | 'getFileInfo'>,
    private readonly repository: Pick<DatabaseRepository, 'getWebDavConnection'>,
  ) {}

  async list(
    { connectionId, thirdPartId }: SourceFolder,
    { signal }: AskOptions = {},
  ): Promise<ListingPage> {
    const connection = await this.#connection(connectionId);
    const path = thirdPartId ?? '/';
    const { files, isCutShort } = await this.manager.getDirList(connection, path, signal);
    const entries = await runGivingWay(mapInSteps(files, toEntry), hurry);
    // There is never a next page: the manager has already gathered the folder, and isCutShort
    // tells whether something is left out.
    return { entries, next: null, isCutShort };
  }

  /** A new try would not help. */
  explainFailure(error: unknown): string | null {
    return error instanceof SourceError && error.kind === 'missing' ? error.message : null;
  }

  async getPreFix(connectionId: string): Promise<string> {
    // A failed lookup counts as no connection, so this answers a prefix in either case.
    const connection = await this.repository.getWebDavConnection(connectionId).catch(() => null);
    return keyPrefix(this.type, connection && connectionId);
  }

  /**
   * Asks for itself and not through #reach, because its signal may end the request, and that must
   * not end it for another caller. Null means that the server gave no address.
   */
  async open({ thirdPartId }: SourceEntry, { folder, signal }: OpenRequest) {
    const reached = await this.#find(folder.connectionId, thirdPartId, signal);
    const url = reached.file?.rawUrl;
    return url ? ({ url, headers: headersOf(reached) } satisfies PlayRequest) : null;
  }

  async playAddress(file: StoredFile): Promise<string | null> {
    // A row without a path or connection cannot be asked about, and gets the same empty answer as
    // a file without an address. A missing file rejects instead.
    if (!file.thirdPartId || !file.connectionId) return '';
    return (await this.#reach(file)).file?.rawUrl ?? '';
  }

  async playLogin(file: StoredFile): Promise<PlayLogin | null> {
    const reached = await this.#reach(file);
    return mayKnowLogin(reached) ? reached.connection : null;
  }

  async headers(file: StoredFile): Promise<Record<string, string>> {
    return headersOf(await this.#reach(file));
  }

  /**
   * True only for a "missing" failure about the file. A deleted connection is looked up outside
   * the try, so its own "missing" rejects and is not mistaken for a removed file.
   */
  async isGone(file: StoredFile, { signal }: AskOptions = {}): Promise<boolean> {
    const connection = await this.#connection(file.connectionId);
    try {
      const answer = await this.manager.getFileInfo(connection, file.thirdPartId ?? '', signal);
      if (answer) return false;
    } catch (error) {
      if (error instanceof SourceError && error.kind === 'missing') return true;
      throw error;
    }
    throw new SourceError('refused', '服务器没有回答文件的信息');
  }

  async #connection(id: string | null): Promise<WebDavConnection> {
    const connection = await this.repository.getWebDavConnection(id ?? '');
    if (!connection) throw new SourceError('missing', '该连接已被删除');
    return connection;
  }

  #reach({ thirdPartId, connectionId }: Omit<StoredFile, 'path'>): Promise<Reached> {
    const key = `${connectionId}${thirdPartId}`;
    const asked = this.#asked.get(key) ?? this.#find(connectionId, thirdPartId ?? '');
    this.#asked.set(key, asked);
    // Forgotten on success and on failure alike: a kept failure would block later tries, and a
    // kept answer could hold an address that has ended. Only calls that overlap share a question.
    const forget = () => this.#asked.delete(key);
    asked.then(forget, forget);
    return asked;
  }

  async #find(connectionId: string | null, path: string, signal?: AbortSignal): Promise<Reached> {
    const connection = await this.#connection(connectionId);
    return { connection, file: await this.manager.getFileInfo(connection, path, signal) };
  }
}

function toEntry({ name, path, isDirectory, size, modified }: WebDavFile): SourceEntry {
  // A date that cannot be read gives NaN, and the present time takes its place.
  const modifiedAt = Date.parse(modified);
  return {
    id: path.slice(path.lastIndexOf('/') + 1),
    name,
    isDirectory,
    isVideo: !isDirectory && FileUtils.isVideoFile(name),
    isAudio: !isDirectory && FileUtils.isAudioFile(name),
    size: isDirectory ? 0 : size,
    modifiedAt: Number.isNaN(modifiedAt) ? Date.now() : modifiedAt,
    thirdPartId: path,
  };
}

function headersOf(reached: Reached): Record<string, string> {
  return mayKnowLogin(reached) ? { Authorization: basicAuthorization(reached.connection) } : {};
}

/** A server may send us on to a cloud drive for its files, which is not to learn our password. */
function mayKnowLogin({ connection, file }: Reached): boolean {
  // An address that is empty or not absolute cannot be compared with the server's, so the login is
  // held back.
  if (!file || !URL.canParse(file.rawUrl)) return false;
  const [to, from] = [new URL(file.rawUrl), new URL(connection.url)];
  return to.hostname === from.hostname && (to.protocol === 'https:' || from.protocol === 'http:');
}
