/*
 * Prepares requests to the account and media APIs, and holds the rules by which the HTTP client
 * sends and renews the account token. The interceptor needs only the address and the settings; the
 * rules work on the token store. When an answer says that the token has expired, `renew` trades
 * the refresh token for a new pair and saves it. If the backend refuses that, the stored token is
 * erased and the error passed on.
 */
import { CryptoUtils } from '../base/crypto-utils';
import { combineBaseUrls, fullAddress } from '../base/http/addresses';
import { answerOf, type HttpInterceptor, type HttpRequestConfig } from '../base/http/http-client';
import type { Answer } from '../base/http/operation';
import type { TokenRules } from '../base/http/token-renewal';
import { isJsonObject } from '../base/json';
import { setting } from '../base/settings';
import { logcatd, logcate } from '../host/log';
import { APP_NAME, type RefreshTokenResp } from './account-records';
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

/**
 * Handed in as a function; the renewal is itself a request to the account API.
 */
export type Renew = (refreshToken: string, tenantId: string) => Promise<Answer<RefreshTokenResp>>;

const TOKEN_HEADER = 'Blade-Auth';

/** Signs requests to the account API and names the app to both. */
export class BackendInterceptor implements HttpInterceptor {
  onRequest(request: HttpRequestConfig): HttpRequestConfig {
    const address = fullAddress(request);
    logcatd(`curl ${address}`);
    if (address.startsWith(`${combineBaseUrls('', setting('accountApiAddress'))}/`)) {
      request.headers.set(signatureHeaders());
    }
    const isScanLogin = address.includes('zelMovie');
    // The settings hold the credentials already encoded, so they follow `Basic` as they are.
    const credential = setting(isScanLogin ? 'scanLoginCredential' : 'backendCredential');
    request.headers.set('Authorization', `Basic ${credential}`);
    return request;
  }
}

/** The account token: sent with every request, and renewed by the account API. */
export function accountTokenRules(
  tokens: AccountTokenStore,
  renew: Renew,
): TokenRules<AccountToken> {
  /** Unless a login has stored another one in the meantime. */
  async function forget({ refreshToken }: AccountToken): Promise<void> {
    const stored = await tokens.getToken();
    if (stored?.refreshToken === refreshToken) await tokens.deleteToken();
  }

  return {
    name: 'account_token',
    read: () => tokens.getToken(),
    sign(request, token) {
      if (token) request.headers.set(TOKEN_HEADER, `bearer ${token.accessToken}`);
      // Keeps the token's value out of the log; set even when there is no token to send.
      request.secretHeaders = [TOKEN_HEADER];
    },
    // Expiry is told by the code in the JSON, not by the HTTP status: HTTP 200 with `code: 401`
    // counts, a body that is no JSON object does not.
    isExpired: ({ data }) => isJsonObject(data) && (data.code === 401 || data.code === 402),
    // Exempts the renewal itself, which would otherwise answer its own `code: 401` with the next
    // renewal.
    passes: (request) => request.url?.includes(REFRESH_TOKEN_PATH) ?? false,
    log: logcate,
    async renew(token) {
      try {
        const { data, response } = await renew(token.refreshToken, setting('tenantId'));
        // A plain "no" without an error, so the stored token stays. HTTP 200 with `code: 401` and
        // no `data` ends here.
        if (response.status !== 200 || !data.data) return false;
        const { accessToken, refreshToken, expiresIn } = data.data;
        // Checked before saving, since half a token would overwrite a refresh token that may still
        // work. The error carries no HTTP answer, so the catch below does not erase anything.
        if (accessToken === null || refreshToken === null || expiresIn === null) {
          throw new Error('The new token is not complete');
        }
        await tokens.saveToken(accessToken, refreshToken, expiresIn);
        return true;
      } catch (error) {
        if (isRefusal(error)) await forget(token);
        throw error;
      }
    },
  };
}

function signatureHeaders(): Record<string, string> {
  // Read once and used three times: as a header, hashed into the request id, and within the signed
  // text. A second look at the clock could give values that do not fit together.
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

/** The backend itself says no; a failing network proves nothing about the token. */
function isRefusal(error: unknown): boolean {
  // Without an HTTP answer the status counts as 0, which is not in the list; neither is a 500.
  return [400, 401, 403].includes(answerOf(error)?.status ?? 0);
}
