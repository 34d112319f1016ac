import type { WebDavConnection } from '../../database/connections/web-dav-connection';
import { rootOfToken } from './standard-token';

/**
 * A path as the app keeps it: one slash in front, none at the end; "" for the top. Old library rows
 * may hold a whole media path key.
 */
export function plainPath(path: string): string {
  const inner = path.replace(/^webdav:\/\/[^/]*/, '').replace(/^\/+/, '');
  let end = inner.length;
  while (inner[end - 1] === '/') end--;
  return end === 0 ? '' : `/${inner.slice(0, end)}`;
}

/** Where browsing begins: what the user has entered, else the place that the login has found. */
export function rootPath({ path, token }: Pick<WebDavConnection, 'path' | 'token'>): string {
  return plainPath(path ?? '') || plainPath(rootOfToken(token ?? ''));
}

/** The folder that is meant: "/" and "" stand for the one in which browsing begins. */
export function getWebDavPath(connection: WebDavConnection, path: string): string {
  return plainPath(path) || rootPath(connection);
}

export function encodePath(path: string): string {
  return path.split('/').map(encodeURIComponent).join('/');
}
