import { appRouter } from '../app/navigator';
import type { UserInfoResp } from '../backend/user-info';
import { errorText } from '../base/mask-secrets';
import { isDatabaseDamage } from '../database/file/damage';
import { logcatd } from '../host/log';
import { DatabaseFailureRoute, LoginRoute, MainRoute } from '../routes/routes';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { AccountServices } from './account-services';

/**
 * The common end of every login whose token is stored: the user's session begins, and the main page
 * opens. Nothing of the login stays below it.
 */
export async function loginSuccess(
  { data }: UserInfoResp,
  { sessions }: Pick<AccountServices, 'sessions'>,
): Promise<void> {
  logcatd('loginSuccess');
  if (!data) {
    dialogHost.showToast('登录失败', 'warning');
    void appRouter.popAndPush(LoginRoute());
    return;
  }
  try {
    await sessions.begin(data);
  } catch (error) {
    console.error(`The session did not begin: ${errorText(error)}`);
    if (isDatabaseDamage(error)) return void appRouter.replaceAll(DatabaseFailureRoute());
    dialogHost.showToast('登录失败，请重试', 'warning');
    return void appRouter.replaceAll(LoginRoute());
  }
  void appRouter.replaceAll(MainRoute({ userInfo: data }));
}
