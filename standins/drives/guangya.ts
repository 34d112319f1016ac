/*
 * Builds a server whose `/openapi/v1/` requests must carry a fresh signature and a token, checked
 * in that order by `forUser` before any answer is made. Tokens come from the device logins added
 * to the same server, which share its `DriveTokens`. Folders and files are looked up by id; a
 * video's detail yields the `bizId` that its playback address then requires. Failures are told by
 * `code` in the body, mostly through `refusal`.
 */
import { createHash } from 'node:crypto';
import { DriveTokens } from '../backend/drive-tokens';
import { Reply } from '../frame/reply';
import { type Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { type DriveFile, DriveFiles, inOrder, signInPage } from './drive-files';
import { type GuangyaKeys, serveDeviceLogins } from './guangya-device-logins';

const refusal = (code: number, msg: string) => ({ code, msg });
const EXPIRED = refusal(117, 'token expired');
const MISSING = refusal(1404, 'file not found');

/**
 * The position is the value of `orderBy`: 1 sorts by size, 3 by time, 0 and 2 by name. A missing
 * value becomes 0, and one outside the list falls back to the name.
 */
const fields = ['name', 'size', 'name', 'time'] as const;
const kinds = { video: 2, audio: 3, other: 1 } as const;

/** The Guangya drive: its requests are signed, and its logins confirmed in its app or on a page. */
export function makeGuangya(
  keys: GuangyaKeys,
  store: Store,
  confirmsAfter?: number,
): StandinServer {
  const tokens = new DriveTokens(store);
  const server = new StandinServer(() => EXPIRED);
  const files = new DriveFiles('', (number) => `gy${1_000_000 + number}`);
  serveDeviceLogins(server, keys, tokens, confirmsAfter);

  const forUser = (path: string, answer: (call: Call) => unknown) =>
    server.route('GET', `/openapi/v1/${path}`, (call) => {
      if (!isSigned(call, keys)) return refusal(403, 'invalid sign');
      const token = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1] ?? '';
      return tokens.holds('guangya', token) ? answer(call) : EXPIRED;
    });

  // The real page only keeps the challenge; whoever fetches the login proves that he knows more.
  server.route('GET', '/oauth/', (call) => {
    const { query } = call;
    // The `state` doubles as the secret behind the challenge: `code_challenge` must be the SHA-256
    // of `state` in base64url, without padding.
    const state = createHash('sha256').update(query.get('state') ?? '');
    const isProven = query.get('code_challenge') === state.digest('base64url');
    return isProven ? signInPage('光鸭', call) : new Reply(400, 'invalid code_challenge');
  });

  forUser('user/get_user_info', () =>
    success({ userId: 'gy-user-1', nickName: '影迷光鸭', avatar: '', vipStatus: 0 }),
  );

  forUser('file/get_file_list', ({ query }) => {
    // The root's id is the empty string, so a request without `parentId` lists the top of the
    // drive.
    const folder = files.find(query.get('parentId') ?? '');
    if (!folder) return MISSING;
    const field = fields[Number(query.get('orderBy'))] ?? 'name';
    const all = inOrder(folder.children, field, query.get('sortType') === '1');
    const size = Number(query.get('pageSize'));
    // Pages count from 0: `page=2&pageSize=50` begins at entry 100. Without `pageSize` the list is
    // empty, though `total` still tells how many there are.
    const start = Number(query.get('page')) * size;
    return success({ total: all.length, list: all.slice(start, start + size).map(entryOf) });
  });

  forUser('file/get_file_detail', ({ query }) => {
    const file = files.find(query.get('fileId') ?? '');
    // An unknown id is a success with empty data here, unlike in the listing, so callers must
    // check for `fileInfo`.
    if (!file) return success({});
    const info = { resolutionName: '高清', resolution: { width: 1280, height: 720 } };
    const videoResource = file.kind === 'video' ? [{ info, bizId: `biz-${file.id}` }] : [];
    return success({ fileInfo: entryOf(file), videoResource });
  });

  const addressOf = (file: DriveFile | undefined, { address }: Call) =>
    file ? success({ signedURL: `${address}/files/${file.id}`, urlDuration: 14400 }) : MISSING;
  forUser('file/get_vod_download_url', (call) => {
    const file = files.find(call.query.get('fileId') ?? '');
    // The `bizId` has to be the one that the detail gave for this very file. Any other is answered
    // like a missing file.
    return addressOf(call.query.get('bizId') === `biz-${file?.id}` ? file : undefined, call);
  });
  forUser('file/get_res_download_url', (call) =>
    addressOf(files.find(call.query.get('fileId') ?? ''), call),
  );

  // The addresses given out carry neither token nor signature, so the contents are served without
  // asking for them.
  files.serve(server, () => true);
  return server;
}

const success = (data: unknown) => ({ code: 0, msg: 'success', data });

/** A signature counts for the time at which it was made. */
function isSigned({ headers }: Call, keys: GuangyaKeys): boolean {
  const { guangyaClientId: id, guangyaSigningSecret: secret } = keys;
  const { timestamp, sign, traceparent } = headers;
  const text = `client_id=${id}&timestamp=${timestamp}&secret=${secret}`;
  // The `sign` is the MD5 in lowercase hex of exactly the text above, so order and spelling of its
  // parts matter. The timestamp is in seconds and may be off by less than 300 either way; a
  // missing one becomes NaN and fails the comparison. The content type must match to the letter,
  // so an added charset fails too.
  return (
    headers.client_id === id &&
    Math.abs(Date.now() / 1000 - Number(timestamp)) < 300 &&
    sign === createHash('md5').update(text).digest('hex') &&
    /^00-[0-9a-f]{32}-[0-9a-f]{16}-01$/.test(String(traceparent)) &&
    headers['content-type'] === 'application/json'
  );
}

/**
 * Folders have the kind `other`, which would give `fileType` 1, so `isFolder` is asked first.
 */
function entryOf({ id, name, parent, isFolder, size, kind, changedAt }: DriveFile): object {
  return {
    fileId: id,
    fileName: name,
    fileSize: size,
    parentId: parent?.id ?? '',
    resType: isFolder ? 2 : 1,
    fileType: isFolder ? 0 : kinds[kind],
    mineType: '',
    ctime: changedAt,
  };
}
