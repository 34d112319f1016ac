import type { SourceDriver, SourceEntry } from './source-driver';

/**
 * The media path key names a scanned file or folder everywhere: in the library, in reports, in
 * history, favourites and downloads. It is the source type, "://" and a path:
 *
 *     local://Films/a.mkv                                 folder names as the user sees them
 *     samba://0123456789abcdef0123456789abcdef/share/a.mkv     connection, path on the server
 *
 * Explorer and scanner form their keys here, so that both mean the same file.
 */
type KeyedSource = Pick<SourceDriver, 'type' | 'hasConnections'>;

/** Stands for the id of a connection that no longer exists. */
const UNKNOWN = 'unknown';

/** What keys of a source begin with. A share passes its connection's id, or null when that is gone. */
export function keyPrefix(type: string, connectionId: string | null = ''): string {
  return `${type}://${connectionId ?? UNKNOWN}`;
}

/** What the keys of all that lies in this source begin with. */
export async function prefixOf(
  source: Pick<SourceDriver, 'type' | 'getPreFix'>,
  connectionId: string,
): Promise<string> {
  return source.getPreFix?.(connectionId) ?? keyPrefix(source.type);
}

/** Exactly one "/" between the two, however they end and begin. */
export function joinNfsPath(prefix: string, path: string): string {
  if (prefix.endsWith('/') && path.startsWith('/')) return prefix + path.slice(1);
  if (!prefix.endsWith('/') && !path.startsWith('/')) return `${prefix}/${path}`;
  return prefix + path;
}

/** The path of an entry as the user sees it, below the folder in which browsing begins. */
export function shownPath(basePath: string, name: string): string {
  return (basePath ? `${basePath}/${name}` : name).replaceAll('//', '/');
}

/**
 * The key of an entry. `prefix` is that of the source, `basePath` holds the names of the
 * folders above the entry, joined with "/".
 */
export function mediaPathKey(
  source: KeyedSource,
  prefix: string,
  basePath: string,
  entry: Pick<SourceEntry, 'name' | 'thirdPartId'>,
): string {
  if (!source.hasConnections) return joinNfsPath(prefix, shownPath(basePath, entry.name));
  const listed = entry.thirdPartId;
  return listed.startsWith(`${source.type}://`) ? listed : joinNfsPath(prefix, listed);
}

/** The source type of a key; empty when the text is none. */
export function sourceTypeOf(key: string): string {
  return key.slice(0, Math.max(0, key.indexOf('://')));
}

interface KeyParts {
  /** Empty for sources without connections; null when the connection was gone at the scan. */
  connectionId: string | null;
  path: string;
}

/** Takes a key of this source apart; null when it belongs to another one. */
export function readMediaPathKey(source: KeyedSource, key: string): KeyParts | null {
  const scheme = `${source.type}://`;
  if (!key.startsWith(scheme)) return null;
  const rest = key.slice(scheme.length);
  if (!source.hasConnections) return { connectionId: '', path: rest };
  const slash = rest.indexOf('/');
  const connection = slash < 0 ? rest : rest.slice(0, slash);
  return {
    connectionId: connection === UNKNOWN ? null : connection,
    path: slash < 0 ? '' : rest.slice(slash),
  };
}
