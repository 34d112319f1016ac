import { locator } from '../app/locator';
import { ApiRepository } from '../backend/api-repository';
import type { AccountTokenStore } from '../backend/backend-interceptor';
import { CurrentUser } from '../backend/current-user';
import { DeviceLoginManager } from '../backend/device-login-manager';
import { UserApiService } from '../backend/user-api-service';
import { VelmoraApiService } from '../backend/velmora-api-service';
import { DatabaseRepository } from '../database/database-repository';
import { type LibraryMemory, libraryMemory } from '../database/library-memory';
import { VelmoraPlayer } from '../player/velmora-player';
import { ScraperMediaHelper } from '../scanner/scraper-media-helper';

/** What the pages of the account use. */
export interface AccountServices {
  readonly tokens: AccountTokenStore;
  readonly userApi: Pick<
    UserApiService,
    'oneClickLogin' | 'phoneCaptchaLogin' | 'requestAccountDetail'
  >;
  readonly mediaApi: Pick<
    VelmoraApiService,
    'getUserInfo' | 'deviceLoginList' | 'logoutDeviceLogin'
  >;
  readonly api: Pick<ApiRepository, 'getCaptcha' | 'wechatLoginBinding'>;
  readonly currentUser: CurrentUser;
  readonly devices: Pick<DeviceLoginManager, 'currentDeviceKey' | 'isCurrentDeviceRemoved'>;
  readonly savedMedia: Pick<ScraperMediaHelper, 'getAllSavedMedia'>;
  readonly library: LibraryMemory;
  readonly player: Pick<VelmoraPlayer, 'startOneKeyLoginToken'>;
}

export function accountServices(): AccountServices {
  return {
    tokens: locator.get(DatabaseRepository),
    userApi: locator.get(UserApiService),
    mediaApi: locator.get(VelmoraApiService),
    api: locator.get(ApiRepository),
    currentUser: locator.get(CurrentUser),
    devices: locator.get(DeviceLoginManager),
    savedMedia: locator.get(ScraperMediaHelper),
    library: libraryMemory,
    player: locator.get(VelmoraPlayer),
  };
}
