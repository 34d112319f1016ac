import { createHttpClient } from '../../base/http/http-client';
import { createService } from '../../base/http/operation';
import { isJsonObject } from '../../base/json';
import { setting } from '../../base/settings';
import { directLoginRules, directToken } from '../drives/direct-login-rules';
import { createDriveApi } from '../drives/drive-api';
import type { DriveServices } from '../drives/drive-services';
import { type BaiduAnswer, type BaiduApiService, operations } from './baidu-api';

/** In seconds, where the drive does not say it. */
export const BAIDU_LIFETIME = 2_592_000;

const EXPIRED = [-6, 31045, 111, 20017];

/** The name under which the app asks for files; their links want to hear it. */
export const baiduAgent = () => new URL(setting('baiduApiAddress')).hostname;

/** The drive answers so when an access token no longer holds. */
export function isSignedOut({ errno, error_code }: Partial<BaiduAnswer>): boolean {
  return EXPIRED.includes(errno ?? 0) || EXPIRED.includes(error_code ?? 0);
}

const login = {
  renew: {
    method: 'GET',
    repeatable: false,
    path: '/oauth/2.0/token',
    query: ['grant_type', 'refresh_token', 'client_id', 'client_secret'],
    answer: directToken,
  },
} as const;

export function createBaiduApi(services: DriveServices): BaiduApiService {
  const { signal } = services;
  // Its exchanges are all secrets, so that no step writes them into the log.
  const plainClient = createHttpClient([], { signal });
  const { renew } = createService(login, plainClient, setting('baiduLoginAddress'));
  const rules = directLoginRules(
    {
      type: 'baidu',
      client: {
        client_id: setting('baiduClientId'),
        client_secret: setting('baiduClientSecret'),
      },
      askToken: (form) => renew({ ...form }),
      lifetime: BAIDU_LIFETIME,
      refused: '百度网盘账号更新失败，请重新登录',
      sign(request, token) {
        const { access_token: _, ...query } = request.params;
        request.params = { access_token: token?.accessToken, ...query };
      },
      isExpired: ({ data }) => isJsonObject(data) && isSignedOut(data),
    },
    services,
  );
  return createDriveApi(operations, rules, setting('baiduApiAddress'), signal);
}
