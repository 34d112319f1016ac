import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { notImplemented } from '../../src/host/call-link';
import { Real } from '../../src/host/host';
import type { HostServer } from '../service';
import { writeWhole } from '../small-file';
import type { SkipRecord } from './skips';

/** What holds until the user changes it, by the method that reads it. */
const initial = {
  isDiskCacheOn: false,
  getDiskCacheCapacity: 512 * 1024 * 1024,
  getGlobalSkipRecord: { isSkipHeadEndOpen: true, skipHead: null, skipEnd: null } as SkipRecord,
  isSmartSkipHeadEndOn: false,
  isDefinitionOriginFirst: true,
  getDefPlaySpeed: 1,
  isShowNetWifiTips: false,
  isShowSpeedBtn: true,
  isShowDefinitionBtn: true,
  isShowSubtitleBtn: true,
  isShowAudioBtn: true,
  isShowPlayListBtn: true,
  isAutoDownloadOnlineSubtitle: false,
  isAutoDownloadOnlineSubtitleTv: false,
  getDefaultSubtitleFirst: '',
  getDefaultAudioFirst: '',
  /** The quality that the user chose last in the player; 100 is the file itself. At first 1080P. */
  definition: 4,
};
export type PlayerValues = typeof initial;

/** The player's settings, which the app reads and writes and the player follows. */
export class PlayerSettings {
  readonly #file: string;
  /** Only what the user has changed: all else follows the player. */
  #changed: Partial<PlayerValues>;

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'player-settings.json');
    this.#changed = this.#read();
  }

  get<Name extends keyof PlayerValues>(name: Name): PlayerValues[Name] {
    return { ...initial, ...this.#changed }[name];
  }

  set<Name extends keyof PlayerValues>(name: Name, value: PlayerValues[Name]): void {
    this.#changed = { ...this.#changed, [name]: value };
    writeWhole(this.#file, JSON.stringify(this.#changed));
  }

  #read(): Partial<PlayerValues> {
    try {
      return JSON.parse(readFileSync(this.#file, 'utf8'));
    } catch {
      return {}; // nobody has set anything yet
    }
  }
}

/** "isDiskCacheOn" is written by "setDiskCacheOn", "getDefPlaySpeed" by "setDefPlaySpeed". */
const writers = new Map(
  Object.keys(initial).map((name) => [
    name === 'getGlobalSkipRecord' ? 'saveGlobalSkipRecord' : name.replace(/^(is|get)/, 'set'),
    name as keyof PlayerValues,
  ]),
);

export function servePlayerSettings(server: HostServer): PlayerSettings {
  const settings = new PlayerSettings(server.dataFolder);
  server.handle('global_settings', (method, args) => {
    const written = writers.get(method);
    if (written && written !== 'definition') {
      settings.set(written, args as never);
      return 1;
    }
    if (!Object.hasOwn(initial, method) || method === 'definition') throw notImplemented(method);
    const value = settings.get(method as keyof PlayerValues);
    if (method === 'getDefPlaySpeed') return new Real(Number(value));
    return method === 'getGlobalSkipRecord' ? JSON.stringify(value) : value;
  });
  server.handle('velmora_player', (method) => {
    if (method !== 'getDefDefinition') throw notImplemented(method);
    return String(settings.get('definition'));
  });
  return settings;
}
