/*
 * Wires everything that talks to the maker's backend around a single HTTP client. `createBackend`
 * gets that client from `getDio`, puts the user and the media API on it, each with its own address
 * from the settings, and gives the same `CurrentUser` to the helpers that need it. Client and user
 * API depend on each other: the client renews a token through the user API, which itself sends
 * over that client. Two functions that look up the other side only when called close this circle.
 */
import { CurlLoggerDioInterceptor } from '../base/http/curl-logger';
import { createHttpClient, type HttpClient } from '../base/http/http-client';
import { TokenRenewal } from '../base/http/token-renewal';
import { setting } from '../base/settings';
import { createApiRepository } from './api-repository';
import {
  type AccountTokenStore,
  accountTokenRules,
  BackendInterceptor,
  type Renew,
} from './backend-interceptor';
import { CurrentUser } from './current-user';
import { DeviceLoginManager } from './device-login-manager';
import { ReportUtils } from './report-utils';
import { createUserApiService } from './user-api-service';
import { createVelmoraApiService } from './velmora-api-service';

/** The client of both APIs of the maker: logs, signs, authorises, renews the account token. */
export function getDio(tokens: AccountTokenStore, renew: Renew, signal?: AbortSignal): HttpClient {
  const interceptors = [
    new CurlLoggerDioInterceptor(),
    new BackendInterceptor(),
    new TokenRenewal(accountTokenRules(tokens, renew), () => client),
  ];
  // The function given to `TokenRenewal` above reads this constant, so it may run only once this
  // line is done; earlier it would throw.
  const client: HttpClient = createHttpClient(interceptors, { signal });
  return client;
}

/** Everything that reaches the maker's backend, over one client; `signal` ends its requests. */
export function createBackend(tokens: AccountTokenStore, signal?: AbortSignal) {
  // `userApi` is assigned further down, which is fine because a renewal can start only after a
  // request has been sent.
  const renew: Renew = (refreshToken, tenantId) =>
    userApi.refreshToken({ refresh_token: refreshToken, devTenantId: tenantId });
  const client = getDio(tokens, renew, signal);
  const userApi = createUserApiService(client, setting('accountApiAddress'));
  const mediaApi = createVelmoraApiService(client, setting('mediaApiAddress'));
  const currentUser = new CurrentUser();
  return {
    client,
    userApi,
    mediaApi,
    currentUser,
    apiRepository: createApiRepository(userApi, currentUser),
    deviceLogin: new DeviceLoginManager(mediaApi),
    reports: new ReportUtils(userApi, currentUser),
  };
}
