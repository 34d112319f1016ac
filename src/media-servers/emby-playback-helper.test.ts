/*
 * Pins down which address markPlayUrl gives for a media source. Each row passes through the
 * PlaybackInfo reader first, so the reader's defaults are tested along with the address. Rows
 * differ in server kind, in the direct address offered and in container.
 */
import { expect, test } from 'vitest';
import { EmbyConnectionEntity } from '../database/connections/emby-connection-entity';
import { markPlayUrl } from './emby-playback-helper';
import { PlaybackInfo } from './playback-info';

/**
 * The space in the token shows that it is encoded in the query, as a%20b.
 */
const server = EmbyConnectionEntity.create({
  ...{ id: 'c', name: 'c', scheme: 'http', host: 'den', port: 80, createdAt: 1 },
  ...{ userId: 'u', accessToken: 'a b' },
});
/**
 * The address the helper builds itself when it does not use a direct one. Kinds differ in the
 * /emby prefix and in the name of the token parameter.
 */
const own = (kind: string, ending: string, id = 's') =>
  kind === 'jellyfin'
    ? `http://den:80/videos/7/stream.${ending}?MediaSourceId=${id}&PlaySessionId=${id}&Static=true&DeviceId=velmora-device-id&ApiKey=a%20b`
    : `http://den:80/emby/videos/7/stream.${ending}?MediaSourceId=${id}&PlaySessionId=${id}&Static=true&DeviceId=velmora-device-id&api_key=a%20b`;

// The direct address wins unless direct streaming is off or the container is a disc image. With
// several containers named, the file's own ending decides: c.MP4 gives mp4, but /a.b/c has no
// ending after its last slash, so the first name, mov, is used. The unknown ogm becomes mkv.
test.each<[kind: string, source: object, address: string]>([
  [
    'emby',
    { DirectStreamUrl: '/videos/7/a.mkv?x=1' },
    'http://den:80/emby/videos/7/a.mkv?x=1&api_key=a%20b',
  ],
  ['emby', { DirectStreamUrl: '/emby/v?api_key=k' }, 'http://den:80/emby/v?api_key=k'],
  ['jellyfin', { DirectStreamUrl: '/emby/v' }, 'http://den:80/v?ApiKey=a%20b'],
  ['emby', { DirectStreamUrl: 'https://elsewhere/v.mkv' }, 'https://elsewhere/v.mkv'],
  ['emby', { DirectStreamUrl: '/master.m3u8', SupportsDirectStream: false }, own('emby', 'mkv')],
  ['emby', { DirectStreamUrl: '/v', Container: 'ISO' }, own('emby', 'iso')],
  ['jellyfin', { Container: 'mpg', Id: 's' }, own('jellyfin', 'mpeg')],
  ['jellyfin', { Container: 'mov,mp4,m4a', Path: '/a.b/c.MP4' }, own('jellyfin', 'mp4')],
  ['jellyfin', { Container: 'mov,mp4,m4a', Path: '/a.b/c' }, own('jellyfin', 'mov')],
  ['flybull', { Container: 'ogm' }, own('flybull', 'mkv')],
])('%s plays %j', (serviceType, source, address) => {
  // The row is spread last, so it can override the defaults.
  const info = PlaybackInfo({ MediaSources: [{ Id: 's', MediaStreams: [], ...source }] });
  expect(markPlayUrl(info.MediaSources[0]!, { ...server, serviceType }, '7')).toBe(address);
});
