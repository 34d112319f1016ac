/*
 * Builds a server that answers the drive's sign-in, token, user, listing and file detail requests
 * from a `DriveFiles` tree. Requests under `/rest/2.0/xpan/` pass through `forUser`, which checks
 * the token first, then the `method` parameter, and only then calls the answer. A listing finds
 * its folder by path, while details are asked for by id, and `itemOf` shapes the entries of both.
 * Tokens live in the `DriveTokens` over the given store; the tree belongs to this one server.
 */
import { DriveTokens } from '../backend/drive-tokens';
import { Reply } from '../frame/reply';
import { type Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { type DriveFile, DriveFiles, inOrder, signInPage } from './drive-files';

/** Above 2^53: whoever reads an id as an ordinary number gets the last digits wrong. */
const FIRST_ID = 90_071_992_547_409_930n;
const EXPIRED = { errno: -6, request_id: 4_500_000_000_000_001 };
const MISSING = { errno: -9, request_id: 4_500_000_000_000_002 };

/** The Baidu drive: folders go by their path, files by a long number, failures by a small one. */
export function makeBaidu(
  app: { readonly baiduClientId: string; readonly baiduClientSecret: string },
  store: Store,
): StandinServer {
  const tokens = new DriveTokens(store);
  const server = new StandinServer(() => EXPIRED);
  const files = new DriveFiles('0', (number) => `${FIRST_ID + BigInt(number)}`);

  const holds = ({ query }: Call) => tokens.holds('baidu', query.get('access_token') ?? '');
  const forUser = (path: string, method: string, answer: (call: Call) => object) =>
    server.route('GET', `/rest/2.0/xpan/${path}`, (call) => {
      // The token is checked before the method, so a request with both wrong gets `EXPIRED`, not
      // `errno: 2`.
      if (!holds(call)) return EXPIRED;
      return call.query.get('method') === method ? answer(call) : { errno: 2 };
    });

  server.route('GET', '/oauth/2.0/authorize', (call) => signInPage('百度网盘', call));
  server.route('GET', '/oauth/2.0/token', ({ query }) => {
    const isApp =
      query.get('client_id') === app.baiduClientId &&
      query.get('client_secret') === app.baiduClientSecret;
    // `renew` is reached only when both the id and the secret match. A wrong secret therefore
    // leaves the refresh token alone and is answered with `invalid_client`.
    const token = isApp && tokens.renew('baidu', query.get('refresh_token') ?? '');
    if (token) return { ...token, scope: 'basic netdisk', session_key: '', session_secret: '' };
    const error = isApp ? 'expired_token' : 'invalid_client';
    return Reply.json({ error, error_description: 'refresh token has been used' }, 400);
  });

  forUser('nas', 'uinfo', () =>
    success({ uk: 4_000_000_203, baidu_name: '影迷百度', netdisk_name: '', vip_type: 0 }),
  );

  forUser('file', 'list', ({ query }) => {
    const folder = files.at(query.get('dir') ?? '/');
    if (!folder?.isFolder) return MISSING;
    const start = Number(query.get('start') ?? 0);
    // `limit` counts only together with `start`: `limit=20` alone still gives up to 1000 entries,
    // while `start=40&limit=20` gives entries 40 to 59.
    const limit = query.has('start') ? Number(query.get('limit') ?? 1000) : 1000;
    const field = (query.get('order') ?? 'name') as 'name' | 'time' | 'size';
    const all = inOrder(folder.children, field, query.get('desc') === '1');
    return success({ list: all.slice(start, start + limit).map(itemOf) });
  });

  forUser('multimedia', 'filemetas', (call) => {
    // The ids are cut out as runs of digits and stay strings. Parsing the list as JSON would round
    // them, and `find` would miss. Ids that are unknown drop out of the answer without an error.
    const ids = call.query.get('fsids')?.match(/\d+/g) ?? [];
    const found = ids.flatMap((id) => files.find(id) ?? []);
    const list = found.map((file) => {
      const { server_filename: filename, ...item } = itemOf(file);
      const dlink = `${call.address}/files/${file.id}?fid=${file.id}`;
      const media_info = { width: 1280, height: 536, duration: 26 };
      return {
        ...item,
        filename,
        ...(call.query.get('dlink') === '1' && { dlink }),
        ...(call.query.get('detail') === '1' && file.kind === 'video' && { media_info }),
      };
    });
    return success({ list });
  });

  // Contents need more than the `dlink` itself: the token must be added to the query, and the
  // User-Agent must equal the server's host name without its port.
  files.serve(server, (call) => holds(call) && call.headers['user-agent'] === hostOf(call));
  return server;
}

const success = (answer: object) => ({ errno: 0, request_id: '4500000000000003', ...answer });

const hostOf = ({ address }: Call) => new URL(address).hostname;

/**
 * `fs_id` is a BigInt so that it can go out as an exact number. Plain `JSON.stringify` throws on
 * one, so whatever writes these replies has to handle it.
 */
function itemOf(file: DriveFile) {
  const { id, name, isFolder, size, changedAt, kind } = file;
  return {
    fs_id: BigInt(id),
    path: pathOf(file),
    server_filename: name,
    size,
    isdir: Number(isFolder),
    category: { video: 1, audio: 2, other: 6 }[kind],
    server_mtime: changedAt,
    server_ctime: changedAt,
  };
}

function pathOf({ parent, name }: DriveFile): string {
  // The root has no parent and yields an empty string, so a file `b` in the top folder `a` becomes
  // `/a/b`.
  return parent ? `${pathOf(parent)}/${name}` : '';
}
