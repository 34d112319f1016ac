/*
 * Sets up the requests to the 115 drive by joining the operations table, the rules of a relayed
 * login and the signal of the services into one API object. `sign` puts the headers on a request,
 * `isExpired` judges what came back. `pan115Agent` is shared beyond this because whoever opens a
 * link must send the name that asked for it.
 */
import { isJsonObject } from '../../base/json';
import { setting } from '../../base/settings';
import { Pan115LoginRoute, Pan115ShowRoute } from '../../routes/routes';
import { createDriveApi } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import { relayedLoginRules } from '../drives/relayed-login-rules';
import { SignInAgain } from '../drives/sign-in-again';
import { type Net115ApiService, operations } from './pan115-api';

/** The drive answers ordinary requests so when their token no longer holds. */
const EXPIRED = [40140121, 40140123, 40140124, 40140125, 40140126];

/** The name under which the app asks for files; their links hold only for it. */
export const pan115Agent = () => new URL(setting('pan115ApiAddress')).hostname;

export function createPan115Api(services: DriveServices): Net115ApiService {
  const address = setting('pan115ApiAddress');
  const rules = relayedLoginRules(
    {
      type: '115',
      signIn: new SignInAgain(
        () => Pan115LoginRoute({ isScraper: false }),
        Pan115ShowRoute.routeName,
      ),
      texts: {
        unknownAccount: '115账号获取失败，请重新登录',
        refused: '115账号更新失败，请重新登录',
        noAnswer: '接口请求失败，请稍后重试：',
        failed: '更新115账号失败，请稍后重试：',
      },
      // Without a token the name still goes out; only `Authorization` is left away.
      sign({ headers }, token) {
        headers.set('User-Agent', pan115Agent());
        if (token) headers.set('Authorization', `Bearer ${token.accessToken}`);
      },
      // All three must hold: `{ state: false, code: 40140125 }` is expired, the same code as a
      // text is not.
      isExpired: ({ data }) =>
        isJsonObject(data) && data.state === false && EXPIRED.includes(data.code as number),
    },
    services,
  );
  return createDriveApi(operations, rules, address, services.signal);
}
