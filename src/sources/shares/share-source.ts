/*
 * Answers listing, playing and presence questions about network shares by joining a saved
 * connection row with a path. Each operation looks the row up again through the protocol, which
 * also builds the start of the address, and ZelDeviceUtils puts the question to the host. The path
 * given out as thirdPartId in a listing comes back in open, or from a library row, and is what
 * finds the file again. Nothing but the fixed protocol and repository is shared between calls, so
 * they may come in any order.
 */
import { FileUtils } from '../../base/file-utils';
import { hurry, runGivingWay } from '../../base/give-way';
import { errorText } from '../../base/mask-secrets';
import { mapInSteps } from '../../base/steps';
import { logcatd, logcate } from '../../host/log';
import { keyPrefix } from '../media-path-key';
import {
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
import type { ShareProtocol, ShareRepository, ShareRow } from './share-protocols';
import { ZelDeviceError, ZelDeviceUtils, type ZelFileEntity } from './zel-device-utils';

const FOLDER = 7;
const FILE = 8;

interface ShareEntry extends SourceEntry {
  /** Neither a folder nor something else that only looks like a file. */
  readonly isFile: boolean;
}

/** Films on SMB and NFS shares. The host lists and plays them; an entry's id is its full path. */
export class ShareSource<Row extends ShareRow> implements SourceDriver<ShareEntry> {
  readonly type: string;
  readonly title: string;
  readonly hasConnections = true;
  readonly can = { trackFolders: true, reportRemovals: true } as const;
  readonly shortDates = true;
  readonly scan: ScanRules<ShareEntry>;

  constructor(
    private readonly protocol: ShareProtocol<Row>,
    private readonly repository: ShareRepository,
  ) {
    const { type, title, name, marksChosenEpisodes } = protocol;
    this.type = type;
    this.title = title;
    this.scan = {
      name,
      log: protocol.scanLog,
      // An entry of an unknown type, say 9, named like a video passes when the user chose it
      // himself, but not when a scan comes upon it.
      isVideo: ({ isVideo, isFile }, choice) => isVideo && (isFile || choice === 'chosen'),
      isAudio: ({ isAudio, isFile }, choice) => isAudio && (isFile || choice === 'chosen'),
      marksChosenEpisodes,
      entersKnownSeries: false,
      entersDiscsForMusic: false,
      refreshesKnownVideos: false,
    };
  }

  async list(
    { connectionId, thirdPartId }: SourceFolder,
    { purpose }: ListRequest,
  ): Promise<ListingPage<ShareEntry>> {
    const row = await this.#find(connectionId);
    if (!row) {
      if (purpose === 'scan') logcate(`无法找到${this.protocol.name}连接信息: ${connectionId}`);
      throw new SourceError('missing', '连接信息不存在');
    }
    // Null means the start of browsing, which for a share is its saved path.
    const folder = thirdPartId ?? row.sharePath;
    // Only the episodes purpose goes past the Wi-Fi check. For the others an empty result can mean
    // either an empty folder or no Wi-Fi, which is why scans ask once more below.
    const files = await this.protocol.list(row, folder, purpose === 'episodes');
    // A scan would take the folder for an empty one, and its end for a success.
    if (purpose === 'scan' && files.length === 0 && !(await ZelDeviceUtils.isWifiConnected())) {
      throw new SourceError('unreachable', '没有连接Wi-Fi');
    }
    // The host's answer holds the whole folder, so there is no next page.
    return { entries: await runGivingWay(mapInSteps(files, toEntry), hurry), next: null };
  }

  explainFailure(error: unknown): string | null {
    if (error instanceof SourceError) return error.message;
    // An answer that could not be read carries no reason, so it gives null just like errors of
    // other kinds.
    return error instanceof ZelDeviceError && error.reason ? `加载失败：${error.reason}` : null;
  }

  async getPreFix(connectionId: string): Promise<string> {
    // A failed lookup ends like a deleted connection, with the "unknown" prefix, because this
    // method must not reject.
    const row = await this.#find(connectionId).catch((error) => {
      logcate(`Error getting ${this.protocol.name} prefix: ${errorText(error)}`);
      return null;
    });
    return keyPrefix(this.type, row && connectionId);
  }

  async open({ thirdPartId }: SourceEntry, { folder }: OpenRequest): Promise<PlayRequest> {
    const row = await this.#find(folder.connectionId);
    if (!row) throw new SourceError('missing', '连接信息不存在');
    // The login goes in unescaped and the slash is put in without a look at the path, unlike in
    // #address. Whether the file is still there is not checked here.
    return { url: `${this.protocol.address(row, (login) => login ?? '')}/${thirdPartId}` };
  }

  async playAddress(file: StoredFile): Promise<string | null> {
    if (!file.path.startsWith(`${this.type}://`)) return null;
    // Stays outside the catch below: a row without a file id or connection rejects with a plain
    // Error, not with a SourceError.
    const address = await this.#addressOf(file);
    // Only a question that failed lands in this catch. An answer of false goes on to the "missing"
    // error, which keeps a lost file apart from a silent server.
    const isThere = await ZelDeviceUtils.isSmbOrNfsFileExits(address).catch((error) => {
      logcate(`${this.protocol.name}: ${errorText(error)}`);
      const reason = error instanceof ZelDeviceError ? error.reason : null;
      throw new SourceError('unreachable', reason ?? errorText(error));
    });
    if (!isThere) throw new SourceError('missing', this.protocol.missingFile);
    return address;
  }

  /** Whether the share itself is there: a server that is off says nothing about its files. */
  async isConnected(connectionId: string): Promise<boolean> {
    try {
      const row = await this.#find(connectionId);
      // Asks for the root path of the share, so a deleted connection, a missing folder and a
      // failed question all come out as false.
      return (
        row !== null &&
        (await ZelDeviceUtils.isSmbOrNfsFileExits(this.#address(row, row.sharePath)))
      );
    } catch (error) {
      logcatd(`${this.protocol.name}: ${errorText(error)}`);
      return false;
    }
  }

  async isGone(file: StoredFile): Promise<boolean> {
    // Failures are passed on, since a server that is off would otherwise make its files look
    // deleted.
    return !(await ZelDeviceUtils.isSmbOrNfsFileExits(await this.#addressOf(file)));
  }

  async #addressOf({ thirdPartId, connectionId }: StoredFile): Promise<string> {
    if (thirdPartId === null) throw new Error('No file of a share');
    const row = await this.#find(connectionId ?? '');
    if (row) return this.#address(row, thirdPartId);
    const { shortName } = this.protocol;
    throw new Error(`${shortName} connection not found for connectionId: ${connectionId}`);
  }

  #address(row: Row, path: string): string {
    // Adds a slash only where the path lacks one: "films/a.mkv" and "/films/a.mkv" give the same
    // address. The path itself is not escaped, so a "#" in a file name stays.
    return this.protocol.address(row, escapeLogin) + (path.startsWith('/') ? '' : '/') + path;
  }

  #find(connectionId: string): Promise<Row | null> {
    return this.protocol.find(this.repository, connectionId);
  }
}

/**
 * A missing type counts as a file, and a missing name or path becomes empty text. Any type other
 * than 7 can be a video or audio by its name, but only 8 or none sets isFile.
 */
function toEntry({ name, path, type, size, timeMs }: ZelFileEntity): ShareEntry {
  const isDirectory = type === FOLDER;
  return {
    id: path ?? '',
    name: name ?? '',
    isDirectory,
    isFile: (type ?? FILE) === FILE,
    isVideo: !isDirectory && FileUtils.isVideoFile(name ?? ''),
    isAudio: !isDirectory && FileUtils.isAudioFile(name ?? ''),
    size: isDirectory ? 0 : (size ?? 0),
    modifiedAt: timeMs ?? 0,
    thirdPartId: path ?? '',
  };
}

/** Signs that would end a login before its time. */
function escapeLogin(text: string | null): string {
  // "p@s;s%:/" becomes "p%40s%3Bs%:/": "%", ":" and "/" are not in the set. The listed signs all
  // have codes from 0x20 to 0x40, so the hex part has two digits without padding.
  return (text ?? '').replace(
    /[@;!? #&=]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
  );
}
