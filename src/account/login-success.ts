import { appRouter } from '../app/navigator';
import type { Belongings } from '../app/sessions';
import type { HeldLogin } from '../backend/held-login';
import type { UserInfoResp } from '../backend/user-info';
import { errorText } from '../base/mask-secrets';
import { isDatabaseDamage } from '../database/file/damage';
import { logcatd } from '../host/log';
import { DatabaseFailureRoute, LoginRoute, MainRoute } from '../routes/routes';
import { behindBox } from '../ui/dialogs/behind-box';
import { showCommonDialog } from '../ui/dialogs/common-dialog';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { AccountServices } from './account-services';

/**
 * The common end of every login: the user's session begins, and the main page opens. Nothing of the
 * login stays below it. Where somebody else would lose his data by it, whoever holds the phone is
 * asked first, and the stored login stays until then. `login`: the new one; null: the stored one.
 */
export async function loginSuccess(
  { data }: UserInfoResp,
  login: HeldLogin | null,
  { sessions, tokens }: Pick<AccountServices, 'sessions' | 'tokens'>,
): Promise<void> {
  logcatd('loginSuccess');
  // A slower way in ends late: another login has begun a session, which must not be cut short.
  if (appRouter.entries.some(({ route }) => route.name === MainRoute.routeName)) return;
  if (!data) {
    dialogHost.showToast('登录失败', 'warning');
    void appRouter.popAndPush(LoginRoute());
    return;
  }

  const begin = async () => {
    await sessions.begin(data, login);
    void appRouter.replaceAll(MainRoute({ userInfo: data }));
  };
  const chooseAnother = async () => {
    if (!login) await tokens.deleteToken();
    void appRouter.replaceAll(LoginRoute());
  };

  await orLoginPage(async () => {
    const loss = await sessions.lossThrough(data);
    if (!loss) return begin();
    // The box of the page that waits for the login.
    dialogHost.dismiss();
    showCommonDialog(
      `即将登录另一个账号。继续后，本机上原账号的 ${listed(loss)}将被删除。`,
      () => void behindBox(null, () => orLoginPage(begin)),
      '提示',
      {
        confirmText: '继续',
        confirmTextColor: 'var(--error)',
        cancelText: '换个账号',
        onCancel: () => void orLoginPage(chooseAnother),
      },
    );
  });
}

/** A login that fails on the phone itself leads to the login page, or to the page for a damaged file. */
async function orLoginPage(work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    console.error(`The session did not begin: ${errorText(error)}`);
    if (isDatabaseDamage(error)) return void appRouter.replaceAll(DatabaseFailureRoute());
    dialogHost.showToast('登录失败，请重试', 'warning');
    void appRouter.replaceAll(LoginRoute());
  }
}

/** "12 部影片、3 个下载" */
function listed({ films, songs, downloads, sources }: Belongings): string {
  const parts: [number, string][] = [
    [films, '部影片'],
    [songs, '首歌曲'],
    [downloads, '个下载'],
    [sources, '个已连接的资源'],
  ];
  const there = parts.filter(([count]) => count > 0);
  return there.map(([count, unit]) => `${count} ${unit}`).join('、');
}
