import { AppUserIdManager } from '../../app/app-user-id-manager';
import {
  guangyaTokenResp,
  type RefreshAccountTokenResp,
  type RefreshToken115Data,
} from '../../backend/drive-token-records';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { objectOrNothing } from '../../base/json-readers';
import type { DriveLogin } from '../../database/logins/token-operations';

/** Drives whose logins the backend renews. */
export type RelayedDrive = '115' | '123' | 'guangya';

type TokenOutcome =
  | { readonly type: 'token'; readonly token: Omit<DriveLogin, 'updateTime'> }
  /** The phone does not know which account it is. */
  | { readonly type: 'unknown account' }
  /** The backend did not ask the drive, or the drive has not decided yet. */
  | { readonly type: 'no answer'; readonly code: number | null; readonly text: string }
  /** The drive gives no new login. */
  | { readonly type: 'refused' };

/** Has the backend renew a drive's login. Fails when the backend cannot be reached. */
export async function fetchDriveToken(
  backend: Pick<VelmoraApiService, 'getAccountToken'>,
  type: RelayedDrive,
  signal?: AbortSignal,
): Promise<TokenOutcome> {
  const appUserId = await AppUserIdManager.getAppUserIdByType(type);
  if (!appUserId) return { type: 'unknown account' };
  const { data, response } = await backend.getAccountToken({ type, appUserId }, { signal });
  if (data.code !== 200) return { type: 'no answer', code: data.code, text: data.msg ?? '' };
  if (isTriedLater(data.data)) {
    return { type: 'no answer', code: null, text: data.data?.message ?? '' };
  }
  const token = type === 'guangya' ? bareToken(response.data) : relayedToken(data);
  return token ? { type: 'token', token } : { type: 'refused' };
}

/** Renewed too often; renewal did not work this time; asked too fast. The login may still be good. */
const TRY_LATER = [40140117, 40140121, 406, 429];

function isTriedLater(answer: RefreshAccountTokenResp['data']): boolean {
  return TRY_LATER.includes(answer?.code ?? 0);
}

function relayedToken({ data }: RefreshAccountTokenResp) {
  return data?.state === 1 && data.code === 0 ? wholeToken(data.data) : null;
}

/** This drive's answer is the token itself. */
function bareToken(body: unknown) {
  return wholeToken(objectOrNothing(guangyaTokenResp)((body as { data?: unknown }).data));
}

function wholeToken(answer: RefreshToken115Data | null) {
  if (!answer) return null;
  const { access_token: accessToken, refresh_token: refreshToken, expires_in: expiresIn } = answer;
  const isWhole = accessToken !== null && refreshToken !== null && expiresIn !== null;
  return isWhole ? { accessToken, refreshToken, expiresIn } : null;
}
