import type { RefreshTokenInfo } from '../backend/account-records';
import { HeldLogin } from '../backend/held-login';
import type { UserInfoResp } from '../backend/user-info';
import { dataOwner } from '../database/user/data-owner';
import type { AccountServices } from './account-services';

interface LoggedIn {
  readonly user: UserInfoResp;
  readonly login: HeldLogin;
}

/**
 * Asks whose login was granted. It is held, not stored: the phone may have the login of somebody else,
 * who would lose his.
 */
export async function whoLoggedIn(
  granted: RefreshTokenInfo,
  { tokens, userOf }: Pick<AccountServices, 'tokens' | 'userOf'>,
): Promise<LoggedIn> {
  const login = new HeldLogin(granted);
  let isKnown = false;
  try {
    const user = await userOf(login);
    isKnown = user.code === 200;
    return { user, login };
  } finally {
    // An SMS code counts once. With the login that it gave, the next start can ask again.
    if (!isKnown && !(await tokens.getToken())) {
      await dataOwner.doubt();
      await login.storeIn(tokens);
    }
  }
}
