import { AppUserIdManager, type DriveType } from '../../app/app-user-id-manager';
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { answerOf, type HttpAnswer } from '../../base/http/http-client';
import type { TokenRules } from '../../base/http/token-renewal';
import { inBackground } from '../../base/in-background';
import { isJsonObject, toJsonText } from '../../base/json';
import { lenientInteger, type RecordOf, record, text } from '../../base/json-readers';
import { errorText } from '../../base/mask-secrets';
import { rest } from '../../base/rest';
import type { DatabaseRepository } from '../../database/database-repository';
import type { DriveLogin } from '../../database/logins/token-operations';
import { dataOwner } from '../../database/user/data-owner';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { SourceError } from '../source-driver';
import { fetchLoginCopy } from './login-copy';

/** So long another phone may need to tell the backend of its renewal, in milliseconds. */
const BEFORE_SECOND_LOOK = 2000;

/** What a drive's login server answers: a new login, or why there is none. */
export const directToken = record({
  access_token: text,
  refresh_token: text,
  expires_in: lenientInteger,
});
type DirectToken = RecordOf<typeof directToken>;

export interface RenewalForm {
  readonly grant_type: 'refresh_token';
  readonly refresh_token: string;
  readonly client_id: string;
  readonly client_secret: string;
}

type RenewedLogin = Omit<DriveLogin, 'updateTime'>;
type RenewableLogin = Pick<DriveLogin, 'refreshToken'>;

interface DirectLogin extends Pick<TokenRules<DriveLogin>, 'sign' | 'isExpired'> {
  readonly type: DriveType;
  /** The app at this drive. */
  readonly client: Pick<RenewalForm, 'client_id' | 'client_secret'>;
  askToken(form: RenewalForm): Promise<{ readonly data: DirectToken }>;
  /** In seconds, where the drive does not say it. */
  readonly lifetime: number;
  /** Said once when the drive gives no new login. */
  readonly refused: string;
  /** The drive no longer takes this login: a renewal would be in vain. */
  isOver?(answer: HttpAnswer): boolean;
}

interface Services {
  readonly repository: Pick<
    DatabaseRepository,
    'driveLogin' | 'shareAccount' | 'shareAccountLater'
  >;
  readonly backend: Pick<VelmoraApiService, 'getUserInfo'>;
}

/**
 * A login that the drive itself renews. What it refuses to renew is forgotten, and the user hears of
 * it once; a server that is down ends no login.
 */
export function directLoginRules(
  { type, client, askToken, lifetime, refused, isOver, sign, isExpired }: DirectLogin,
  { repository, backend }: Services,
): TokenRules<DriveLogin> {
  const stored = repository.driveLogin(type);
  /** The access token that was taken over from another phone, until it is renewed here. */
  let borrowed: string | null = null;

  const isStored = async ({ accessToken }: Pick<DriveLogin, 'accessToken'>) =>
    (await stored.get())?.accessToken === accessToken;

  /** Null when the drive refuses: the refresh token has been used, or the user has ended the login. */
  async function ask({ refreshToken }: RenewableLogin): Promise<RenewedLogin | null> {
    const form = { grant_type: 'refresh_token', refresh_token: refreshToken, ...client } as const;
    let token: DirectToken;
    try {
      token = (await askToken(form)).data;
    } catch (error) {
      const answer = answerOf(error);
      if (!answer || !isRefusal(answer)) tryLater(error);
      token = directToken(answer.data);
    }
    const { access_token: accessToken, refresh_token, expires_in } = token;
    if (!accessToken) return null;
    const expiresIn = expires_in ?? lifetime;
    return { accessToken, refreshToken: refresh_token ?? refreshToken, expiresIn };
  }

  /**
   * A refresh token works once, and another phone of the user may have been the first, also just now.
   * Fails when the backend does not say: there may be such a login.
   */
  async function findNewerCopy(old: DriveLogin): Promise<RenewedLogin | null> {
    const look = async () => {
      const copy = await fetchLoginCopy(backend, type).catch(tryLater);
      return copy?.refreshToken === old.refreshToken ? null : copy;
    };
    return (await look()) ?? rest(BEFORE_SECOND_LOOK).then(look);
  }

  /** The user may have signed in again meanwhile. */
  async function forget(old: DriveLogin): Promise<false> {
    if (await isStored(old)) await stored.delete();
    return false;
  }

  /** The user's other devices need the new login, too: the old one has ended with it. */
  async function tellBackend(token: RenewedLogin): Promise<void> {
    const { accessToken, refreshToken, expiresIn } = token;
    const appUserId = await AppUserIdManager.getAppUserIdByType(type);
    if (!appUserId) return;
    if (!(await mayShare())) return repository.shareAccountLater(type, appUserId);
    const login = { access_token: accessToken, refresh_token: refreshToken, expires_in: expiresIn };
    repository.shareAccount({ configInfo: toJsonText(login), type, appUserId }, { isEdit: true });
  }

  /** An account that may be of somebody else gets no login of a drive that it does not have. */
  async function mayShare(): Promise<boolean> {
    if ((await dataOwner.key()) !== null) return true;
    return (await fetchLoginCopy(backend, type).catch(() => null)) !== null;
  }

  return {
    name: `${type}_token`,
    read: () => stored.get(),
    sign,
    isExpired,
    isBorrowed: (accessToken) => accessToken === borrowed,
    log: (line) => console.log(line),
    async renew(old, answer) {
      const isEnded = isOver?.(answer) ?? false;
      const own = isEnded ? null : await ask(old);
      // Used as it is: to renew it would end it on the other phone.
      const token = own ?? (await findNewerCopy(old));
      if (!token) {
        if (!isEnded) dialogHost.showToast(refused, 'warning');
        return forget(old);
      }
      borrowed = own ? null : token.accessToken;
      await stored.renew(old, token);
      if (own && (await isStored(own))) inBackground(tellBackend(own));
      return true;
    },
  };
}

/** The login may still be good. */
function tryLater(error: unknown): never {
  throw new SourceError('unreachable', `登录暂时无法更新: ${errorText(error)}`);
}

/** Not so when the server is down, or asked too often. */
function isRefusal({ status, data }: HttpAnswer): boolean {
  return status >= 400 && status < 500 && status !== 408 && status !== 429 && isJsonObject(data);
}
