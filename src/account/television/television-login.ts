import { appRouter } from '../../app/navigator';
import { newScanCodeBody } from '../../backend/account-records';
import type { ApiRepository } from '../../backend/api-repository';
import { errorText } from '../../base/mask-secrets';
import type { Scope } from '../../base/scope';
import type { Permissions, Preferences } from '../../host/host';
import { CheckRightRoute, QRViewScannerRoute } from '../../routes/routes';
import { behindBox } from '../../ui/dialogs/behind-box';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { dialogHost } from '../../ui/dialogs/dialog-host';

interface TelevisionLoginServices {
  api: Pick<ApiRepository, 'scanningCodeLogin'>;
  permissions: Pick<Permissions, 'state'>;
  preferences: Pick<Preferences, 'get' | 'set'>;
}

/** The user has once read why the app wants the camera. */
const HAS_PROMPTED = 'has_prompted_camera';
/** The TV asks now and then whether it is logged in. */
const TV_NOTICES_AFTER = 5000;

/** Logs a TV in to the user's account, with the code that it shows. */
export class TelevisionLogin {
  constructor(
    private readonly services: TelevisionLoginServices,
    private readonly scope: Scope,
  ) {}

  async scan(): Promise<void> {
    if (!(await this.#mayUseCamera())) return;
    const code = await appRouter.push(QRViewScannerRoute());
    if (this.scope.closed) return;
    if (!code) return dialogHost.showToast('请扫描维莫拉TV端登录二维码', 'warning');
    // Whoever shows the code gets the account, so its owner sees first what was scanned.
    showCommonDialog(
      `扫描到：${code}\n\n确认后，显示该二维码的设备将登录你的账号。`,
      () => void this.checkCode(code),
      '登录维莫拉TV端',
      { confirmText: '登录' },
    );
  }

  async #mayUseCamera(): Promise<boolean> {
    const { permissions, preferences } = this.services;
    if ((await permissions.state('camera')) === 'granted') return true;
    if (await preferences.get(HAS_PROMPTED)) return true;
    if (!(await appRouter.push(CheckRightRoute({ type: 'camera' })))) return false;
    await preferences.set(HAS_PROMPTED, true);
    return true;
  }

  async checkCode(code: string): Promise<void> {
    const failure = await behindBox('正在请求登录服务器...', () => this.#login(code));
    if (failure === null) dialogHost.showToast('维莫拉TV端登录成功');
    else dialogHost.showToast(`维莫拉TV端登录失败${failure}`, 'warning');
  }

  /** Null when the TV is logged in; otherwise what the server says of it. */
  async #login(code: string): Promise<string | null> {
    try {
      const { data } = await this.services.api.scanningCodeLogin(newScanCodeBody(code));
      if (data.code !== 200) return data.msg ?? '';
      await new Promise((resolve) => setTimeout(resolve, TV_NOTICES_AFTER));
      return null;
    } catch (error) {
      console.error(`checkCode error: ${errorText(error)}`);
      return '';
    }
  }
}
