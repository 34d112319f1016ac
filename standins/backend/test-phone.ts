/*
 * A small client that logs in, keeps the tokens and sends requests to the account and media APIs.
 * Both kinds of request go through #send, which adds the credentials and the current access token
 * and returns the parsed body with the HTTP status. Account requests are signed as well. Log in
 * before calling anything that needs a user, since the access token is empty until then.
 */
import { createHmac } from 'node:crypto';
import { standinSettings } from '../../host/settings';
import { md5 } from './checks';

export interface Answer {
  status: number;
  code: number;
  msg: string;
  // biome-ignore lint/suspicious/noExplicitAny: every operation has data of its own.
  data: any;
  [key: string]: unknown;
}

/** Talks to the stand-in backend as the app would, to test it or to play a user's other phone. */
export class TestPhone {
  accessToken = '';
  refreshToken = '';

  constructor(private settings: Record<string, string>) {}

  async loginByOneClick(phone = '13900001234'): Promise<Answer> {
    const answer = await this.account('POST', '/tarnwickNorthbound/v1/user/oneClickLogin', {
      devTenantId: standinSettings.tenantId,
      oneClickLoginAccessToken: `one-click-${phone}`,
    });
    return this.keep(answer);
  }

  /**
   * Sends the kept refresh token unless given another, so a test can also try an old one. The
   * values travel in the query, not in a body.
   */
  async renew(refreshToken = this.refreshToken): Promise<Answer> {
    const query = new URLSearchParams({
      scope: 'all',
      grant_type: 'refresh_token',
      refresh_token: refreshToken,
      devTenantId: standinSettings.tenantId,
    });
    return this.keep(
      await this.account('POST', `/tarnwickNorthbound/v1/user/refreshToken?${query}`),
    );
  }

  /**
   * A refusal has no access token and leaves the earlier pair as it was.
   */
  keep(answer: Answer): Answer {
    if (answer.data?.access_token) {
      this.accessToken = answer.data.access_token;
      this.refreshToken = answer.data.refresh_token;
    }
    return answer;
  }

  /**
   * The default is worked out on each call, so every request gets a fresh timestamp and signature.
   * Pass other headers to test how they are received.
   */
  account(method: string, path: string, body?: unknown, headers = signed()): Promise<Answer> {
    return this.#send(`${this.settings.accountApiAddress}${path}`, method, body, headers);
  }

  media(method: string, path: string, body?: unknown): Promise<Answer> {
    return this.#send(`${this.settings.mediaApiAddress}/mediaplay/${path}`, method, body, {});
  }

  async #send(url: string, method: string, body: unknown, headers: object): Promise<Answer> {
    const { scanLoginCredential, backendCredential } = standinSettings;
    // The caller's headers are spread in last and so replace those set here.
    const response = await fetch(url, {
      method,
      headers: {
        'content-type': 'application/json',
        authorization: `Basic ${url.includes('zelMovie') ? scanLoginCredential : backendCredential}`,
        'blade-auth': `bearer ${this.accessToken}`,
        ...headers,
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    });
    const text = await response.text();
    // The HTTP status and the raw text overwrite fields of the same name in the body. An answer
    // that is not JSON throws.
    return { ...JSON.parse(text), status: response.status, text };
  }
}

/** The headers with which the account API lets a request in. */
export function signed(timestamp = `${Date.now()}`): Record<string, string> {
  const { accountAppKey, accountSigningKey } = standinSettings;
  const requestId = md5(timestamp);
  return {
    timestamp,
    appKey: accountAppKey,
    language: 'zh-EN',
    appName: 'WeiMoLaAPP',
    appVersion: '1.0.0',
    requestId,
    clientType: 'androidPhone',
    scSign: createHmac('sha256', accountSigningKey)
      .update(requestId + timestamp + accountAppKey)
      .digest('hex'),
  };
}
