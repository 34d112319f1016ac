import { appRouter } from '../app/navigator';
import { LoginRoute, MainRoute } from '../app/routes';
import type { UserInfo, UserInfoResp } from '../backend/user-info';
import { errorText } from '../base/mask-secrets';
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
  services.library.myAllScraperMediaList = await services.savedMedia.getAllSavedMedia(-1);
  const userInfo = await withNickName(data, services);
  services.currentUser.info = userInfo;
  void appRouter.replaceAll(MainRoute({ userInfo }));
}

/** The account's own server knows the latest name. */
async function withNickName(
  user: UserInfo,
  { userApi }: Pick<AccountServices, 'userApi'>,
): Promise<UserInfo> {
  try {
    const { data } = await userApi.requestAccountDetail();
    return data.code === 200 ? { ...user, nickName: data.data?.nickName ?? null } : user;
  } catch (error) {
    console.error(`requestAccountDetail failed: ${errorText(error)}`);
    return user;
  }
}
