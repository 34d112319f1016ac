import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { from, lenientInteger, record, text } from '../../base/json-readers';
import type { DriveLogin } from '../../database/logins/token-operations';

/** What the backend keeps of a drive's login, for the user's other devices. */
export const loginCopy = record({
  accessToken: from('access_token', text),
  refreshToken: from('refresh_token', text),
  expiresIn: from('expires_in', lenientInteger),
});

/** The latest login that one of the user's devices has told; null when there is none. */
export async function fetchLoginCopy(
  backend: Pick<VelmoraApiService, 'getUserInfo'>,
  type: DriveType,
): Promise<Omit<DriveLogin, 'updateTime'> | null> {
  const appUserId = await AppUserIdManager.getAppUserIdByType(type);
  const { data: answer } = await backend.getUserInfo();
  const copies = (answer.data?.accounts ?? [])
    .filter((kind) => kind.type?.toLowerCase() === type)
    .flatMap(({ accountInfoList }) => accountInfoList ?? []);
  const own = copies.find((copy) => copy.appUserId === appUserId);
  if (!own?.configInfo) return null;
  const { accessToken, refreshToken, expiresIn } = loginCopy(JSON.parse(own.configInfo));
  if (!accessToken || !refreshToken) return null;
  return { accessToken, refreshToken, expiresIn: expiresIn ?? 0 };
}
