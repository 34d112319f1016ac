import type { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { baseAddress, isOwnAddress, MediaServerCompat } from './media-server-compat';
import type { PlaybackMediaSource } from './playback-info';

/** Endings of addresses; a film of any other kind is called .mkv. */
const extensions = new Set(
  'mkv mp4 avi mov wmv flv webm m4v ts m2ts mpeg ogv asf iso strm'.split(' '),
);
const DISC_IMAGES = ['iso', 'ISO'];

/** Where a file of an item can be played. */
export function markPlayUrl(
  source: PlaybackMediaSource,
  connection: EmbyConnectionEntity,
  itemId: string,
): string {
  const { Id, Container, DirectStreamUrl, SupportsDirectStream } = source;
  if (DirectStreamUrl && SupportsDirectStream && !DISC_IMAGES.includes(Container)) {
    return serverFileAddress(DirectStreamUrl, connection);
  }
  const { accessToken } = connection;
  if (!accessToken) throw new Error('No access token for a play address');
  const compat = MediaServerCompat.fromConnection(connection);
  const path = `/videos/${encodeURIComponent(itemId)}/stream.${extensionOf(source)}`;
  const query = [
    ['MediaSourceId', Id],
    ['PlaySessionId', Id],
    ['Static', 'true'],
    ['DeviceId', 'velmora-device-id'],
    [compat.tokenQueryName, accessToken],
  ].map(([name, value]) => `${name}=${encodeURIComponent(value!)}`);
  return `${baseAddress(connection)}${compat.path(path)}?${query.join('&')}`;
}

/**
 * The whole address of a file that a server names, with the token that it wants to see there. A file
 * on another host is nobody's business but that host's: its address stays as it is.
 */
export function serverFileAddress(path: string, connection: EmbyConnectionEntity): string {
  const compat = MediaServerCompat.fromConnection(connection);
  const isWhole = /^https?:\/\//i.test(path);
  const address = isWhole ? path : baseAddress(connection) + compat.adaptPath(path);
  const { accessToken } = connection;
  if (!accessToken || !isOwnAddress(address, connection) || HAS_TOKEN.test(address)) return address;
  const separator = address.includes('?') ? '&' : '?';
  return `${address}${separator}${compat.tokenQueryName}=${encodeURIComponent(accessToken)}`;
}
const HAS_TOKEN = /[?&](api_key|apikey|x-emby-token)=/i;

/** Some servers name everything that a file's format may be called: "mov,mp4,m4a". */
function extensionOf({ Container, Path }: PlaybackMediaSource): string {
  const [first = '', ...others] = Container.toLowerCase().split(',');
  const ending = /\.(\w+)$/.exec(Path)?.[1]?.toLowerCase() ?? '';
  const name = others.length > 0 && extensions.has(ending) ? ending : first;
  if (name === 'mpg') return 'mpeg';
  return extensions.has(name) ? name : 'mkv';
}
