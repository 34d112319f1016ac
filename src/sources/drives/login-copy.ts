import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import { checkSuccess } from '../../backend/envelope';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { from, lenientInteger, record, text } from '../../base/json-readers';
import type { DriveLogin } from '../../database/logins/token-operations';

/** What the backend keeps of a drive's login, for the user's other devices. */
export const loginCopy = record({
  accessToken: from('access_token', text),
  refreshToken: from('refresh_token', text),
  expiresIn: from('expires_in', lenientInteger),
});

/**
 * The latest login that one of the user's devices has told; null when there is none. Fails when the
 * backend does not say.
 */
export async function fetchLoginCopy(
  backend: Pick<VelmoraApiService, 'getUserInfo'>,
  type: DriveType,
): Promise<Omit<DriveLogin, 'updateTime'> | null> {
  const appUserId = await AppUserIdManager.getAppUserIdByType(type);
  const { data: answer } = await backend.getUserInfo();
  if (!answer.data?.accounts?.length) checkSuccess(answer, `code: ${answer.code}`);
  const copies = (answer.data?.accounts ?? [])
    .filter((kind) => kind.type?.toLowerCase() === type)
    .flatMap(({ accountInfoList }) => accountInfoList ?? []);
  const own = copies.find((copy) => copy.appUserId === appUserId);
  return own?.configInfo ? readCopy(own.configInfo) : null;
}

/** One that cannot be read is none: another look would bring the same. */
function readCopy(configInfo: string): Omit<DriveLogin, 'updateTime'> | null {
  try {
    const { accessToken, refreshToken, expiresIn } = loginCopy(JSON.parse(configInfo));
    if (!accessToken || !refreshToken) return null;
    return { accessToken, refreshToken, expiresIn: expiresIn ?? 0 };
  } catch {
    return null;
  }
}
