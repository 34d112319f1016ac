import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';

/** What a request needs to know of a connection. */
export type ServerAddress = Pick<EmbyConnectionEntity, 'scheme' | 'host' | 'port' | 'serviceType'>;

interface Dialect {
  readonly rootPath: string;
  /** First word of the authorisation header. */
  readonly authScheme: string;
  readonly authHeaderNames: readonly string[];
  readonly tokenHeader: string | null;
  readonly tokenQueryName: string;
}

const emby: Dialect = {
  rootPath: '/emby',
  authScheme: 'Emby',
  authHeaderNames: ['Authorization', 'X-Emby-Authorization'],
  tokenHeader: 'x-emby-token',
  tokenQueryName: 'api_key',
};
const jellyfin: Dialect = {
  rootPath: '',
  authScheme: 'MediaBrowser',
  authHeaderNames: ['Authorization'],
  tokenHeader: null,
  tokenQueryName: 'ApiKey',
};

/** How the kinds of media server differ on the wire. Feiniu speaks as Emby does. */
export class MediaServerCompat {
  readonly isJellyfin: boolean;
  readonly #dialect: Dialect;

  constructor(serviceType: string | null | undefined) {
    this.isJellyfin = serviceType?.toLowerCase() === 'jellyfin';
    this.#dialect = this.isJellyfin ? jellyfin : emby;
  }

  static fromConnection({ serviceType }: Pick<ServerAddress, 'serviceType'>): MediaServerCompat {
    return new MediaServerCompat(serviceType);
  }

  get rootPath(): string {
    return this.#dialect.rootPath;
  }
  get authScheme(): string {
    return this.#dialect.authScheme;
  }
  get tokenQueryName(): string {
    return this.#dialect.tokenQueryName;
  }

  /** The path of a request, from one without the root. */
  path(apiPath: string): string {
    if (apiPath === '' || apiPath === '/') return this.rootPath || '/';
    return this.rootPath + (apiPath.startsWith('/') ? apiPath : `/${apiPath}`);
  }

  /** The same for a path that a server has handed out, with or without the root. */
  adaptPath(path: string): string {
    return this.path(path.replace(/^\/emby(?=\/|$)/, ''));
  }

  authHeaders(header: string | null | undefined): Record<string, string> {
    if (!header) return {};
    return Object.fromEntries(this.#dialect.authHeaderNames.map((name) => [name, header]));
  }

  authHeadersWithToken(
    header: string | null | undefined,
    token: string | null | undefined,
  ): Record<string, string> {
    const { tokenHeader } = this.#dialect;
    return { ...this.authHeaders(header), ...(tokenHeader && token && { [tokenHeader]: token }) };
  }

  static itemImageUrl(server: ServerAddress, itemId: string, tag?: string | null): string {
    const path = `/Items/${encodeURIComponent(itemId)}/Images/Primary`;
    const query = tag ? `?tag=${tag}` : '';
    return baseAddress(server) + MediaServerCompat.fromConnection(server).path(path) + query;
  }
}

/** Without a slash at its end, and always with the port. */
export function baseAddress({ scheme, host, port }: ServerAddress): string {
  // People type IPv6 addresses as they read them.
  const name = host.includes(':') && !host.startsWith('[') ? `[${host}]` : host;
  return `${scheme}://${name}:${port}`;
}

/** The user typed a name or a number, and not a whole link, perhaps with a login in it. */
export function isServerName(host: string): boolean {
  const address = baseAddress({ scheme: 'http', host, port: 1 });
  if (!URL.canParse(address)) return false;
  const { hostname, username, password, pathname, search, hash } = new URL(address);
  return hostname !== '' && pathname + search + hash + username + password === '/';
}

/** Whether an address lies on the connection's own host, the only one that may see its token. */
export function isOwnAddress(address: string, server: ServerAddress): boolean {
  if (!URL.canParse(address)) return false;
  const own = new URL(baseAddress(server));
  const { hostname, protocol } = new URL(address);
  return hostname === own.hostname && (protocol === own.protocol || protocol === 'https:');
}
