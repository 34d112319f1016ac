import { toBase64 } from '../../base/base64';

/**
 * Servers without a file list of their own give no token. What stands in its place says that they
 * speak plain WebDAV, with which login, and where their files begin: "webdav_standard:YTpi:dav".
 */
const PREFIX = 'webdav_standard:';

interface Login {
  readonly username: string | null;
  readonly password: string | null;
}

export function standardToken(login: Login, root: string): string {
  const place = root.replace(/^\//, '');
  return PREFIX + credential(login) + (place && `:${place}`);
}

export function isStandardToken(token: string): boolean {
  return token.startsWith(PREFIX);
}

/** Where the server's files begin; empty: right at its address. */
export function rootOfToken(token: string): string {
  if (!isStandardToken(token)) return '';
  const end = token.indexOf(':', PREFIX.length);
  return end < 0 ? '' : token.slice(end + 1);
}

/** The header that logs in with each request. */
export function basicAuthorization(login: Login): string {
  return `Basic ${credential(login)}`;
}

function credential({ username, password }: Login): string {
  return toBase64(new TextEncoder().encode(`${username ?? ''}:${password ?? ''}`));
}
