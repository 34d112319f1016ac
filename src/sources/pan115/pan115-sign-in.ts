/*
 * Describes the sign-in at the 115 drive in steps that build on one another: the address of the
 * consent page, the exchange of the code it returns for tokens by way of the backend, and the
 * look-up of the account through the drive's own API.
 */
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { setting } from '../../base/settings';
import { callbackAddress, type DriveSignIn, pageAddress } from '../drives/drive-sign-in';
import { SourceError } from '../source-driver';
import type { Net115ApiService } from './pan115-api';

export function pan115SignIn(api: Net115ApiService, backend: VelmoraApiService): DriveSignIn {
  const callback = callbackAddress('115');
  return {
    title: '115网盘登录',
    callback,
    needsCode: true,
    address: (state) =>
      pageAddress(`${setting('pan115PassportAddress')}/open/authorize`, {
        client_id: setting('pan115ClientId'),
        redirect_uri: callback,
        response_type: 'code',
        state,
      }),
    async fetchToken(state, code) {
      const { data: answer } = await backend.get115AccessToken({ state, code });
      const { access_token, refresh_token, expires_in } = answer.data ?? {};
      // The backend marks success with the number 1, not with the boolean of the drive's answers;
      // without both tokens even that is refused.
      if (answer.state !== 1 || !access_token || !refresh_token) {
        throw new SourceError('refused', `登录失败：${answer.message ?? '授权失败'}`);
      }
      // A missing lifetime becomes 0, in the result and in `answer` alike.
      const expiresIn = expires_in ?? 0;
      const token = { access_token, refresh_token, expires_in: expiresIn };
      return { accessToken: access_token, refreshToken: refresh_token, expiresIn, answer: token };
    },
    async fetchAccount() {
      const { data: answer } = await api.getUserInfo();
      const { user_id: id, user_name: name } = answer.data ?? {};
      // An account needs an id, but not a name.
      return answer.state && id ? { id, name: name ?? '' } : null;
    },
  };
}
