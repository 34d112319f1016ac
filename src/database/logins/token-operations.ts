import type { DriveType } from '../../app/app-user-id-manager';
import type { DatabaseContext } from '../database-context';

/** A drive's login that was not renewed for a year is of no use any more. */
const LIFETIME = 365 * 86_400_000;

type SaveToken = (accessToken: string, refreshToken: string, expiresIn: number) => Promise<void>;

export interface DriveLogin {
  accessToken: string;
  refreshToken: string;
  expiresIn: number;
  /** When it was saved. */
  updateTime: number;
}

/** The login of one cloud drive. A read right after a save sees what was saved. */
interface DriveLoginStore<Login extends DriveLogin = DriveLogin> {
  get(): Promise<Login | null>;
  save: SaveToken;
  /** Over the login that was read, unless the user has removed or replaced it since. */
  renew(
    old: DriveLogin,
    token: Pick<DriveLogin, 'accessToken' | 'refreshToken' | 'expiresIn'>,
  ): Promise<void>;
  delete(): Promise<void>;
}

interface Tokens<Row extends DriveLogin> {
  getToken(): Promise<Row | null>;
  replaceToken(row: Row): Promise<void>;
  renewToken(old: Row, renewed: Partial<DriveLogin>): Promise<void>;
  deleteAll(): Promise<void>;
}

/** The logins of the account and of the cloud drives. */
export function tokenOperations({ database, now, log, mirror }: DatabaseContext) {
  /** `expiringAs`: the drive's name in the log, where a login ends after a year. */
  function store<Row extends DriveLogin & { id: unknown }>(
    tokens: Tokens<Row>,
    id: Row['id'],
    expiringAs?: string,
  ): DriveLoginStore<Row> {
    return {
      async get() {
        const row = await tokens.getToken();
        if (!row || !expiringAs || now() < row.updateTime + LIFETIME) return row;
        log(`${expiringAs} refresh token has expired, deleting from database`);
        await tokens.deleteAll();
        return null;
      },
      save: (accessToken, refreshToken, expiresIn) =>
        tokens.replaceToken({
          id,
          accessToken,
          refreshToken,
          expiresIn,
          updateTime: now(),
        } as Row),
      renew: (old, token) => tokens.renewToken(old as Row, { ...token, updateTime: now() }),
      delete: () => tokens.deleteAll(),
    };
  }

  const account = database.tokenDao;
  const drives = {
    '115': store(database.refreshToken115Dao, 1, '115'),
    '123': store(database.refreshToken123Dao, 1, '123'),
    guangya: store(database.refreshTokenGuangyaDao, 1, 'Guangya'),
    // The database assigns the id.
    aliyun: store(database.refreshTokenAliyunDao, null),
    baidu: store(database.refreshTokenBaiduDao, null),
  } satisfies Record<DriveType, unknown>;

  return {
    getToken: () => account.getToken(),
    saveToken: ((accessToken, refreshToken, expiresIn) =>
      account.replaceToken({ id: 1, accessToken, refreshToken, expiresIn })) as SaveToken,
    deleteToken: () => account.deleteAll(),

    driveLogin: (type: DriveType): DriveLoginStore => drives[type],

    /** Drops the server's copies of a drive's accounts. */
    dropDriveAccounts: (type: DriveType) => mirror.deleteResourceLibraryAccountByType(type),
    /** The same for one account. Answers whether the server did it. */
    dropAccount: (type: string, appUserId: string) =>
      mirror.deleteResourceLibraryAccount(appUserId, type),

    get115Token: drives['115'].get,
    save115Token: drives['115'].save,
    delete115Token: drives['115'].delete,
    get123Token: drives['123'].get,
    save123Token: drives['123'].save,
    delete123Token: drives['123'].delete,
    getGuangyaToken: drives.guangya.get,
    saveGuangyaToken: drives.guangya.save,
    deleteGuangyaToken: drives.guangya.delete,
    getAliyunToken: drives.aliyun.get,
    saveAliyunToken: drives.aliyun.save,
    deleteAliyunToken: drives.aliyun.delete,
    getBaiduToken: drives.baidu.get,
    saveBaiduToken: drives.baidu.save,
    deleteBaiduToken: drives.baidu.delete,
  };
}
