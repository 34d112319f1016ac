import { randomBytes, randomInt } from 'node:crypto';
import type { Store } from '../frame/store';

export interface User {
  /** 19 digits. */
  userId: string;
  phone: string;
  nickName: string;
  email: string | null;
}

interface Token {
  userId: string;
  /** Milliseconds since the epoch. */
  endsAt: number;
}

/** How long an access token holds, in seconds. */
const LIFETIME = 7200;
const CAPTCHA_LIFETIME = 5 * 60_000;

/** The users, what they log in with, and the tokens that are out. */
export class Accounts {
  constructor(
    private store: Store,
    private tenantId: string,
  ) {}

  /** Makes a code for this phone; an older one no longer counts. */
  newCaptcha(phone: string): string {
    const code = `${randomInt(100_000, 1_000_000)}`;
    this.store.put('captcha', '', phone, { code, endsAt: Date.now() + CAPTCHA_LIFETIME });
    return code;
  }

  captcha(phone: string): string | undefined {
    const captcha = this.store.get<{ code: string; endsAt: number }>('captcha', '', phone);
    return captcha && captcha.endsAt > Date.now() ? captcha.code : undefined;
  }

  /** True once for the code that was sent to this phone. */
  takeCaptcha(phone: string, code: string): boolean {
    if (!code || this.captcha(phone) !== code) return false;
    this.store.remove('captcha', '', phone);
    return true;
  }

  /** The user with this phone number; whoever logs in for the first time gets an account. */
  userOfPhone(phone: string): User {
    const known = this.store.get<string>('phone', '', phone);
    const user = known && this.user(known);
    if (user) return user;
    const userId = `1${Array.from({ length: 18 }, () => randomInt(10)).join('')}`;
    const created = { userId, phone, nickName: `影迷${phone.slice(-4)}`, email: null };
    this.save(created);
    this.store.put('phone', '', phone, userId);
    return created;
  }

  user(userId: string): User | undefined {
    return this.store.get<User>('user', '', userId);
  }

  save(user: User): void {
    this.store.put('user', '', user.userId, user);
  }

  /** Removes a user with everything that is kept for them; their tokens hold no longer. */
  remove(user: User): void {
    this.store.removeOwner(user.userId);
    this.store.remove('user', '', user.userId);
    this.store.remove('phone', '', user.phone);
  }

  userOfWechat(openid: string): User | undefined {
    const userId = this.store.get<string>('wechat', '', openid);
    return userId ? this.user(userId) : undefined;
  }

  bindWechat(openid: string, user: User): void {
    this.store.put('wechat', '', openid, user.userId);
  }

  /** New tokens for a user, in the form of every login answer. */
  newTokens(user: User): object {
    const access = randomBytes(24).toString('hex');
    const refresh = randomBytes(24).toString('hex');
    const endsAt = Date.now() + LIFETIME * 1000;
    this.store.put('access-token', '', access, { userId: user.userId, endsAt } satisfies Token);
    this.store.put('refresh-token', '', refresh, { userId: user.userId, access });
    return {
      access_token: access,
      token_type: 'bearer',
      refresh_token: refresh,
      expires_in: LIFETIME,
      scope: 'all',
      license: 'standin',
      user_id: user.userId,
      user_name: user.phone,
      nick_name: user.nickName,
      avatar: '',
      dept_id: '',
      client_id: 'standin-app',
      account: user.phone,
      jti: randomBytes(16).toString('hex'),
      open_id: '',
      phone: user.phone,
      tenant_id: [this.tenantId],
      role_name: ['user'],
      role_id: ['1'],
    };
  }

  /** Takes a refresh token back, with the access token that came along; each counts only once. */
  takeRefreshToken(refresh: string): User | undefined {
    const token = this.store.get<{ userId: string; access: string }>('refresh-token', '', refresh);
    if (!token) return undefined;
    this.store.remove('refresh-token', '', refresh);
    this.store.remove('access-token', '', token.access);
    return this.user(token.userId);
  }

  /** Whose access token this is; nobody's when it has run out. */
  userOfToken(access: string): User | undefined {
    const token = this.store.get<Token>('access-token', '', access);
    return token && token.endsAt > Date.now() ? this.user(token.userId) : undefined;
  }
}
