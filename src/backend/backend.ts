import { CurlLoggerDioInterceptor } from '../base/http/curl-logger';
import { createHttpClient, type HttpClient } from '../base/http/http-client';
import { setting } from '../base/settings';
import { createApiRepository } from './api-repository';
import { type AccountTokenStore, BackendInterceptor, type Renew } from './backend-interceptor';
import { CurrentUser } from './current-user';
import { DeviceLoginManager } from './device-login-manager';
import { ReportUtils } from './report-utils';
import { createUserApiService } from './user-api-service';
import { createVelmoraApiService } from './velmora-api-service';

/** The client of both APIs of the maker: logs, signs, authorises, renews the account token. */
export function getDio(tokens: AccountTokenStore, renew: Renew): HttpClient {
  const client: HttpClient = createHttpClient([
    new CurlLoggerDioInterceptor(),
    new BackendInterceptor(tokens, renew, () => client),
  ]);
  return client;
}

/** Everything that reaches the maker's backend, over one client. */
export function createBackend(tokens: AccountTokenStore) {
  const client = getDio(tokens, (refreshToken, tenantId) =>
    userApi.refreshToken({ refresh_token: refreshToken, devTenantId: tenantId }),
  );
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
