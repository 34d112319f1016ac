/*
 * Checks the standard WebDAV client against fixed 207 answers: how entries get names and paths,
 * what a request looks like, which answers are refused, and that long ones leave room for other
 * work. Each client gets one answer for all its requests, mostly built from `response` and
 * `multistatus`.
 */
import { expect, test, vi } from 'vitest';
import { createHttpClient } from '../../base/http/http-client';
import { connectTestHost } from '../../base/http/http-fixture';
import { StandardWebDavClient } from './standard-web-dav-client';

/**
 * Basic credentials are split at the first colon, so a password may hold one itself.
 */
const login = { url: 'https://nas:8443', username: 'anna', password: 'pa:ss' };

function connectedClient(answer: string, root = '') {
  const { host, requests } = connectTestHost(() => ({ status: 207, body: answer }));
  host.handle('velmora_player', () => null);
  return { client: new StandardWebDavClient(createHttpClient(), login, root), requests };
}
const response = (href: string, properties = '') =>
  `<D:response><D:href>${href}</D:href><D:propstat><D:prop>${properties}</D:prop>` +
  '<D:status>HTTP/1.1 200 OK</D:status></D:propstat></D:response>';
const multistatus = (...responses: string[]) =>
  `<?xml version="1.0"?>\n<D:multistatus xmlns:D="DAV:">${responses.join('\n')}</D:multistatus>\n`;

/**
 * Puts the shown name beside the path, since a display name changes only the former.
 */
const names = async (answer: string) => {
  const { files } = await connectedClient(answer).client.getDirList('/media/老片');
  return files.map(({ name, path, isDirectory }) => `${name}${isDirectory ? '/' : ''} ${path}`);
};
/**
 * The escapes are lower case while the client writes upper case, so the folder is recognised among
 * the answers only after decoding.
 */
const folder = '/media/%e8%80%81%e7%89%87/';

// A "+" stays a plus, and "100%.mkv", which cannot be decoded, is kept as written. Where no
// address matches the folder, as with "/other/", the index is -1 and the first answer is dropped
// instead.
test.each([
  [
    'names from addresses, however they are written',
    [response(folder), response(`${folder}A%20%2b%20B+C/`), response(`${folder}100%.mkv`)],
    ['A + B+C/ /media/老片/A + B+C', '100%.mkv /media/老片/100%.mkv'],
  ],
  [
    'a display name is only shown',
    [response(folder), response(`${folder}1.mkv`, '<D:displayname>R &amp; J</D:displayname>')],
    ['R & J /media/老片/1.mkv'],
  ],
  [
    'whole addresses of a server behind a proxy, the folder itself last',
    [response(`http://inner${folder}a.mkv`), response(`http://inner${folder}`)],
    ['a.mkv /media/老片/a.mkv'],
  ],
  [
    'a folder that calls itself by another name stands first',
    [response('/other/'), response('/other/a.mkv')],
    ['a.mkv /media/老片/a.mkv'],
  ],
  ['an empty folder', [response(folder)], []],
])('lists a folder: %s', async (_, responses, expected) => {
  expect(await names(multistatus(...responses))).toEqual(expected);
});

test('takes what a server has, and not the names of what it has not', async () => {
  const answer = `<multistatus xmlns="DAV:"><response xmlns:g0="DAV:"><href>/a%20b.mkv</href>
    <propstat><prop><g0:displayname/><g0:getcontentlength/></prop><status>HTTP/1.1 404 Not Found</status></propstat>
    <propstat><prop><g0:getcontentlength>734003200</g0:getcontentlength>
      <g0:getlastmodified>Fri, 25 Dec 2026 04:29:00 GMT</g0:getlastmodified><g0:resourcetype/></prop>
      <status>HTTP/1.1 200 OK</status></propstat></response></multistatus>`;
  // The asked path lacks the root "/dav", so the client puts it in front. The raw address keeps
  // the href as the server wrote it, here without that root.
  const { client, requests } = connectedClient(answer, '/dav');
  expect(await client.getFileInfo('/老片 #1;@/a b.mkv')).toEqual({
    name: 'a b.mkv',
    path: '/dav/老片 #1;@/a b.mkv',
    isDirectory: false,
    size: 734003200,
    modified: 'Fri, 25 Dec 2026 04:29:00 GMT',
    rawUrl: 'https://nas:8443/a%20b.mkv',
  });
  // An unescaped "#" would start a fragment and cut the path short.
  expect(requests[0]).toMatchObject({
    method: 'PROPFIND',
    url: 'https://nas:8443/dav/%E8%80%81%E7%89%87%20%231%3B%40/a%20b.mkv',
    headers: { Authorization: `Basic ${btoa('anna:pa:ss')}`, Depth: '1' },
  });
});

// The last 30 characters are exactly the closing tags of the last response and of the whole, plus
// the line break.
test.each([
  ['a cut answer', multistatus(response('/'), response('/a.mkv')).slice(0, -30)],
  ['a page for people', '<!DOCTYPE html><html><body>Welcome</body></html>'],
  ['nothing', ''],
])('never takes %s for an empty folder', async (_, answer) => {
  const { client } = connectedClient(answer);
  await expect(client.getDirList('')).rejects.toMatchObject({ kind: 'refused' });
  // With no root given, each possible place is tried and fails before this rejects.
  await expect(client.testConnection('')).rejects.toMatchObject({ kind: 'refused' });
});

test('a long folder is read in short steps', async () => {
  const files = Array.from({ length: 40_000 }, (_, index) => response(`/${index}.mkv`));
  const { client } = connectedClient(multistatus(response('/'), ...files));
  const others = vi.fn();
  // The timer can fire only when reading gives way to the event loop; one unbroken run would leave
  // `others` uncalled.
  const timer = setInterval(others, 1);
  expect((await client.getDirList('')).files).toHaveLength(40_000);
  clearInterval(timer);
  expect(others).toHaveBeenCalled();
});
