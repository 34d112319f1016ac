/*
 * Builds a server that lists folders page by page and gives details, download addresses and video
 * streams for files by id. The drive requests go through `forUser`, which wants both a fixed
 * `platform` header and a bearer token, and answers `EXPIRED` if either is wrong. Listings share
 * one clock, so they also depend on when the last one was made. `entryOf` shapes files for
 * listings and details alike.
 */
import { DriveTokens } from '../backend/drive-tokens';
import { type Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { type DriveFile, DriveFiles, inOrder, signInPage } from './drive-files';

/** Ordinary numbers of JavaScript would take several of these for one. */
const FIRST_ID = 9_100_000_000_000_000n;

const refusal = (code: number, message: string) => ({ code, message, data: null });
const EXPIRED = refusal(401, 'token is invalid');
const MISSING = refusal(5066, '文件不存在');

const orders = { file_name: 'name', update_date: 'time', file_size: 'size' } as const;

/** The 123 drive: its ids are long numbers, and a folder may be listed once a second. */
export function makePan123(store: Store): StandinServer {
  const tokens = new DriveTokens(store);
  const server = new StandinServer(() => EXPIRED);
  const files = new DriveFiles('0', (number) => `${FIRST_ID + BigInt(number)}`);
  // One time for the whole server, not for each user or folder: listing two different folders
  // within a second gets the second one refused.
  let lastListing = 0;

  const forUser = (path: string, answer: (call: Call) => unknown) =>
    server.route('GET', path, (call) => {
      const token = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1] ?? '';
      const isKnown = call.headers.platform === 'open_platform' && tokens.holds('123', token);
      return isKnown ? answer(call) : EXPIRED;
    });

  server.route('GET', '/auth', (call) => signInPage('123', call));

  forUser('/api/v1/user/info', () =>
    success({ uid: 1810000123, nickname: '影迷123', mail: '', vip: false, vipInfo: null }),
  );

  forUser('/api/v1/file/list', ({ query }) => {
    if (Date.now() - lastListing < 1000) return refusal(429, '操作频繁，请稍后再试');
    // Set after the check, so refused attempts do not lengthen the wait, and before the lookup, so
    // asking for an unknown folder uses up the second as well.
    lastListing = Date.now();
    // The root has the id `0`, so leaving out `parentFileId` does not list the top but is refused.
    const folder = files.find(query.get('parentFileId') ?? '');
    if (!folder) return refusal(1, '目录不存在');
    const field = orders[(query.get('orderBy') ?? '') as 'file_name'] ?? 'name';
    const all = inOrder(folder.children, field, query.get('orderDirection') === 'desc');
    // The cap comes before the start is reckoned, so pages stay without gaps: `limit=500&page=2`
    // begins at entry 100, not 500. Pages count from 1.
    const limit = Math.min(Number(query.get('limit')), 100);
    const start = (Number(query.get('page')) - 1) * limit;
    const fileList = all.slice(start, start + limit).map(entryOf);
    return { ...success({ total: all.length, fileList }), 'x-traceID': `${start}` };
  });

  forUser('/api/v1/file/detail', ({ query }) => {
    const file = files.find(query.get('fileID') ?? '');
    return file ? success({ ...entryOf(file), trashed: 0 }) : MISSING;
  });

  forUser('/api/v1/file/download_info', ({ query, address }) => {
    const file = files.find(query.get('fileId') ?? '');
    return file ? success({ downloadUrl: `${address}/files/${file.id}` }) : MISSING;
  });

  forUser('/api/v1/video/transcode/list', ({ query, address }) => {
    const file = files.find(query.get('fileId') ?? '');
    // An unknown id and a file that is no video are answered alike.
    if (file?.kind !== 'video') return MISSING;
    const stream = { duration: 26.1, status: 255, bitRate: 2_500_000, progress: 100 };
    // `resolution` only makes the two addresses differ; the same file is served for both, since
    // contents are looked up by the id alone.
    const url = `${address}/files/${file.id}?resolution=`;
    const list = [1080, 720].map((height) => {
      return { ...stream, url: `${url}${height}`, resolution: `${height}p`, height };
    });
    return success({ status: 255, list });
  });

  files.serve(server, () => true);
  return server;
}

const success = (data: unknown) => ({ code: 0, message: 'ok', data });
const categories = { audio: 1, video: 2, other: 0 } as const;

function entryOf({ id, name, parent, isFolder, size, kind, changedAt }: DriveFile): object {
  // `toISOString` writes UTC, so eight hours are added first and the result is labelled +0800
  // below. A `changedAt` of 1_767_585_660 is 04:01 in UTC and comes out as 12:01:00. The shift
  // also moves the day when it passes midnight.
  const inChina = new Date((changedAt + 8 * 3600) * 1000).toISOString();
  const time = `${inChina.slice(0, 10)} ${inChina.slice(11, 19)} +0800 CST`;
  return {
    fileID: BigInt(id),
    filename: name,
    parentFileId: BigInt(parent?.id || 0),
    type: Number(isFolder),
    size,
    contentType: '0',
    category: categories[kind],
    status: 2,
    createAt: time,
    updateAt: time,
  };
}
