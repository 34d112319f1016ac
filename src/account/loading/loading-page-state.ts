import { appRouter } from '../../app/navigator';
import { newOneKeyLoginRequestBody } from '../../backend/account-records';
import { errorText } from '../../base/mask-secrets';
import { NetworkUtils } from '../../base/network-utils';
import { isDatabaseDamage } from '../../database/file/damage';
import { dataOwner } from '../../database/user/data-owner';
import { host } from '../../host/current';
import { logcatd } from '../../host/log';
import { DatabaseFailureRoute, DownloadManagementRoute, LoginRoute } from '../../routes/routes';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import type { AccountServices } from '../account-services';
import { showLoginDialog } from '../consent/web-dialog';
import { loginSuccess } from '../login-success';
import { whoLoggedIn } from '../new-login';

const AGREED = 'has_agreed_to_privacy';

type LoadingServices = Pick<
  AccountServices,
  'tokens' | 'userOf' | 'userApi' | 'mediaApi' | 'devices' | 'sessions' | 'player'
>;

/** Decides where a user goes who opens the app. Every way ends on another page. */
export class LoadingPageState {
  #hasAgreed = false;

  constructor(private readonly services: LoadingServices) {}

  async start(): Promise<void> {
    if (await hasAgreedBefore()) await this.#checkLogin();
    else showLoginDialog(leaveApp, () => void this.#agree());
  }

  async #agree(): Promise<void> {
    if (this.#hasAgreed) return;
    this.#hasAgreed = true;
    try {
      await host().preferences.set(AGREED, true);
    } catch (error) {
      // The next start asks again.
      console.error(errorText(error));
    }
    dialogHost.dismiss();
    await this.#checkLogin();
  }

  async #checkLogin(): Promise<void> {
    if (await NetworkUtils.isOffline()) return openDownloads();
    try {
      if ((await this.services.tokens.getToken()) && (await this.#enterWithToken())) return;
    } catch (error) {
      console.error(`checkLogin failed: ${errorText(error)}`);
      // A login cannot help, and would end as it began.
      if (isDatabaseDamage(error)) return void appRouter.replaceAll(DatabaseFailureRoute());
    }
    await this.#startOneClick();
  }

  /** False when the backend does not know the stored token any more. */
  async #enterWithToken(): Promise<boolean> {
    const { tokens, mediaApi, devices } = this.services;
    const { data } = await mediaApi.getUserInfo();
    logcatd(`token: ${data.code}`);
    if (data.code !== 200) return false;
    if (await devices.isCurrentDeviceRemoved()) {
      await dataOwner.leave();
      await tokens.deleteToken();
      openLogin('该设备登录记录已被移除，请重新登录');
    } else {
      await loginSuccess(data, null, this.services);
    }
    return true;
  }

  async #startOneClick(): Promise<void> {
    if (await NetworkUtils.isOffline()) return openDownloads();
    try {
      const token = await this.services.player.startOneKeyLoginToken();
      if (!token || token === 'user_switch') openLogin();
      else await this.#loginByOneClick(token);
    } catch (error) {
      console.error(`oneClickLogin failed: ${errorText(error)}`);
      openLogin('登录失败，请重试');
    }
  }

  async #loginByOneClick(token: string): Promise<void> {
    const { data, response } = await this.services.userApi.oneClickLogin(
      newOneKeyLoginRequestBody(token),
    );
    if (response.status !== 200 || !data.data) return openLogin(data.msg || '登录失败');
    const { accessToken, phone } = data.data;
    if (accessToken === null || phone === null) throw new Error('The login is not complete');
    const { user, login } = await whoLoggedIn(data.data, this.services);
    if (user.code === 200) await loginSuccess(user, login, this.services);
    else openLogin();
  }
}

/** Preferences that cannot be read must not keep anybody out. */
async function hasAgreedBefore(): Promise<boolean> {
  try {
    return (await host().preferences.get(AGREED)) === true;
  } catch (error) {
    console.error(errorText(error));
    return true;
  }
}

function leaveApp(): void {
  void host().app.exit();
}

function openDownloads(): void {
  dialogHost.showToast('当前无网络，可观看已下载内容', 'notice');
  void appRouter.replaceAll(DownloadManagementRoute());
}

function openLogin(reason?: string): void {
  if (reason) dialogHost.showToast(reason, 'warning');
  void appRouter.replaceAll(LoginRoute());
}
