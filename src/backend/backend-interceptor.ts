import { CryptoUtils } from '../base/crypto-utils';
import { combineBaseUrls, fullAddress } from '../base/http/addresses';
import {
  answerOf,
  type HttpAnswer,
  type HttpClient,
  type HttpInterceptor,
  type HttpRequestConfig,
} from '../base/http/http-client';
import { isJsonObject } from '../base/json';
import { errorText } from '../base/mask-secrets';
import { setting } from '../base/settings';
import { logcatd, logcate } from '../host/log';
import { APP_NAME, type RefreshTokenResp } from './account-records';
import type { Answer } from './operation';
import { REFRESH_TOKEN_PATH } from './user-api-service';

/** Where the account token is kept: the database, as far as the backend's client needs it. */
export interface AccountTokenStore {
  getToken(): Promise<AccountToken | null>;
  saveToken(accessToken: string, refreshToken: string, expiresIn: number): Promise<void>;
  deleteToken(): Promise<void>;
}
interface AccountToken {
  accessToken: string;
  refreshToken: string;
}

export type Renew = (refreshToken: string, tenantId: string) => Promise<Answer<RefreshTokenResp>>;

const TOKEN_HEADER = 'Blade-Auth';

declare module 'axios' {
  interface AxiosRequestConfig {
    /** A request that is sent a second time, with a new token: whatever it brings is the answer. */
    isReplay?: boolean;
  }
}

/** Signs and authorises requests to the backend, and renews the account token when it has expired. */
export class BackendInterceptor implements HttpInterceptor {
  /** True when there is a new token. All requests that met the expired one wait for this. */
  #renewal: Promise<boolean> | null = null;

  constructor(
    private readonly tokens: AccountTokenStore,
    private readonly renew: Renew,
    private readonly client: () => HttpClient,
  ) {}

  async onRequest(request: HttpRequestConfig): Promise<HttpRequestConfig> {
    const address = fullAddress(request);
    logcatd(`curl ${address}`);
    if (address.startsWith(`${combineBaseUrls('', setting('accountApiAddress'))}/`)) {
      request.headers.set(signatureHeaders());
    }
    const isScanLogin = address.includes('zelMovie');
    const credential = setting(isScanLogin ? 'scanLoginCredential' : 'backendCredential');
    request.headers.set('Authorization', `Basic ${credential}`);
    const token = await this.tokens.getToken();
    if (token) request.headers.set(TOKEN_HEADER, bearer(token));
    request.secretHeaders = [TOKEN_HEADER];
    return request;
  }

  async onResponse(answer: HttpAnswer): Promise<HttpAnswer> {
    const request = answer.config;
    const isRenewal = request.url?.includes(REFRESH_TOKEN_PATH);
    if (!saysExpired(answer.data) || request.isReplay || isRenewal) return answer;
    try {
      if (!(await this.#hasNewToken(request))) return answer;
      return await this.client().request({ ...request, isReplay: true });
    } catch (error) {
      logcate(`Failed to refresh token: ${errorText(error)}`);
      return answer;
    }
  }

  async #hasNewToken(request: HttpRequestConfig): Promise<boolean> {
    const token = await this.tokens.getToken();
    if (!token) return false;
    // A refresh token works once: a late answer to the old token must not spend the new one.
    if (request.headers.get(TOKEN_HEADER) !== bearer(token)) return true;
    this.#renewal ??= this.#renewToken(token).finally(() => {
      this.#renewal = null;
    });
    return this.#renewal;
  }

  async #renewToken({ refreshToken }: AccountToken): Promise<boolean> {
    try {
      const { data, response } = await this.renew(refreshToken, setting('tenantId'));
      if (response.status !== 200 || !data.data) return false;
      const { accessToken, refreshToken: next, expiresIn } = data.data;
      if (accessToken === null || next === null || expiresIn === null) {
        throw new Error('The new token is not complete');
      }
      await this.tokens.saveToken(accessToken, next, expiresIn);
      return true;
    } catch (error) {
      logcate(`Failed to refresh token: ${errorText(error)}`);
      if (isRefusal(error)) await this.#forget(refreshToken);
      return false;
    }
  }

  /** Unless a login has stored another one in the meantime. */
  async #forget(refreshToken: string): Promise<void> {
    const stored = await this.tokens.getToken();
    if (stored?.refreshToken === refreshToken) await this.tokens.deleteToken();
  }
}

function bearer(token: AccountToken): string {
  return `bearer ${token.accessToken}`;
}

function signatureHeaders(): Record<string, string> {
  const timestamp = String(Date.now());
  const appKey = setting('accountAppKey');
  const requestId = CryptoUtils.md5String(timestamp);
  return {
    timestamp,
    appKey,
    language: 'zh-EN',
    appName: APP_NAME,
    appVersion: '1.0.0',
    requestId,
    clientType: 'androidPhone',
    scSign: CryptoUtils.hmacSHA256Encrypt(requestId + timestamp + appKey),
  };
}

function saysExpired(body: unknown): boolean {
  return isJsonObject(body) && (body.code === 401 || body.code === 402);
}

/** The backend itself says no; a failing network proves nothing about the token. */
function isRefusal(error: unknown): boolean {
  return [400, 401, 403].includes(answerOf(error)?.status ?? 0);
}
