import { randomBytes } from 'node:crypto';
import type { Store } from '../frame/store';

export interface DriveToken {
  access_token: string;
  refresh_token: string;
  expires_in: number;
}

const LIFETIME = 7200;

/**
 * Tokens of the cloud drives, shared by the backend, which hands them out after a login, and the
 * stand-ins of the drives, which ask whether they hold. Drives are named as the app's source types:
 * "115", "123", "aliyun", "baidu", "guangya".
 */
export class DriveTokens {
  constructor(private store: Store) {}

  issue(drive: string): DriveToken {
    const access_token = `${drive}.${randomBytes(20).toString('hex')}`;
    const refresh_token = `${drive}.${randomBytes(20).toString('hex')}`;
    this.store.put('drive-access', drive, access_token, Date.now() + LIFETIME * 1000);
    this.store.put('drive-refresh', drive, refresh_token, access_token);
    return { access_token, refresh_token, expires_in: LIFETIME };
  }

  /** New tokens for a refresh token, which counts once; undefined when it does not count. */
  renew(drive: string, refresh: string): DriveToken | undefined {
    const access = this.store.get<string>('drive-refresh', drive, refresh);
    if (!access) return undefined;
    this.store.remove('drive-refresh', drive, refresh);
    this.store.remove('drive-access', drive, access);
    return this.issue(drive);
  }

  holds(drive: string, access: string): boolean {
    return (this.store.get<number>('drive-access', drive, access) ?? 0) > Date.now();
  }
}
