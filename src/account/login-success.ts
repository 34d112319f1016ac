import { appRouter } from '../app/navigator';
import { DatabaseFailureRoute, LoginRoute, MainRoute } from '../app/routes';
import type { UserInfoResp } from '../backend/user-info';
import { inBackground } from '../base/in-background';
import { errorText } from '../base/mask-secrets';
import { isDatabaseDamage } from '../database/damage';
import { logcatd } from '../host/log';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { AccountServices } from './account-services';

type LoginSuccessServices = Pick<
  AccountServices,
  'currentUser' | 'savedMedia' | 'library' | 'userApi'
>;

/**
 * The common end of every login whose token is stored: keeps the user and the library in memory and
 * opens the main page. Nothing of the login stays below it.
 */
export async function loginSuccess(
  { data }: UserInfoResp,
  services: LoginSuccessServices,
): Promise<void> {
  logcatd('loginSuccess');
  if (!data) {
    dialogHost.showToast('登录失败', 'warning');
    void appRouter.popAndPush(LoginRoute());
    return;
  }
  services.currentUser.info = data;
  try {
    services.library.myAllScraperMediaList = await services.savedMedia.getAllSavedMedia(-1);
  } catch (error) {
    if (!isDatabaseDamage(error)) throw error;
    console.error(`The library cannot be read: ${errorText(error)}`);
    void appRouter.replaceAll(DatabaseFailureRoute());
    return;
  }
  inBackground(loadNickName(services));
  void appRouter.replaceAll(MainRoute({ userInfo: data }));
}

/** The account's own server knows the latest name. It may be slow, and nobody waits for a name. */
async function loadNickName({ currentUser, userApi }: LoginSuccessServices): Promise<void> {
  const user = currentUser.info;
  const { data } = await userApi.requestAccountDetail();
  if (!user || data.code !== 200 || currentUser.info !== user) return;
  currentUser.info = { ...user, nickName: data.data?.nickName ?? null };
}
