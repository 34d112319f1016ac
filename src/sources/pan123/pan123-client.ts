/*
 * Sets up the requests to the 123 drive from its operations, the rules of a relayed login and the
 * signal of the services. `sign` marks each request with the token, and `isExpired` decides from
 * status and body whether that token still holds.
 */
import { isJsonObject } from '../../base/json';
import { setting } from '../../base/settings';
import { Pan123LoginRoute, Pan123ShowRoute } from '../../routes/routes';
import { createDriveApi } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import { relayedLoginRules } from '../drives/relayed-login-rules';
import { SignInAgain } from '../drives/sign-in-again';
import { type Net123ApiService, operations } from './pan123-api';

/** As an HTTP status or inside an ordinary answer. */
const EXPIRED = [401, 40401];

export function createPan123Api(services: DriveServices): Net123ApiService {
  const rules = relayedLoginRules(
    {
      type: '123',
      signIn: new SignInAgain(
        () => Pan123LoginRoute({ isScraper: false }),
        Pan123ShowRoute.routeName,
      ),
      texts: {
        unknownAccount: '123账号获取失败，请重新登录',
        refused: '123账号更新失败，请重新登录',
        noAnswer: '接口请求失败，请稍后重试：',
        failed: '更新123账号失败，请稍后重试：',
      },
      sign({ headers }, token) {
        // Without a token neither header is set, so the request goes out unmarked.
        if (!token) return;
        headers.set('Authorization', `Bearer ${token.accessToken}`);
        headers.set('Platform', 'open_platform');
      },
      // The status alone is enough, whatever the body holds. Otherwise the code decides: a body
      // with `code` 40401 counts as expired even under status 200.
      isExpired: ({ status, data }) =>
        status === 401 || (isJsonObject(data) && EXPIRED.includes(data.code as number)),
    },
    services,
  );
  return createDriveApi(operations, rules, setting('pan123ApiAddress'), services.signal);
}
