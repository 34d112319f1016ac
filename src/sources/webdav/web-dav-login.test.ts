/*
 * Checks which addresses a login asks, in which order, and what comes of it. Each case gives
 * canned answers by path; logIn runs the real login against them and returns the outcome beside
 * the paths asked. The order matters as much as the outcome, because each needless try with a
 * wrong password may lock the user out.
 */
import { expect, test } from 'vitest';
import { createHttpClient } from '../../base/http/http-client';
import { connectTestHost, type Reply } from '../../base/http/http-fixture';
import { WebDavConnection } from '../../database/connections/web-dav-connection';
import { HostError } from '../../host/host';
import { logInToWebDav } from './web-dav-login';

const FILES = '<multistatus xmlns="DAV:"><response><href>/</href></response></multistatus>';
/**
 * The code sits in the body and not in the HTTP status, as a file list sends it.
 */
const code = (code: number, message = '', data: unknown = null) => ({
  body: { code, message, data },
});
const basic = btoa('anna:secret');

/** Answers by path; what is missing answers 404. */
async function logIn(answers: Record<string, Reply | 'timeout' | 'untrusted'>, path = '') {
  const { host, requests } = connectTestHost(({ url }) => {
    const answer = answers[new URL(url).pathname] ?? { status: 404, body: '<h1>Not Found</h1>' };
    // A word in place of a reply stands for a request that fails without any answer.
    if (typeof answer === 'string') throw new HostError(answer);
    return answer;
  });
  host.handle('velmora_player', () => null);
  const row = { id: 'w', name: 'NAS', url: 'http://nas', createdAt: 1, path };
  const connection = WebDavConnection.create({ ...row, username: 'anna', password: 'secret' });
  // Failures become text, so that one table can hold tokens and errors alike.
  const outcome = await logInToWebDav(createHttpClient(), connection).catch(
    ({ kind, message }) => `${kind}: ${message}`,
  );
  // Shortens /api/auth/login to /login; the WebDAV places stay whole.
  const asked = requests.map(({ url }) => new URL(url).pathname.replace('/api/auth', ''));
  return [outcome, asked.join(' ')];
}

const api = '/api/auth/login';
/**
 * The places tried when the user has named none, in this order. The last one holds the user name.
 */
const places = '/ /dav/ /webdav/ /remote.php/dav/files/anna/';

// Two /login in a row are the JSON body and then the form; code 200, 401, 402 or 429 ends that
// after one. The places come twice only where no WebDAV was found and no password was refused,
// because the login then tries the standard way once more.
test.each<[string, Parameters<typeof logIn>, string[]]>([
  ['a file list', [{ [api]: code(200, '', { token: 't' }) }], ['t', '/login']],
  ['a file list without a token', [{ [api]: code(200) }], ['', '/login']],
  [
    'WebDAV at its address',
    [{ '/': { body: FILES } }],
    [`webdav_standard:${basic}`, '/login /login /'],
  ],
  [
    'WebDAV further down',
    [{ '/dav/': { status: 207, body: FILES } }],
    [`webdav_standard:${basic}:dav`, '/login /login / /dav/'],
  ],
  [
    'WebDAV in the place that the user named',
    [{ '/my%20films/': { body: FILES } }, 'my films/'],
    [`webdav_standard:${basic}:my films`, '/login /login /my%20films/'],
  ],
  [
    'a second factor for the file list only',
    [{ [api]: code(402, 'no code'), '/dav/': { body: FILES } }],
    [`webdav_standard:${basic}:dav`, '/login / /dav/'],
  ],
  [
    'a wrong password: one try each way, and the first reason',
    [{ [api]: code(401, 'wrong password'), '/dav/': { status: 401 } }],
    ['signedOut: 用户名或密码错误', `/login ${places}`],
  ],
  [
    'a locked door',
    [{ [api]: code(429, 'locked') }],
    ['signedOut: 登录失败次数过多，请几分钟后再试', '/login'],
  ],
  [
    'a wrong password for WebDAV alone',
    [{ '/dav/': { status: 401 } }],
    ['signedOut: 用户名或密码错误', `/login /login ${places}`],
  ],
  ['no WebDAV at all', [{}], ['refused: 没有找到WebDAV服务', `/login /login ${places} ${places}`]],
  [
    'a login by digest',
    [{ '/dav/': { status: 401, headers: { 'www-authenticate': 'Digest realm="nas"' } } }],
    ['signedOut: 该服务器只接受摘要认证（Digest），暂不支持', `/login /login ${places}`],
  ],
  ['silence', [{ [api]: 'timeout' }], ['unreachable: 服务器没有及时回答', '/login']],
  [
    'a certificate that nobody vouches for',
    [{ [api]: 'untrusted' }],
    ['unreachable: 服务器的证书不受信任', '/login'],
  ],
])('logs in to a server with %s', async (_, given, expected) => {
  expect(await logIn(...given)).toEqual(expected);
});
