/*
 * Pins down how media path keys are built and taken apart. One table runs sources with and without
 * connections through `mediaPathKey` and `sourceTypeOf`; the last test reads keys back, including
 * those of lost connections and of other sources.
 */
import { expect, test } from 'vitest';
import { keyPrefix, mediaPathKey, readMediaPathKey, sourceTypeOf } from './media-path-key';

const ID = '0123456789abcdef0123456789abcdef';
const drive = (type: string) => ({ type, hasConnections: false });
const share = (type: string) => ({ type, hasConnections: true });

// Drives build the key from the folder names and ignore the path on the source, while shares do
// the reverse. In the last row that path is already a key and is kept as it is, without a second
// prefix.
test.each([
  // source, its prefix, folder names above, name, path on the source, key
  [drive('local'), keyPrefix('local'), '', 'a.mkv', '/storage/a.mkv', 'local://a.mkv'],
  [drive('115'), keyPrefix('115'), 'Movies/S1', 'b.mkv', '77', '115://Movies/S1/b.mkv'],
  [drive('aliyun'), keyPrefix('aliyun'), 'Movies', 'b.mkv', 'd1:f1', 'aliyun://Movies/b.mkv'],
  [share('nfs'), keyPrefix('nfs', ID), 'x', 'a.mkv', '/vol/x/a.mkv', `nfs://${ID}/vol/x/a.mkv`],
  [share('samba'), keyPrefix('samba', ID), 'x', 'a.mkv', 'vol/a.mkv', `samba://${ID}/vol/a.mkv`],
  // The connection begins browsing in /media, which belongs to the key all the same.
  [
    share('webdav'),
    keyPrefix('webdav', ID),
    '',
    'a.mkv',
    '/media/a.mkv',
    `webdav://${ID}/media/a.mkv`,
  ],
  [share('nfs'), keyPrefix('nfs', null), '', 'a.mkv', '/a.mkv', 'nfs://unknown/a.mkv'],
  [share('nfs'), keyPrefix('nfs', ID), '', 'a', `nfs://${ID}/a`, `nfs://${ID}/a`],
])('%o: %s + %s/%s', (source, prefix, basePath, name, thirdPartId, key) => {
  expect(mediaPathKey(source, prefix, basePath, { name, thirdPartId })).toBe(key);
  expect(sourceTypeOf(key)).toBe(source.type);
});

test('a key is taken apart at the slash that ends the connection id', () => {
  const nfs = share('nfs');
  expect(readMediaPathKey(nfs, `nfs://${ID}/vol/a.mkv`)).toEqual({
    connectionId: ID,
    path: '/vol/a.mkv',
  });
  // For a share, 'unknown' in place of the id reads back as null.
  expect(readMediaPathKey(nfs, 'nfs://unknown/a')).toEqual({ connectionId: null, path: '/a' });
  expect(readMediaPathKey(nfs, 'samba://x/a')).toBeNull();
  // A drive has no connection part, so here 'unknown' is an ordinary folder name and stays in the
  // path, which has no leading slash.
  expect(readMediaPathKey(drive('115'), '115://unknown/a')).toEqual({
    connectionId: '',
    path: 'unknown/a',
  });
});
