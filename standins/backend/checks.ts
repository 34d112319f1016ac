import { createHash, createHmac } from 'node:crypto';
import type { Call } from '../frame/server';
import type { Accounts, User } from './accounts';
import { refusal, refused } from './envelope';

/** What both backends must know of the app to let it in. */
export interface Keys {
  accountAppKey: string;
  accountSigningKey: string;
  backendCredential: string;
  scanLoginCredential: string;
  scanCodeClientSecret: string;
  tenantId: string;
  signSalt: string;
  logAppKey: string;
}

export function md5(content: string | Uint8Array): string {
  return createHash('md5').update(content).digest('hex');
}

/** Every request to either backend carries the app's own credential. */
export function checkCredential({ path, headers }: Call, keys: Keys): void {
  const expected = path.includes('zelMovie') ? keys.scanLoginCredential : keys.backendCredential;
  if (headers.authorization !== `Basic ${expected}`) throw refused(401, '客户端认证失败');
}

/** The signed headers of the account API. */
export function checkSignature({ headers }: Call, keys: Keys): void {
  const header = (name: string) => `${headers[name] ?? ''}`;
  const timestamp = header('timestamp');
  const requestId = header('requestid');
  if (header('appkey') !== keys.accountAppKey) throw refused(403, 'appKey 无效');
  if (!/^\d{13}$/.test(timestamp) || requestId !== md5(timestamp)) {
    throw refused(403, 'requestId 无效');
  }
  const sign = createHmac('sha256', keys.accountSigningKey)
    .update(requestId + timestamp + keys.accountAppKey)
    .digest('hex');
  if (header('scsign') !== sign) throw refused(403, '签名错误');
  for (const [name, value] of [
    ['language', 'zh-EN'],
    ['appname', 'WeiMoLaAPP'],
    ['appversion', '1.0.0'],
    ['clienttype', 'androidPhone'],
  ] as const) {
    if (header(name) !== value) throw refused(403, `请求头 ${name} 无效`);
  }
}

/** How both backends say that the account token is missing, unknown or has run out. */
export function tokenExpired(): object {
  return refusal('请求未授权', 401);
}

/** The user whose account token came along; undefined: answer with `tokenExpired()`. */
export function userOfCall({ headers }: Call, accounts: Accounts): User | undefined {
  const token = /^bearer (.+)$/.exec(`${headers['blade-auth'] ?? ''}`);
  return token?.[1] ? accounts.userOfToken(token[1]) : undefined;
}

/** The signature over named values: sorted by name, joined, with the salt at the end. */
export function signatureOf(fields: Record<string, string>, salt: string): string {
  const names = Object.keys(fields).sort();
  return md5(names.map((name) => `${name}=${fields[name]}&`).join('') + salt);
}
