import { appRouter } from '../app/navigator';
import type { Sessions } from '../app/sessions';
import type { ApiRepository } from '../backend/api-repository';
import { errorText } from '../base/mask-secrets';
import { LoginRoute } from '../routes/routes';
import { showCommonDialog } from '../ui/dialogs/common-dialog';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { showLoadingOverlay } from '../ui/dialogs/loading-overlay';

interface LeaveServices {
  sessions: Pick<Sessions, 'end'>;
  api: Pick<ApiRepository, 'unregister'>;
}

/** The ways out of an account. Nothing of it stays below the login page. */
export function showLogoutDialog(services: Pick<LeaveServices, 'sessions'>): void {
  const failure = (error: unknown) => `退出登录失败: ${errorText(error)}`;
  const leave = () => void endSession(() => services.sessions.end(), failure);
  showCommonDialog('确认退出登录么?', leave, '提示');
}

export function showUnregisterDialog({ api, sessions }: LeaveServices): void {
  async function unregister(): Promise<void> {
    const { data } = await api.unregister();
    if (data.code !== 200) throw new Error(`The server refuses: ${data.code}`);
    await sessions.end();
  }
  const leave = () => void endSession(unregister, () => '注销失败');
  showCommonDialog('确认注销账号么?', leave, '提示', { confirmText: '注销' });
}

async function endSession(
  end: () => Promise<void>,
  failureText: (error: unknown) => string,
): Promise<void> {
  const close = showLoadingOverlay();
  try {
    await end();
    void appRouter.replaceAll(LoginRoute());
  } catch (error) {
    console.error(`The session goes on: ${errorText(error)}`);
    dialogHost.showToast(failureText(error), 'warning');
  } finally {
    close();
  }
}
