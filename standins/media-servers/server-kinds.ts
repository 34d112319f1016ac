import { createHash } from 'node:crypto';
import { Reply } from '../frame/reply';

export type ServerKind = 'emby' | 'jellyfin' | 'flybull';

/** Where the kinds of server answer differently. */
export interface KindRules {
  readonly product: string;
  readonly version: string;
  readonly root: string;
  readonly authScheme: string;
  readonly tokenQuery: string;
  idOf(number: number): string;
  refusal(isLogin: boolean): Reply;
  /** Pictures and films are given to those only who are logged in. */
  readonly guardsFiles: boolean;
  /** A second login of a user on one device ends the first. */
  readonly hasOneTokenPerDevice: boolean;
  /** Numbers come as texts, flags as 0 and 1. */
  readonly isSloppy: boolean;
  /** Logins are sent on to another path. */
  readonly redirectsLogins: boolean;
}

const emby: KindRules = {
  product: 'Emby Server',
  version: '4.8.11.0',
  root: '/emby',
  authScheme: 'Emby',
  tokenQuery: 'api_key',
  idOf: (number) => `${60_000 + number}`,
  refusal: (isLogin) =>
    new Reply(
      401,
      isLogin ? 'Invalid username or password entered.' : 'Access token is invalid or expired.',
      { 'content-type': 'text/plain' },
    ),
  guardsFiles: true,
  hasOneTokenPerDevice: false,
  isSloppy: false,
  redirectsLogins: false,
};

export const kindRules: Record<ServerKind, KindRules> = {
  emby,
  jellyfin: {
    ...emby,
    product: 'Jellyfin Server',
    version: '10.11.11',
    root: '',
    authScheme: 'MediaBrowser',
    tokenQuery: 'ApiKey',
    idOf: (number) => hexId(`item ${number}`),
    refusal: (isLogin) => new Reply(401, isLogin ? 'Error processing request.' : null),
    guardsFiles: false,
    hasOneTokenPerDevice: true,
  },
  flybull: { ...emby, isSloppy: true, redirectsLogins: true },
};

export function hexId(text: string): string {
  return createHash('md5').update(text).digest('hex');
}

const EXACT = ['TotalRecordCount', 'CommunityRating', 'PrimaryImageAspectRatio'];

/** The same answer, as careless servers and plug-ins write it. */
export function sloppy(value: unknown, key = ''): unknown {
  if (Array.isArray(value)) return value.map((one) => sloppy(one));
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(
      Object.entries(value).map(([name, one]) => [name, sloppy(one, name)]),
    );
  }
  if (typeof value === 'boolean') return Number(value);
  if (typeof value === 'number' && !EXACT.includes(key)) return `${value}`;
  return key === 'Id' && /^\d+$/.test(`${value}`) ? Number(value) : value;
}
