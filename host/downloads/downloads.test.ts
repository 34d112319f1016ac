/*
 * Tests downloads from the app's call down to the files on the disk, against a small HTTP server
 * on this machine. Each test puts a function into `answer` before it starts a transfer, and
 * `asked` keeps the requests that came in. Transfers end through events, not through the answer to
 * `start`, so the tests wait for the last entry in `changes`. The half-finished files beside the
 * film are read directly.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DownloadChange } from '../../src/host/host';
import type { ConnectedHost } from '../../src/host/socket-host';
import { appFolders } from '../folders';
import type { RunningServer } from '../server';
import { connectTo, startTestServer } from '../test-place';
import { serveDownloads } from './downloads';

const path = `${appFolders.documents}/downloads/远星.mkv`;
/**
 * 200,000 bytes, so `half` is 100,000.
 */
const film = Buffer.from('0123456789'.repeat(20_000));
const half = film.length / 2;

let server: RunningServer;
let app: ConnectedHost;
let source: ReturnType<typeof createServer>;
let answer: (request: IncomingMessage, response: ServerResponse) => void;
let asked: IncomingMessage[];
let changes: DownloadChange[];

beforeEach(async () => {
  server = await startTestServer();
  serveDownloads(server);
  app = await connectTo(server);
  changes = [];
  app.downloads.onChange((change) => changes.push(change));
  asked = [];
  // `answer` is looked up at each request, which lets a test change the server's behaviour between
  // two transfers.
  source = createServer((request, response) => {
    asked.push(request);
    answer(request, response);
  });
  // Port 0 lets the system pick a free one; `start` reads it back from the address.
  await new Promise<void>((resolve) => source.listen(0, '127.0.0.1', resolve));
});
afterEach(async () => {
  app.close();
  await server.close();
  // One test leaves an answer half sent; such a connection would keep the source from closing.
  source.closeAllConnections();
  source.close();
});

const real = (ending = '') => join(server.dataFolder, 'documents/downloads/远星.mkv') + ending;
const start = (headers?: Record<string, string>) =>
  app.downloads.start(path, {
    url: `http://127.0.0.1:${(source.address() as AddressInfo).port}/a?token=1`,
    headers,
  });
/**
 * Empties the list as it takes the last change, so the next wait cannot be satisfied by the end of
 * an earlier transfer.
 */
const ended = async () => {
  await expect.poll(() => changes.at(-1)?.state).toMatch(/done|failed/);
  const [last] = changes.splice(0).slice(-1);
  return last;
};

/** As a server does that knows ranges, whatever its file is by now. */
const serve =
  (content: Buffer, headers: Record<string, string> = {}) =>
  ({ headers: { range } }: IncomingMessage, response: ServerResponse) => {
    // `bytes=100000-` gives 100000; without a range the answer starts at 0.
    const from = Number(/\d+/.exec(range ?? '')?.[0] ?? 0);
    const place = { 'content-range': `bytes ${from}-${content.length - 1}/${content.length}` };
    const length = { 'content-length': content.length - from };
    response.writeHead(range ? 206 : 200, { ...headers, ...length, ...(range && place) });
    response.end(content.subarray(from));
  };

/** The line breaks in the middle of the film. */
async function breakOff(headers: Record<string, string> = {}): Promise<void> {
  // The header promises the full length, so the client can tell that the end came too early.
  answer = (_, response) => {
    response.writeHead(200, { ...headers, 'content-length': film.length });
    response.write(film.subarray(0, half), () => response.destroy());
  };
  await start();
  expect(await ended()).toMatchObject({ path, state: 'failed', error: 'unreachable' });
  expect(existsSync(real())).toBe(false);
}

test('goes on where it broke off, also when the host was started anew', async () => {
  await breakOff();
  // How much reached the disk before the break can vary, so the expected range is built from the
  // file's real length and not from `half`.
  const { length } = readFileSync(real('.part'));
  expect(length).toBeGreaterThan(0);
  answer = serve(film);
  await start({ 'User-Agent': 'the app' });
  expect(await ended()).toMatchObject({ state: 'done', received: film.length });
  expect(asked.at(-1)?.headers).toMatchObject({
    range: `bytes=${length}-`,
    'user-agent': 'the app',
  });
  expect(readFileSync(real()).equals(film)).toBe(true);
  expect(existsSync(real('.part')) || existsSync(real('.part.json'))).toBe(false);
});

/**
 * 12 bytes more than the film: the total in `content-range` is 200012 and not 200000, which gives
 * the other file away.
 */
const longer = Buffer.concat([Buffer.from('another film'), film]);
/**
 * `reverse` works in place, hence the copy. The length stays the same, so only the tag or the
 * bytes can show the difference.
 */
const other = Buffer.from(film).reverse();
test.each<[string, Buffer, (content: Buffer) => typeof answer]>([
  ['ignores the range', other, (content) => (_, response) => response.end(content)],
  ['has a file of another length', longer, (content) => serve(content)],
  ['has another file of that length', other, (content) => serve(content, { etag: '"2"' })],
  [
    'has a shorter file',
    film.subarray(0, 9),
    (content) => (request, response) => {
      // The kept part reaches beyond these 9 bytes. After the 416 the transfer asks once more
      // without a range and gets the whole file.
      if (request.headers.range) response.writeHead(416).end();
      else response.end(content);
    },
  ],
])('begins anew when the server %s', async (_, content, serveNow) => {
  await breakOff({ etag: '"1"' });
  answer = serveNow(content);
  await start();
  expect(await ended()).toMatchObject({ state: 'done' });
  expect(readFileSync(real()).equals(content)).toBe(true);
});

// Each of these answers is refused before `begin` would delete the old part: by its status, by its
// type, or because no first piece comes.
test('an answer that is no film fails, and what had arrived stays', async () => {
  await breakOff();
  const before = readFileSync(real('.part'));
  for (const [status, type, content] of [
    [403, 'video/mp4', 'log in'],
    [200, 'text/html; charset=utf-8', 'log in'],
    [200, 'video/mp4', ''],
  ] as const) {
    answer = (_, response) => response.writeHead(status, { 'content-type': type }).end(content);
    await start();
    expect(await ended()).toMatchObject({ state: 'failed', error: 'refused' });
  }
  expect(readFileSync(real('.part')).equals(before)).toBe(true);
});

test('a transfer is stopped, started again at once, and removed with its file', async () => {
  // Sends half and leaves the answer open, so the transfer keeps running until it is stopped.
  answer = (_, response) => {
    response.writeHead(200, { 'content-length': film.length });
    response.write(film.subarray(0, half));
  };
  await start();
  await expect.poll(() => changes.at(-1)?.state).toBe('running');
  expect(await app.downloads.running()).toMatchObject([{ path, total: film.length }]);
  // Not awaited, so that the new start can meet a transfer that is still winding down. A stopped
  // one reports no end, so the `done` below belongs to the second.
  const stopped = app.downloads.stop(path);
  answer = serve(film);
  await start();
  await stopped;
  expect(await ended()).toMatchObject({ state: 'done' });
  expect(readFileSync(real()).equals(film)).toBe(true);

  await app.downloads.remove(path);
  expect(existsSync(real())).toBe(false);
  expect(await app.downloads.running()).toEqual([]);
  // The file exists where the path would lead, so the rejection cannot come from its absence.
  writeFileSync(join(server.dataFolder, 'secrets'), 'x');
  await expect(app.downloads.remove('/data/app/documents/../secrets')).rejects.toThrow();
});
