import { token } from '../app/locator';
import type { CurrentUser } from './current-user';
import { type Attachments, manuallyUploadLog } from './log-upload';
import type { UserApiService } from './user-api-service';

type Forwarded =
  | 'refreshToken'
  | 'getCaptcha'
  | 'wechatLoginBinding'
  | 'scanningCodeLogin'
  | 'updateUserInfo'
  | 'unregister';

/** The account API as most pages use it. */
export interface ApiRepository extends Pick<UserApiService, Forwarded> {
  /**
   * Sends the log file, or all files of a folder, to the maker, and more files by their names. False
   * when that fails.
   */
  manuallyUploadLog(path: string, attachments?: Attachments): Promise<boolean>;
}
export const ApiRepository = token<ApiRepository>('ApiRepository');

export function createApiRepository(api: UserApiService, user: CurrentUser): ApiRepository {
  const { refreshToken, getCaptcha, wechatLoginBinding } = api;
  const { scanningCodeLogin, updateUserInfo, unregister } = api;
  return {
    refreshToken,
    getCaptcha,
    wechatLoginBinding,
    scanningCodeLogin,
    updateUserInfo,
    unregister,
    manuallyUploadLog: (path, attachments) =>
      manuallyUploadLog(path, user.info?.userName ?? '', attachments),
  };
}
