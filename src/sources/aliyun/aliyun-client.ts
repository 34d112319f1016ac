import { createHttpClient, type HttpAnswer } from '../../base/http/http-client';
import { createService } from '../../base/http/operation';
import { isJsonObject } from '../../base/json';
import { setting } from '../../base/settings';
import { directLoginRules, directToken, type RenewalForm } from '../drives/direct-login-rules';
import { createDriveApi } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import { type AliyunApiService, operations } from './aliyun-api';

/** In seconds, where the drive does not say it. */
export const ALIYUN_LIFETIME = 7200;

const EXPIRED = ['AccessTokenExpired', 'AccessTokenInvalid'];

const login = {
  renew: {
    method: 'POST',
    path: '/oauth/access_token',
    body: { write: (form: RenewalForm): unknown => form },
    answer: directToken,
  },
} as const;

export function createAliyunApi(services: DriveServices): AliyunApiService {
  const address = setting('aliyunApiAddress');
  const { signal } = services;
  // Its exchanges are all secrets, so that no step writes them into the log.
  const { renew } = createService(login, createHttpClient([], { signal }), address);
  const rules = directLoginRules(
    {
      type: 'aliyun',
      client: {
        client_id: setting('aliyunClientId'),
        client_secret: setting('aliyunClientSecret'),
      },
      askToken: renew,
      lifetime: ALIYUN_LIFETIME,
      refused: '阿里云账号更新失败，请重新登录',
      sign({ headers }, token) {
        if (token) headers.set('Authorization', `Bearer ${token.accessToken}`);
      },
      isExpired: (answer) => refusalOf(answer) !== null,
      isOver: (answer) => !EXPIRED.includes(refusalOf(answer) ?? ''),
    },
    services,
  );
  return createDriveApi(operations, rules, address, signal);
}

/** Why the drive does not let a login in; null when it does, or has not said why. */
function refusalOf({ status, data }: HttpAnswer): string | null {
  const code = status === 401 && isJsonObject(data) ? data.code : null;
  return typeof code === 'string' ? code : null;
}
