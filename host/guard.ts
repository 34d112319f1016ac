import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/**
 * Keeps other web pages away from the host. The app's page gets a cookie with a secret of this
 * start; a foreign page has neither the cookie (SameSite) nor the right `Host` and `Origin`.
 */
export class Guard {
  readonly #secret = randomBytes(32).toString('base64url');
  readonly #cookieName: string;
  readonly host: string;
  readonly origin: string;

  constructor(readonly port: number) {
    this.host = `127.0.0.1:${port}`;
    this.origin = `http://${this.host}`;
    // Browsers share cookies between ports: two hosts on one computer must not overwrite each other.
    this.#cookieName = `host_key_${port}`;
  }

  get cookie(): string {
    return `${this.#cookieName}=${this.#secret}`;
  }

  get setCookie(): string {
    return `${this.cookie}; Path=/; HttpOnly; SameSite=Strict`;
  }

  /** Whether a request may see the app's own files, which hold no secret. */
  mayLoadPage(request: IncomingMessage): boolean {
    const { host, origin } = request.headers;
    return host === this.host && (origin === undefined || origin === this.origin);
  }

  /** Whether a request may use the host: files, other servers, channels. */
  mayUseHost(request: IncomingMessage): boolean {
    const site = request.headers['sec-fetch-site'];
    return (
      this.mayLoadPage(request) &&
      (site === undefined || site === 'same-origin' || site === 'none') &&
      this.#hasSecret(request.headers.cookie ?? '')
    );
  }

  /** Browsers always name the origin when they open a socket; one without comes from elsewhere. */
  mayOpenSocket(request: IncomingMessage): boolean {
    return request.headers.origin === this.origin && this.mayUseHost(request);
  }

  #hasSecret(cookies: string): boolean {
    const prefix = `${this.#cookieName}=`;
    const given = cookies.split('; ').find((cookie) => cookie.startsWith(prefix));
    const value = Buffer.from(given?.slice(prefix.length) ?? '');
    const secret = Buffer.from(this.#secret);
    return value.length === secret.length && timingSafeEqual(value, secret);
  }
}
