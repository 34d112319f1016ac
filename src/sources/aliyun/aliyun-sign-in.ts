import type { VelmoraApiService } from '../../backend/velmora-api-service';
import { setting } from '../../base/settings';
import { bareToken } from '../drives/bare-token';
import { callbackAddress, type DriveSignIn, pageAddress } from '../drives/drive-sign-in';
import { SourceError } from '../source-driver';
import type { AliyunApiService } from './aliyun-api';
import { ALIYUN_LIFETIME } from './aliyun-client';

export function aliyunSignIn(api: AliyunApiService, backend: VelmoraApiService): DriveSignIn {
  const callback = callbackAddress('aliyun');
  return {
    title: '阿里云盘登录',
    welcome: '阿里云盘登录成功',
    callback,
    address: (state) =>
      pageAddress(`${setting('aliyunApiAddress')}/oauth/authorize`, {
        client_id: setting('aliyunClientId'),
        redirect_uri: callback,
        response_type: 'code',
        scope: 'user:base,file:all:read',
        state,
        style: 'folder',
      }),
    async fetchToken(state) {
      const { data: answer } = await backend.getAliyunAccessToken({ state });
      return bareToken(answer, ALIYUN_LIFETIME);
    },
    async fetchAccount() {
      const { user_id: id, name } = (await api.getUserInfo()).data;
      if (!id) throw new SourceError('refused', '登录失败：未能获取到用户信息');
      return { id, name: name ?? '阿里云盘用户' };
    },
  };
}
