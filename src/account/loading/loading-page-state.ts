import { appRouter } from '../../app/navigator';
import { newOneKeyLoginRequestBody } from '../../backend/account-records';
import { inTime } from '../../base/in-time';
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

const FAILED = '登录失败，请重试';

/** Decides where a user goes who opens the app. Every way ends on another page. */
export class LoadingPageState {
  #hasAgreed = false;
  /** So long all answers of the backend together may still take, in milliseconds. */
  #patience = 10_000;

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
    const { data } = await this.#soon(mediaApi.getUserInfo());
    logcatd(`token: ${data.code}`);
    if (data.code !== 200) return false;
    if (await inTime(devices.isCurrentDeviceRemoved(), this.#patience, false)) {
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
    // What the carrier gives counts once.
    if (this.#patience <= 0) return openLogin(FAILED);
    try {
      const token = await this.services.player.startOneKeyLoginToken();
      if (!token || token === 'user_switch') openLogin();
      else await this.#loginByOneClick(token);
    } catch (error) {
      console.error(`oneClickLogin failed: ${errorText(error)}`);
      openLogin(FAILED);
    }
  }

  async #loginByOneClick(token: string): Promise<void> {
    const { tokens, userApi, userOf } = this.services;
    const answer = userApi.oneClickLogin(newOneKeyLoginRequestBody(token));
    const { data, response } = await this.#soon(answer);
    if (response.status !== 200 || !data.data) return openLogin(data.msg || '登录失败');
    const { accessToken, phone } = data.data;
    if (accessToken === null || phone === null) throw new Error('The login is not complete');
    const { user, login } = await whoLoggedIn(data.data, {
      tokens,
      userOf: (login) => this.#soon(userOf(login)),
    });
    if (user.code === 200) await loginSuccess(user, login, this.services);
    else openLogin();
  }

  /**
   * Fails when the backend takes too long. The request goes on: it may be renewing the stored login,
   * whose old form would be worth nothing at the next start.
   */
  async #soon<T extends object>(request: Promise<T>): Promise<T> {
    const began = performance.now();
    const answer = await inTime(request, this.#patience, null);
    this.#patience -= performance.now() - began;
    if (!answer) throw new Error('No answer in time');
    return answer;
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
