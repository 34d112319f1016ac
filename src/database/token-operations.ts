import type { DatabaseContext } from './database-context';

/** A drive's login that was not renewed for a year is of no use any more. */
const LIFETIME = 365 * 86_400_000;

type SaveToken = (accessToken: string, refreshToken: string, expiresIn: number) => Promise<void>;

interface DriveLogin {
  accessToken: string;
  refreshToken: string;
  expiresIn: number;
  updateTime: number;
}

interface StoredLogin<T> {
  getToken(): Promise<T | null>;
  deleteAll(): Promise<void>;
}

/**
 * The logins of the account and of the cloud drives. A read right after a save sees what was saved,
 * also when nobody waited for the save.
 */
export function tokenOperations({ database, now, log }: DatabaseContext) {
  async function unexpired<T extends { updateTime: number }>(
    name: string,
    tokens: StoredLogin<T>,
  ): Promise<T | null> {
    const row = await tokens.getToken();
    if (!row || now() < row.updateTime + LIFETIME) return row;
    log(`${name} refresh token has expired, deleting from database`);
    await tokens.deleteAll();
    return null;
  }

  /** `id` is null where the database assigns it. */
  const saving =
    <I>(tokens: { replaceToken(row: { id: I } & DriveLogin): Promise<void> }, id: I): SaveToken =>
    (accessToken, refreshToken, expiresIn) =>
      tokens.replaceToken({ id, accessToken, refreshToken, expiresIn, updateTime: now() });

  const account = database.tokenDao;
  const drive115 = database.refreshToken115Dao;
  const drive123 = database.refreshToken123Dao;
  const guangya = database.refreshTokenGuangyaDao;
  const aliyun = database.refreshTokenAliyunDao;
  const baidu = database.refreshTokenBaiduDao;

  return {
    getToken: () => account.getToken(),
    saveToken: ((accessToken, refreshToken, expiresIn) =>
      account.replaceToken({ id: 1, accessToken, refreshToken, expiresIn })) as SaveToken,
    deleteToken: () => account.deleteAll(),

    get115Token: () => unexpired('115', drive115),
    save115Token: saving(drive115, 1),
    delete115Token: () => drive115.deleteAll(),

    get123Token: () => unexpired('123', drive123),
    save123Token: saving(drive123, 1),
    delete123Token: () => drive123.deleteAll(),

    getGuangyaToken: () => unexpired('Guangya', guangya),
    saveGuangyaToken: saving(guangya, 1),
    deleteGuangyaToken: () => guangya.deleteAll(),

    getAliyunToken: () => aliyun.getToken(),
    saveAliyunToken: saving(aliyun, null),
    deleteAliyunToken: () => aliyun.deleteAll(),

    getBaiduToken: () => baidu.getToken(),
    saveBaiduToken: saving(baidu, null),
    deleteBaiduToken: () => baidu.deleteAll(),
  };
}
