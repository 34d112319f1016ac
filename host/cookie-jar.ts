/**
 * Keeps cookies in memory, reading them from response lines and building the request header for a
 * URL. The same match of host and path serves both ways: it decides which cookies a URL gets, and
 * whether a page may set one for the domain it names. Expired cookies stay in the list and are
 * passed over when the header is built.
 */
interface Cookie {
  name: string;
  value: string;
  domain: string;
  /** Sent to this host alone, not to those below it. */
  hostOnly: boolean;
  path: string;
  expires: number;
}

/** The cookies of pages from outside. The browser would refuse them in a frame of another site. */
export class CookieJar {
  #cookies: Cookie[] = [];

  /** Takes "set-cookie" lines, one a line. */
  store(url: string, lines: string | undefined): void {
    for (const line of lines?.split('\n') ?? []) this.#add(new URL(url), line);
  }

  header(url: string): string {
    const { hostname, pathname } = new URL(url);
    const now = Date.now();
    return this.#cookies
      .filter((cookie) => cookie.expires > now && fits(cookie, hostname, pathname))
      .map((cookie) => `${cookie.name}=${cookie.value}`)
      .join('; ');
  }

  clear(): void {
    this.#cookies = [];
  }

  #add(url: URL, line: string): void {
    const [pair = '', ...parts] = line.split(';').map((part) => part.trim());
    const at = pair.indexOf('=');
    // Drops a line without "=" (-1) and one without a name (0).
    if (at < 1) return;
    const options = new Map(
      parts.map((part) => {
        const [name = '', ...value] = part.split('=');
        return [name.toLowerCase(), value.join('=')];
      }),
    );
    const domain = options.get('domain')?.replace(/^\./, '').toLowerCase();
    const cookie: Cookie = {
      name: pair.slice(0, at),
      value: pair.slice(at + 1),
      domain: domain || url.hostname,
      hostOnly: !domain,
      path: options.get('path')?.startsWith('/') ? options.get('path')! : folderOf(url.pathname),
      expires: expiry(options),
    };
    // Only the domain counts here, so the path is set to "/" on both sides: a host may set cookies
    // for itself or a domain above it.
    if (!fits({ ...cookie, path: '/' }, url.hostname, '/')) return;
    this.#cookies = this.#cookies.filter(
      ({ name, domain, path }) =>
        name !== cookie.name || domain !== cookie.domain || path !== cookie.path,
    );
    this.#cookies.push(cookie);
  }
}

function fits(cookie: Cookie, hostname: string, path: string): boolean {
  const below = !cookie.hostOnly && hostname.endsWith(`.${cookie.domain}`);
  // The closing slash keeps "/docs" from matching "/docsets", while "/docs/a" still fits.
  const folder = cookie.path.endsWith('/') ? cookie.path : `${cookie.path}/`;
  return (hostname === cookie.domain || below) && (path === cookie.path || path.startsWith(folder));
}

function folderOf(path: string): string {
  return path.slice(0, path.lastIndexOf('/')) || '/';
}

function expiry(options: Map<string, string>): number {
  // Max-age goes before expires. "0" is a non-empty string and counts, so the cookie expires at
  // once and replaces the one it deletes; with neither date the cookie lasts until the jar is
  // cleared.
  const seconds = Number(options.get('max-age') || Number.NaN);
  if (!Number.isNaN(seconds)) return Date.now() + seconds * 1000;
  const date = Date.parse(options.get('expires') ?? '');
  return Number.isNaN(date) ? Number.POSITIVE_INFINITY : date;
}
