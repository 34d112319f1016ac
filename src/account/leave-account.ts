import { appRouter } from '../app/navigator';
import type { Sessions } from '../app/sessions';
import type { ApiRepository } from '../backend/api-repository';
import { errorText } from '../base/mask-secrets';
import { LoadingRoute, LoginRoute } from '../routes/routes';
import { behindBox } from '../ui/dialogs/behind-box';
import { showCommonDialog } from '../ui/dialogs/common-dialog';
import { dialogHost } from '../ui/dialogs/dialog-host';

interface LeaveServices {
  sessions: Pick<Sessions, 'end'>;
  api: Pick<ApiRepository, 'unregister'>;
}

/** The ways out of an account. */
export function showLogoutDialog({ sessions }: Pick<LeaveServices, 'sessions'>): void {
  const failure = (error: unknown) => `退出登录失败: ${errorText(error)}`;
  const leave = () => void tryTo(() => endSession(sessions), failure);
  showCommonDialog('确认退出登录么?', leave, '提示');
}

export function showUnregisterDialog({ api, sessions }: LeaveServices): void {
  async function unregister(): Promise<void> {
    const { data } = await api.unregister();
    if (data.code !== 200) throw new Error(`The server refuses: ${data.code}`);
    await endSession(sessions);
  }
  const leave = () => void tryTo(unregister, () => '注销失败');
  showCommonDialog('确认注销账号么?', leave, '提示', { confirmText: '注销' });
}

/**
 * The services of all open pages end with the session, so none of these pages may stay. When not all
 * of the user's data could be erased, the app begins anew with what is left.
 */
async function endSession(sessions: LeaveServices['sessions']): Promise<void> {
  let next = LoadingRoute();
  try {
    await sessions.end();
    next = LoginRoute();
  } finally {
    void appRouter.replaceAll(next);
  }
}

async function tryTo(
  leave: () => Promise<void>,
  failureText: (error: unknown) => string,
): Promise<void> {
  try {
    await behindBox(null, leave);
  } catch (error) {
    console.error(`The account stays: ${errorText(error)}`);
    dialogHost.showToast(failureText(error), 'warning');
  }
}
