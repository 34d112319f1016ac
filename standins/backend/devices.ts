import type { Store } from '../frame/store';
import type { User } from './accounts';
import { refusal, success } from './envelope';
import type { MediaApi } from './media-api';

interface Device {
  deviceName: string;
  deviceType: string;
  time: number;
  /** 1: somebody removed its login. */
  deleteFlag: number;
}

/** The devices on which a user is logged in. */
export class Devices {
  constructor(
    api: MediaApi,
    private store: Store,
  ) {
    const path = '/mediaplay/device-login/';
    api.forUser('POST', `${path}report`, (user, call) => this.#report(user, call.json()));
    api.forUser('GET', `${path}list`, (user) => success(this.#list(user)));
    api.forUser('GET', `${path}detail`, (user, { query }) => {
      const key = query.get('deviceKey') ?? '';
      const device = store.get<Device>('device', user.userId, key);
      return success(device ? item(key, device) : null);
    });
    api.forUser('POST', `${path}logout`, (user, call) => this.#logout(user, call.json()));
  }

  #report(user: User, body: Record<string, string>): object {
    const { deviceKey, deviceName = '', deviceType = '' } = body;
    if (!deviceKey) return refusal('参数缺失');
    const device: Device = { deviceName, deviceType, time: Date.now(), deleteFlag: 0 };
    this.store.put('device', user.userId, deviceKey, device);
    return success();
  }

  #list({ userId }: User): object[] {
    return this.store
      .list<Device>('device', userId)
      .filter(({ value }) => !value.deleteFlag)
      .map(({ key, value }) => item(key, value))
      .reverse();
  }

  #logout({ userId }: User, { deviceKey = '' }: Record<string, string>): object {
    const device = this.store.get<Device>('device', userId, deviceKey);
    if (!device) return refusal('设备不存在', 404);
    this.store.put('device', userId, deviceKey, { ...device, deleteFlag: 1 });
    return success();
  }
}

function item(deviceKey: string, { time, deleteFlag, deviceName, deviceType }: Device): object {
  return {
    deviceKey,
    deviceName,
    deviceType,
    region: '浙江',
    city: '杭州',
    lastLoginTime: new Date(time + 8 * 3_600_000).toISOString().slice(0, 19).replace('T', ' '),
    deleteFlag,
  };
}
