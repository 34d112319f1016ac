/*
 * Gathers what the account pages call into one object, so that they take it as an argument.
 * accountServices fills it from the locator, while the test fixture builds the same shape over a
 * host in memory. The Pick types narrow a client to the listed calls, so whoever builds the object
 * has to supply just those.
 */
import { locator } from '../app/locator';
import { Sessions } from '../app/sessions';
import { ApiRepository } from '../backend/api-repository';
import { createBackend } from '../backend/backend';
import type { AccountTokenStore } from '../backend/backend-interceptor';
import { DeviceLoginManager } from '../backend/device-login-manager';
import type { HeldLogin } from '../backend/held-login';
import { UserApiService } from '../backend/user-api-service';
import type { UserInfoResp } from '../backend/user-info';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import { VelmoraPlayer } from '../player/velmora-player';

/** What the pages of the account use. */
export interface AccountServices {
  readonly tokens: AccountTokenStore;
  /** What the backend knows of him who has this login. */
  readonly userOf: (login: HeldLogin) => Promise<UserInfoResp>;
  readonly userApi: Pick<
    UserApiService,
    'oneClickLogin' | 'phoneCaptchaLogin' | 'requestAccountDetail'
  >;
  readonly mediaApi: Pick<
    VelmoraApiService,
    'getUserInfo' | 'deviceLoginList' | 'logoutDeviceLogin'
  >;
  readonly api: Pick<ApiRepository, 'getCaptcha' | 'wechatLoginBinding'>;
  readonly devices: Pick<DeviceLoginManager, 'currentDeviceKey' | 'isCurrentDeviceRemoved'>;
  readonly sessions: Sessions;
  readonly player: Pick<VelmoraPlayer, 'startOneKeyLoginToken'>;
}

/** With a client of its own: everybody else goes on with the stored login. */
export async function userOf(login: HeldLogin): Promise<UserInfoResp> {
  // The held login goes in where createBackend otherwise gets the token store, so this request
  // does not depend on the login that the locator's clients use.
  return (await createBackend(login).mediaApi.getUserInfo()).data;
}

/**
 * Looks the services up anew on each call and keeps nothing, so call it when a page is created and
 * not while modules load.
 */
export function accountServices(): AccountServices {
  return {
    tokens: locator.get(DatabaseRepository),
    userOf,
    userApi: locator.get(UserApiService),
    mediaApi: locator.get(VelmoraApiService),
    api: locator.get(ApiRepository),
    devices: locator.get(DeviceLoginManager),
    sessions: locator.get(Sessions),
    player: locator.get(VelmoraPlayer),
  };
}
