import { hurry, runGivingWay } from '../../base/give-way';
import { isJsonObject } from '../../base/json';
import { integer, text } from '../../base/json-readers';
import { maskSecrets } from '../../base/mask-secrets';
import { mapInSteps } from '../../base/steps';
import { host } from '../../host/current';
import { HostError } from '../../host/host';

/** An entry of a folder on an SMB or NFS share. `path` names it to the host; type 7 is a folder. */
export interface ZelFileEntity {
  readonly name: string | null;
  readonly path: string | null;
  readonly type: number | null;
  readonly size: number | null;
  readonly timeMs: number | null;
}

export interface SmbPlace {
  readonly ip: string;
  readonly domain: string;
  readonly username: string;
  readonly password: string;
}

/** The host could not do what it was asked for. Users see `String(error)` within a page's own text. */
export class ZelDeviceError extends Error {
  constructor(
    message: string,
    /** The host's own words for users; null when it sent something else than an answer. */
    readonly reason: string | null = null,
    /** The host's, such as "missing". */
    readonly code: string | null = null,
  ) {
    super(message);
    this.name = 'Exception';
  }
}

const SMB = 'Failed to get SMB shares: ';
const NFS_SHARES = 'Failed to get NFS shares: ';
const NFS_FILES = 'Failed to get Nfs shares: ';
const EXISTS = 'Failed to get isSmbOrNfsFileExits: ';

/** SMB and NFS shares, which the host reads for the app. Nothing is kept between two calls. */
export const ZelDeviceUtils = {
  /** Never fails. */
  async isWifiConnected(): Promise<boolean> {
    try {
      return (await channel().invoke('isWifiConnected')) === true;
    } catch (error) {
      console.debug('isWifiConnected: ', error);
      return false;
    }
  },

  /** Names of the shares that this login may see. */
  getZelSmbShareFolders: (place: SmbPlace) => askForTexts('getZelSmbShareFolders', place, SMB),
  getZelNfsShareFolders: (ip: string) => askForTexts('getZelNfsShareFolders', { ip }, NFS_SHARES),

  /** What lies in a folder; without Wi-Fi nothing does. */
  getZelSmbFileList: (place: SmbPlace, dirPath: string) =>
    onWifi(() => listFolder('getZelSmbFileList', { ...place, dirPath }, SMB)),
  getZelNfsFileList: (ip: string, dirPath: string) =>
    onWifi(() => listFolder('getZelNfsFileList', { ip, dirPath }, NFS_FILES)),

  /** The same for the episodes of a series, over any network. */
  getZelSmbFileListForEpisode: (place: SmbPlace, dirPath: string) =>
    listFolder('getZelSmbFileListForEpisode', { ...place, dirPath }, SMB),
  getZelNfsFileListForEpisode: (ip: string, dirPath: string) =>
    listFolder('getZelNfsFileListForEpisode', { ip, dirPath }, NFS_FILES),

  /** Whether there is a file or folder at an smb:// or nfs:// address. */
  async isSmbOrNfsFileExits(zelFilePath: string): Promise<boolean> {
    const answer = await ask('isSmbOrNfsFileExits', { zelFilePath }, EXISTS);
    console.debug('isSmbOrNfsFileExits: ', answer);
    return typeof answer === 'boolean' ? answer : refuseAnswer();
  },
};

function channel() {
  return host().methodChannel('zel_device');
}

async function ask(method: string, args: object, failure: string): Promise<unknown> {
  try {
    return await channel().invoke(method, args);
  } catch (error) {
    if (!(error instanceof HostError)) throw error;
    const reason = maskSecrets(error.message || 'null');
    console.debug(`${method}: ${reason}`);
    throw new ZelDeviceError(failure + reason, reason, error.code);
  }
}

async function askForTexts(method: string, args: object, failure: string): Promise<string[]> {
  const answer = await ask(method, args, failure);
  return Array.isArray(answer) ? answer.map(readText) : refuseAnswer();
}

async function listFolder(method: string, args: object, failure: string) {
  return parseFileList(await askForTexts(method, args, failure));
}

async function onWifi(list: () => Promise<ZelFileEntity[]>): Promise<ZelFileEntity[]> {
  return (await ZelDeviceUtils.isWifiConnected()) ? list() : [];
}

function parseFileList(texts: readonly string[]): Promise<ZelFileEntity[]> {
  return runGivingWay(mapInSteps(texts, parseFile), hurry);
}

function parseFile(json: string): ZelFileEntity {
  const value: unknown = JSON.parse(json);
  if (!isJsonObject(value)) return refuseAnswer();
  // Field by field: a folder may hold tens of thousands.
  return {
    name: text(value.name),
    path: text(value.path),
    type: integer(value.type),
    size: integer(value.size),
    timeMs: integer(value.timeMs),
  };
}

function readText(value: unknown): string {
  return typeof value === 'string' ? value : refuseAnswer();
}

function refuseAnswer(): never {
  throw new ZelDeviceError('Invalid response type from native');
}
