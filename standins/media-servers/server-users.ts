/*
 * Checks the one user's name and password and keeps the tokens given out. A token is stored under
 * the server's kind with the device as its value; logIn writes these entries and knows looks them
 * up, so a login lasts as long as the store keeps it. partsOf reads the authorization header for
 * both the login route and the token check.
 */
import { randomBytes } from 'node:crypto';
import type { Call } from '../frame/server';
import type { Store } from '../frame/store';
import { hexId, type KindRules } from './server-kinds';

export interface ServerUser {
  /**
   * Has to be in small letters, because logIn lowers only the name it is given before comparing.
   */
  readonly username: string;
  readonly password: string;
}

/** Who is logged in, on which device. */
export class ServerUsers {
  readonly id: string;

  constructor(
    private readonly store: Store,
    private readonly server: string,
    private readonly rules: KindRules,
    private readonly user: ServerUser,
  ) {
    // Made from the name alone, so it stays the same after a restart.
    this.id = hexId(`user ${user.username}`);
  }

  /** Null: a wrong name or password. */
  logIn(name: unknown, password: unknown, device: string): string | null {
    const { username } = this.user;
    if (`${name}`.toLowerCase() !== username || password !== this.user.password) return null;
    if (this.rules.hasOneTokenPerDevice) {
      // Old tokens go before the new one is stored; afterwards the new one would match the device
      // and be removed too.
      for (const { key, value } of this.store.list<string>('server-token', this.server)) {
        if (value === device) this.store.remove('server-token', this.server, key);
      }
    }
    const token = randomBytes(16).toString('hex');
    this.store.put('server-token', this.server, token, device);
    return token;
  }

  knows({ headers, query }: Call): boolean {
    // The first place that holds a token decides, and a wrong one there is not made good by the
    // next. With none at all the text "null" is looked up, which no hexadecimal token can equal.
    const token =
      headers['x-emby-token'] ??
      partsOf(headers.authorization, this.rules.authScheme).Token ??
      query.get(this.rules.tokenQuery);
    return this.store.get('server-token', this.server, `${token}`) !== undefined;
  }
}

/** `Emby Client="…", Device="…"`; another scheme says nothing. */
export function partsOf(header: string | undefined, scheme: string): Record<string, string> {
  if (!header?.startsWith(`${scheme} `)) return {};
  // Only quoted values count: Emby Client="A", Token="b" gives Client A and Token b. If a name
  // comes twice, the last value stays.
  const parts = header.matchAll(/(\w+)="([^"]*)"/g);
  return Object.fromEntries([...parts].map(([, name, value]) => [name, value]));
}
