import { host } from '../host/current';

const DRIVES = ['115', '123', 'guangya', 'baidu', 'aliyun'] as const;
export type DriveType = (typeof DRIVES)[number];

/** The five cloud drives: their accounts are told apart by the drive's user id, not by a connection. */
export function isDriveType(type: string | null | undefined): type is DriveType {
  return (DRIVES as readonly string[]).includes(type ?? '');
}

const ACCOUNT_VERSION = 'account_appUserId';
const HISTORY_VERSION = 'history_maxVersion';
const SYNC_TIME = 'sync_last_time_';
/** How far a source's list was read stands under the id of its account alone. */
const BARE_ID = /^(?=.*\d)[0-9a-z-]{4,}$/i;

const read = <T>(key: string) => host().preferences.get<T>(key);
const write = (key: string, value: string | number) => host().preferences.set(key, value);

const ownerKey = (type: DriveType) => `${type}_owner`;

function userIdKey(type: string): string | null {
  const drive = type.toLowerCase();
  return isDriveType(drive) ? `${drive}_appUserId` : null;
}

/** A drive has one account at a time; the other sources are told apart by their connection. */
function syncTimeKey(type: string, appUserId: string): string {
  return isDriveType(type) ? SYNC_TIME + type : `${SYNC_TIME}${type}_${appUserId}`;
}

/**
 * Small facts about each source, kept in the preferences: the backend's id of each drive account,
 * how far the lists of the server were read, and the sort choice of each file browser.
 */
export const AppUserIdManager = {
  get115AppUserId: () => read<string>('115_appUserId'),
  getBaiduAppUserId: () => read<string>('baidu_appUserId'),
  getAliyunAppUserId: () => read<string>('aliyun_appUserId'),
  get123AppUserId: () => read<string>('123_appUserId'),
  getGuangyaAppUserId: () => read<string>('guangya_appUserId'),

  set115AppUserId: (id: string) => AppUserIdManager.setAppUserIdByType('115', id),
  setBaiduAppUserId: (id: string) => AppUserIdManager.setAppUserIdByType('baidu', id),
  setAliyunAppUserId: (id: string) => AppUserIdManager.setAppUserIdByType('aliyun', id),
  set123AppUserId: (id: string) => AppUserIdManager.setAppUserIdByType('123', id),
  setGuangyaAppUserId: (id: string) => AppUserIdManager.setAppUserIdByType('guangya', id),

  async getAppUserIdByType(type: string): Promise<string | null> {
    const key = userIdKey(type);
    return key ? read<string>(key) : null;
  },

  async setAppUserIdByType(type: DriveType, id: string): Promise<void> {
    const last = await this.getDriveOwner(type);
    await write(`${type}_appUserId`, id);
    const since = last ? Date.now() : 0;
    if (last?.id !== id) await host().preferences.set(ownerKey(type), { id, since });
  },

  /** Whose files of a drive the library holds. Older rows may belong to the account before. */
  async getDriveOwner(type: DriveType): Promise<{ id: string; since: number } | null> {
    const owner = await read<{ id: string; since: number }>(ownerKey(type));
    if (owner) return owner;
    const id = await read<string>(`${type}_appUserId`);
    return id === null ? null : { id, since: 0 };
  },

  async clearAppUserIdByType(type: string): Promise<void> {
    const key = userIdKey(type);
    if (key) await host().preferences.remove(key);
  },

  /** Forgets the accounts at log-out, but for those of `kept` drives; sync times and sort choices stay. */
  async clearAllAppUserIds(kept: ReadonlySet<string> = new Set()): Promise<void> {
    const drives = DRIVES.filter((drive) => !kept.has(drive));
    const keys = ['main_appUserId', ACCOUNT_VERSION, HISTORY_VERSION];
    keys.push(...drives.flatMap((drive) => [`${drive}_appUserId`, ownerKey(drive)]));
    // Asked for at once: ids that a new login stores a moment later must not be removed.
    await Promise.all(keys.map((key) => host().preferences.remove(key)));
  },

  /** Somebody else has logged in: the lists of his servers are read from their beginning. */
  async forgetAccounts(): Promise<void> {
    await this.clearAllAppUserIds();
    const keys = await host().preferences.keys();
    const stale = keys.filter((key) => key.startsWith(SYNC_TIME) || BARE_ID.test(key));
    await Promise.all(stale.map((key) => host().preferences.remove(key)));
  },

  getHistoryMaxVersion: () => read<number>(HISTORY_VERSION),
  setHistoryMaxVersion: (version: number) => write(HISTORY_VERSION, version),
  getAccountMaxVersion: () => read<number>(ACCOUNT_VERSION),
  setAccountMaxVersion: (version: number) => write(ACCOUNT_VERSION, version),

  /** How far the scan results of one source were read; the key is its user id or connection id. */
  getLastMaxVersion: (key: string) => read<number>(key),
  setLastMaxVersion: (key: string, version: number) => write(key, version),

  getLastSyncTime: (type: string, appUserId: string) => read<number>(syncTimeKey(type, appUserId)),
  setLastSyncTime: (type: string, appUserId: string) =>
    write(syncTimeKey(type, appUserId), Date.now()),

  async isFirstSyncToday(type: string, appUserId: string): Promise<boolean> {
    const last = await read<number>(syncTimeKey(type, appUserId));
    return last === null || new Date(last).toDateString() !== new Date().toDateString();
  },

  getSortField: (prefix: string) => read<string>(`${prefix}_sort_field`),
  setSortField: (prefix: string, field: string) => write(`${prefix}_sort_field`, field),
  getSortOrder: (prefix: string) => read<string>(`${prefix}_sort_order`),
  setSortOrder: (prefix: string, order: string) => write(`${prefix}_sort_order`, order),
};
