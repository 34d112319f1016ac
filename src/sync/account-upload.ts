import { AppUserIdManager, type DriveType, isDriveType } from '../app/app-user-id-manager';
import { isSuccess } from '../backend/envelope';
import type { AccountBody } from '../backend/source-accounts';
import type { VelmoraApiService } from '../backend/velmora-api-service';
import { errorText } from '../base/mask-secrets';
import type { DatabaseRepository } from '../database/database-repository';
import { accountName } from '../database/logins/account-operations';
import { dataOwner } from '../database/user/data-owner';
import { sourceKind } from '../sources/accounts/source-kinds';
import type { Sources } from '../sources/sources';
import type { RestorableAccount } from './account-list';

interface UploadServices {
  readonly repository: DatabaseRepository;
  readonly backend: Pick<VelmoraApiService, 'addResourceLibraryAccount'>;
  readonly sources: Pick<Sources, 'of'>;
}

/** In this order; each is announced in the log. */
const announcements: Record<string, string> = {
  '115': '发现本地115账号，准备上传...',
  aliyun: '发现本地阿里云盘账号，准备上传...',
  baidu: '发现本地百度网盘账号，准备上传...',
  '123': '发现本地123网盘账号，准备上传...',
  guangya: '发现本地光鸭网盘账号，准备上传...',
  samba: '发现本地SMB连接，准备上传: ',
  nfs: '发现本地NFS连接，准备上传: ',
  webdav: '发现本地WebDAV连接，准备上传: ',
  emby: '发现本地Emby连接，准备上传: ',
  jellyfin: '发现本地Jellyfin连接，准备上传: ',
  flybull: '发现本地Flybull连接，准备上传: ',
};

/** Gives the backend what it lacks of the phone's sources, so that the user's other devices get it. */
export async function syncLocalAccountsToServer(
  services: UploadServices,
  listed: readonly RestorableAccount[],
): Promise<void> {
  // The passwords are the owner's, and this may be the account of somebody else.
  if ((await dataOwner.key()) === null) return;
  console.log('开始同步本地账号到服务器...');
  const known = new Set(listed.map(({ type, appUserId }) => accountName(type, appUserId ?? '')));
  try {
    for (const [type, announcement] of Object.entries(announcements)) {
      for (const { name, backup } of await sourceKind(type)!.connected(services.repository)) {
        if (isDriveType(type)) await learnAccount(services, type);
        const account = await backup?.();
        if (!account?.appUserId) continue;
        if (known.has(accountName(type, account.appUserId))) continue;
        console.log(isDriveType(type) ? announcement : announcement + name);
        await uploadLocalAccountToServer(services.backend, account);
      }
    }
    console.log('本地账号同步到服务器完成');
  } catch (error) {
    console.log(`同步本地账号到服务器失败: ${errorText(error)}`);
  }
}

/**
 * The drive may not have said whose login it is when the user signed in. Without that, nothing that is
 * found there reaches his other devices.
 */
async function learnAccount(
  { repository, sources }: UploadServices,
  type: DriveType,
): Promise<void> {
  if (await AppUserIdManager.getAppUserIdByType(type)) return;
  const login = await repository.driveLogin(type).get();
  // To renew it may lead to the sign-in page, for which nobody has asked.
  if (!login || login.updateTime + login.expiresIn * 1000 < Date.now()) return;
  try {
    const account = await sources.of(type).signIn?.fetchAccount();
    if (account) await AppUserIdManager.setAppUserIdByType(type, account.id);
  } catch (error) {
    console.log(`Whose login of ${type}: ${errorText(error)}`);
  }
}

/** The log never sees the configuration, which holds the login. */
export async function uploadLocalAccountToServer(
  backend: UploadServices['backend'],
  account: AccountBody,
): Promise<void> {
  const { type, appUserId, accountName: name } = account;
  console.log(`上传本地账号到服务器: type=${type}, appUserId=${appUserId}, accountName=${name}`);
  try {
    const { data } = await backend.addResourceLibraryAccount(account);
    if (isSuccess(data)) console.log(`本地账号上传成功: ${type} - ${name}`);
    else console.log(`本地账号上传失败: ${data.msg}`);
  } catch (error) {
    console.log(`上传本地账号到服务器失败: ${errorText(error)}`);
  }
}
