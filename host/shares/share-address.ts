import { readServerPlace, type ServerPlace } from '../../src/base/server-place';
import { HostError } from '../../src/host/host';

export interface SmbLogin {
  readonly domain: string;
  readonly username: string;
  readonly password: string;
}

/** A file on a share, as the app names it to the player. */
type ShareAddress =
  | { readonly kind: 'nfs'; readonly place: ServerPlace; readonly path: string }
  | {
      readonly kind: 'smb';
      readonly place: ServerPlace;
      readonly path: string;
      /** What the login may be, the likeliest first. */
      readonly logins: readonly SmbLogin[];
    };

const HOST = '(\\[[^\\]/@]+\\](?::\\d+)?|[^\\s/@;?#]+)(/.*)?$';
const PLAIN = new RegExp(`^(smb|nfs)://${HOST}`, 'is');
/** The login ends at the first "@" behind which a server can follow: passwords and paths hold others. */
const WITH_LOGIN = new RegExp(`^smb://([^;/]*);([^:]*):(.*?)@${HOST}`, 'is');

export function isShareAddress(url: string): boolean {
  return /^(smb|nfs):/i.test(url);
}

export function readShareAddress(url: string): ShareAddress {
  const [, domain, username, password, server, path = ''] = WITH_LOGIN.exec(url) ?? [];
  if (server !== undefined) {
    const raw = { domain: domain!, username: username!, password: password! };
    return { kind: 'smb', place: readServerPlace(server), path, logins: possibleLogins(raw) };
  }
  const [, kind, host, rest = ''] = PLAIN.exec(url) ?? [];
  if (!host) throw new HostError('unreadable', '地址无法识别');
  const place = { place: readServerPlace(host), path: rest };
  if (kind!.toLowerCase() === 'nfs') return { kind: 'nfs', ...place };
  return { kind: 'smb', ...place, logins: [{ domain: '', username: '', password: '' }] };
}

/** An address may hold the login as it is or with some signs escaped, and does not say which. */
function possibleLogins(raw: SmbLogin): SmbLogin[] {
  const plain = {
    domain: withoutEscapes(raw.domain),
    username: withoutEscapes(raw.username),
    password: withoutEscapes(raw.password),
  };
  return JSON.stringify(plain) === JSON.stringify(raw) ? [raw] : [plain, raw];
}

function withoutEscapes(text: string): string {
  return text.replace(/%(?:40|3B|21|3F|20|23|26|3D)/gi, decodeURIComponent);
}
