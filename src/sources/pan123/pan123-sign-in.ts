/*
 * Describes the sign-in at the 123 drive: the address of the consent page, the exchange of its
 * code for tokens through the backend, and the look-up of the account with the drive's API.
 */
import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { setting } from '../../base/settings';
import { callbackAddress, type DriveSignIn, pageAddress } from '../drives/drive-sign-in';
import { SourceError } from '../source-driver';
import { isSuccess, type Net123ApiService } from './pan123-api';

export function pan123SignIn(api: Net123ApiService, backend: VelmoraApiService): DriveSignIn {
  // Used twice below, so that the address given to the drive and the one exposed as `callback`
  // stay the same.
  const callback = callbackAddress('_123');
  return {
    title: '123网盘登录',
    callback,
    needsCode: true,
    address: (state) =>
      pageAddress(`${setting('pan123AuthorizeAddress')}/auth`, {
        client_id: setting('pan123ClientId'),
        redirect_uri: callback,
        scope: 'user:base,file:all:read,file:all:write',
        state,
      }),
    async fetchToken(state, code) {
      const { data: token } = await backend.get123AccessToken({ state, code });
      const { access_token: accessToken, refresh_token: refreshToken, expires_in } = token;
      // The backend's body is the token itself, without a state around it; missing tokens are the
      // only sign of failure.
      if (!accessToken || !refreshToken) {
        throw new SourceError('refused', '登录失败,授权信息获取失败,请重试');
      }
      return { accessToken, refreshToken, expiresIn: expires_in ?? 0, answer: token };
    },
    async fetchAccount() {
      const { data: answer } = await api.getUserInfo();
      const { uid: id, nickname: name } = answer.data ?? {};
      // Null for an unsuccessful answer or a missing id; a missing name becomes an empty text.
      return isSuccess(answer) && id ? { id, name: name ?? '' } : null;
    },
  };
}
