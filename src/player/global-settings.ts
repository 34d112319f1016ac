/*
 * Reads and writes the player settings that the host keeps, over one method channel. Two factories
 * make the functions of the exported object: one turns a method name, a reader and a fallback into
 * a getter, the other a method name and an encoder into a setter. Errors that are not the host's
 * own answer are passed on to the caller in both directions. A refusal by the host makes a getter
 * fail or fall back, depending on its handler, and makes a setter return 0.
 */
import {
  flag,
  integer,
  type Reader,
  type RecordOf,
  real,
  record,
  text,
} from '../base/json-readers';
import { errorText } from '../base/mask-secrets';
import { host } from '../host/current';
import { type HostError, Real } from '../host/host';
import { logcate } from '../host/log';
import { isHostAnswer } from './player-services';

/** How much is skipped at both ends of every film; the lengths are set inside the player. */
export const SkipRecord = record({ isSkipHeadEndOpen: flag, skipHead: integer, skipEnd: integer });
export type SkipRecord = RecordOf<typeof SkipRecord>;

/**
 * The host is looked up at each call, not at import, so the settings object can be built before a
 * host is set.
 */
const channel = () => host().methodChannel('global_settings');

/** An answer of another kind counts as never set. `refused` hears of an error of the host. */
function reading<T>(
  method: string,
  read: Reader<T | null>,
  fallback: T,
  refused: (method: string, error: HostError) => void = fail,
): () => Promise<T> {
  return async () => {
    // Stays undefined when the host refuses and the handler returns.
    let answer: unknown;
    try {
      answer = await channel().invoke(method, {});
    } catch (error) {
      if (!isHostAnswer(error)) throw error;
      // With `fail` this throws and the fallback is not reached; with `note` it goes on below and
      // ends at the fallback.
      refused(method, error);
    }
    try {
      // Only null and undefined give way to the fallback; a stored false, 0 or empty text is kept.
      return read(answer) ?? fallback;
    } catch {
      // The reader threw because the answer has another form, which is treated like a setting
      // without a value.
      return fallback;
    }
  };
}

/**
 * Returns never: a getter that uses this handler rejects, so its caller can tell a refusal from a
 * value that was not set.
 */
function fail(_method: string, { message }: HostError): never {
  throw new Error(`Failed to get GlobalSettingsInfo: ${message}`);
}

/** For what the player can do without. */
function note(method: string, error: HostError): void {
  logcate(`${method} 获取失败: ${errorText(error)}`);
}

/**
 * Unless an encoder is given, the value goes to the host as it is.
 */
function writing<T>(method: string, encode: (value: T) => unknown = (value) => value) {
  return async (value: T): Promise<number> => {
    try {
      const answer = await channel().invoke(method, encode(value));
      // An answer that is not a safe integer becomes 0, the same number that a refusal gives
      // below, so a caller cannot tell the two apart.
      return Number.isSafeInteger(answer) ? (answer as number) : 0;
    } catch (error) {
      if (!isHostAnswer(error)) throw error;
      logcate(`${method} 保存失败: ${errorText(error)}`);
      return 0;
    }
  };
}

const MEBIBYTE = 1024 * 1024;

/**
 * The settings of the host's video player. The host keeps them and its player follows them; here
 * nothing is remembered.
 */
export const GlobalSettings = {
  isDiskCacheOn: reading('isDiskCacheOn', flag, false, note),
  setDiskCacheOn: writing<boolean>('setDiskCacheOn'),
  /** In bytes. */
  getDiskCacheCapacity: reading('getDiskCacheCapacity', integer, 512 * MEBIBYTE, note),
  setDiskCacheCapacity: writing<number>('setDiskCacheCapacity'),

  isSmartSkipHeadEndOn: reading('isSmartSkipHeadEndOn', flag, false, note),
  setSmartSkipHeadEndOn: writing<boolean>('setSmartSkipHeadEndOn'),
  /** Null: never set. Fails when it cannot be read. */
  getGlobalSkipRecord: async (): Promise<SkipRecord | null> => {
    // The default handler is used, so a refusal rejects here, while a missing or unusable answer
    // comes back as empty text.
    const answer = await reading('getGlobalSkipRecord', text, '')();
    // The record travels as JSON text. Text that cannot be parsed or does not fit the record
    // throws to the caller instead of counting as never set.
    return answer === '' ? null : SkipRecord(JSON.parse(answer));
  },
  saveGlobalSkipRecord: writing<SkipRecord>('saveGlobalSkipRecord', SkipRecord.write),

  isDefinitionOriginFirst: reading('isDefinitionOriginFirst', flag, false),
  setDefinitionOriginFirst: writing<boolean>('setDefinitionOriginFirst'),
  getDefPlaySpeed: reading('getDefPlaySpeed', real, 1),
  setDefPlaySpeed: writing<number>('setDefPlaySpeed', (speed) => new Real(speed)),
  isShowNetWifiTips: reading('isShowNetWifiTips', flag, false),
  setShowNetWifiTips: writing<boolean>('setShowNetWifiTips'),

  isShowSpeedBtn: reading('isShowSpeedBtn', flag, false),
  setShowSpeedBtn: writing<boolean>('setShowSpeedBtn'),
  isShowDefinitionBtn: reading('isShowDefinitionBtn', flag, false),
  setShowDefinitionBtn: writing<boolean>('setShowDefinitionBtn'),
  isShowSubtitleBtn: reading('isShowSubtitleBtn', flag, false),
  setShowSubtitleBtn: writing<boolean>('setShowSubtitleBtn'),
  isShowAudioBtn: reading('isShowAudioBtn', flag, false),
  setShowAudioBtn: writing<boolean>('setShowAudioBtn'),
  isShowPlayListBtn: reading('isShowPlayListBtn', flag, false),
  setShowPlayListBtn: writing<boolean>('setShowPlayListBtn'),

  isAutoDownloadOnlineSubtitle: reading('isAutoDownloadOnlineSubtitle', flag, false),
  setAutoDownloadOnlineSubtitle: writing<boolean>('setAutoDownloadOnlineSubtitle'),
  isAutoDownloadOnlineSubtitleTv: reading('isAutoDownloadOnlineSubtitleTv', flag, false),
  setAutoDownloadOnlineSubtitleTv: writing<boolean>('setAutoDownloadOnlineSubtitleTv'),
  /** "zh", "eng", or "" for whatever the player prefers. */
  getDefaultSubtitleFirst: reading('getDefaultSubtitleFirst', text, ''),
  setDefaultSubtitleFirst: writing<string>('setDefaultSubtitleFirst'),
  getDefaultAudioFirst: reading('getDefaultAudioFirst', text, ''),
  setDefaultAudioFirst: writing<string>('setDefaultAudioFirst'),
};
export type GlobalSettings = typeof GlobalSettings;
