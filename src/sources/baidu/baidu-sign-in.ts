import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { setting } from '../../base/settings';
import { bareToken } from '../drives/bare-token';
import { callbackAddress, type DriveSignIn, pageAddress } from '../drives/drive-sign-in';
import type { BaiduApiService } from './baidu-api';
import { BAIDU_LIFETIME } from './baidu-client';

export function baiduSignIn(api: BaiduApiService, backend: VelmoraApiService): DriveSignIn {
  const callback = callbackAddress('baidu');
  return {
    title: '百度网盘登录',
    callback,
    address: (state) =>
      pageAddress(`${setting('baiduLoginAddress')}/oauth/2.0/authorize`, {
        client_id: setting('baiduClientId'),
        redirect_uri: callback,
        response_type: 'code',
        scope: 'basic,netdisk',
        state,
        display: 'mobile',
        device_id: setting('baiduDeviceId'),
        force_login: '1',
      }),
    async fetchToken(state) {
      const { data: answer } = await backend.getBaiduAccessToken({ state });
      return bareToken(answer, BAIDU_LIFETIME);
    },
    async fetchAccount() {
      const { errno, uk: id, netdisk_name, baidu_name } = (await api.getUserInfo()).data;
      if (errno !== 0 || !id) return null;
      return { id, name: netdisk_name || baidu_name || '百度网盘用户' };
    },
  };
}
