/*
 * Tests requests and the proxy from end to end: the app's client talks to a running test server,
 * which in turn calls a small web server, `outside`, that plays the rest of the world. The three
 * are started once and shared by the tests, so a test must not leave them broken for the next.
 * `outside` chooses its behaviour by path, and its echo tells a test what really arrived.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { type AddressInfo, createServer as createTcpServer } from 'node:net';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { joinFrame } from '../src/host/request-door';
import type { ConnectedHost } from '../src/host/socket-host';
import { limited } from './outside';
import { serveProxy } from './proxy';
import { serveRequests } from './requests';
import type { RunningServer } from './server';
import { Shares } from './shares/shares';
import { connectTo, placeOf, startTestServer } from './test-place';

let server: RunningServer;
let app: ConnectedHost;
let outside: Server;
let url: string;

beforeAll(async () => {
  server = await startTestServer();
  serveRequests(server);
  serveProxy(server, new Shares());
  app = await connectTo(server);
  outside = createServer(answer);
  // Port 0 lets the system choose a free one, so the address is known only after listening has
  // begun.
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  url = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;
});
afterAll(async () => {
  app.close();
  await server.close();
  // `close` alone waits for requests in progress, and those to /silent and /stuck never finish.
  outside.closeAllConnections();
  outside.close();
});

/**
 * Paths without a case of their own, such as /echo, send the body back and describe the request in
 * `x-request`.
 */
async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (request.url === '/silent') return;
  // Headers and a first piece arrive, but the body never ends; /silent does not even send headers.
  if (request.url === '/stuck') {
    response.write('begun');
    return;
  }
  if (request.url === '/moved') {
    response.writeHead(302, { location: '/echo?moved' }).end();
    return;
  }
  if (request.url === '/elsewhere') {
    const { port } = outside.address() as AddressInfo;
    response.writeHead(302, { location: `http://localhost:${port}/echo` }).end();
    return;
  }
  if (request.url === '/otherwise') {
    // Written straight to the socket, since this switches to a protocol that nobody asked for.
    request.socket.end(
      'HTTP/1.1 101 Switching Protocols\r\nConnection: upgrade\r\nUpgrade: x\r\n\r\n',
    );
    return;
  }
  if (request.url === '/packed') {
    response.setHeader('content-encoding', 'gzip');
    response.end(gzipSync('unpacked'));
    return;
  }
  response.setHeader('set-cookie', ['a=1; Path=/', 'b=2']);
  // Node reads and writes header bytes as Latin-1, so those beyond ASCII go back just as they
  // came.
  response.setHeader('x-request', JSON.stringify([request.method, request.url, request.headers]));
  response.end(await buffer(request));
}

test('headers, status and raw bodies pass both ways', async () => {
  const body = new Uint8Array([0, 255, 128, 10]);
  const headers = { 'User-Agent': 'Phone/1', Referer: 'https://drive.example/', Cookie: 'x=y' };
  const response = await app.http.request({
    method: 'PROPFIND',
    url: `${url}/echo`,
    headers,
    body,
  });
  expect(response.status).toBe(200);
  expect([...response.body]).toEqual([...body]);
  // Two cookies are joined by a line break, because a comma may be part of a cookie.
  expect(response.headers['set-cookie']).toBe('a=1; Path=/\nb=2');
  const [method, , sent] = JSON.parse(response.headers['x-request'] ?? '');
  expect(method).toBe('PROPFIND');
  expect(sent).toMatchObject({
    'user-agent': 'Phone/1',
    referer: 'https://drive.example/',
    cookie: 'x=y',
    'content-length': '4',
  });
  const packed = await app.http.request({ method: 'GET', url: `${url}/packed` });
  expect(new TextDecoder().decode(packed.body)).toBe('unpacked');
});

test('a redirect is followed, or left to the caller', async () => {
  const request = { method: 'POST', url: `${url}/moved`, body: 'form' };
  const followed = await app.http.request(request);
  // A POST that meets a 302 goes on as a GET without its body, so the echo is empty. The address
  // is the final one, with the relative location resolved.
  expect([followed.url, followed.body.length]).toEqual([`${url}/echo?moved`, 0]);
  const left = await app.http.request({ ...request, followRedirects: false });
  expect([left.status, left.headers.location]).toEqual([302, '/echo?moved']);
});

test('headers may hold Chinese, and secret ones stay with their host', async () => {
  const headers = { 'X-Device': '小明的手机', 'Blade-Auth': 'mine', Authorization: 'Basic x' };
  const ask = async (path: string) => {
    const request = { method: 'GET', url: url + path, headers, secretHeaders: ['Blade-Auth'] };
    const { headers: answered } = await app.http.request(request);
    return JSON.parse(answered['x-request'] ?? '')[2];
  };
  const same = await ask('/moved');
  expect(same['x-device']).toBe('小明的手机');
  expect([same['blade-auth'], same.authorization]).toEqual(['mine', 'Basic x']);
  // On the other host both are gone: `Blade-Auth` because `secretHeaders` names it,
  // `Authorization` without being named. The ordinary `X-Device` still arrives.
  const other = await ask('/elsewhere');
  expect(other['x-device']).toBeDefined();
  expect([other['blade-auth'], other.authorization]).toEqual([undefined, undefined]);
});

test('what is no message ends nothing, and an answer without an end ends itself', async () => {
  const raw = placeOf(server).openSocket('/requests');
  await new Promise((resolve) => raw.addEventListener('open', resolve));
  // A text, a single byte and a frame around null: none is a request, and the last line of this
  // test shows that the server still answers after them.
  for (const message of ['text', new Uint8Array([9]), joinFrame(null)]) raw.send(message);
  raw.close();
  // 128 MiB, given three times: 384 MiB run through `limited` while only one piece is held in
  // memory.
  const piece = Buffer.alloc(2 ** 27);
  const endless = async () => {
    for await (const _ of limited(Readable.from([piece, piece, piece]))) {
      // What comes is of no matter.
    }
  };
  await expect(endless()).rejects.toMatchObject({ code: 'unreachable' });
  expect((await app.http.request({ method: 'GET', url: `${url}/echo` })).status).toBe(200);
});

test('what goes wrong has a name', async () => {
  const get = (path: string, more = {}) =>
    app.http.request({ method: 'GET', url: url + path, ...more });
  await expect(get('/silent', { timeout: 30 })).rejects.toMatchObject({ code: 'timeout' });
  // The time limit also covers a body that stops halfway, not just the wait for the headers.
  await expect(get('/stuck', { timeout: 30 })).rejects.toMatchObject({ code: 'timeout' });
  // In turn: an unexpected change of protocol, a port where nothing should listen, a scheme other
  // than HTTP, and no URL at all.
  for (const address of [
    `${url}/otherwise`,
    'http://127.0.0.1:1/',
    'file:///etc/passwd',
    'no address',
  ]) {
    const failed = app.http.request({ method: 'GET', url: address });
    await expect(failed).rejects.toMatchObject({ code: 'unreachable' });
  }
  const control = new AbortController();
  const cancelled = get('/silent', { signal: control.signal });
  control.abort();
  await expect(cancelled).rejects.toMatchObject({ code: 'cancelled' });
});

test('what only asks is sent again when its kept connection was closed, and none is kept for long', async () => {
  const asked: string[] = [];
  let open = 0;
  // Closes a connection just when it is used again.
  const server = createTcpServer((socket) => {
    // Counts the connections still open, so that the end of the test can see the kept one go.
    open++;
    let isUsed = false;
    socket.on('close', () => open--).on('error', () => {});
    socket.on('data', (data) => {
      // The first word of an HTTP request is its method, so `asked` lists what reached the server,
      // repeats included.
      asked.push(data.toString().split(' ', 1)[0]!);
      if (isUsed) return socket.destroy();
      isUsed = true;
      socket.write('HTTP/1.1 200 OK\r\nContent-Length: 1\r\n\r\nx');
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const ask = (method: string, repeatable?: boolean) =>
    app.http.request({ method, url: address, repeatable });
  // Opens the connection that the next call finds closed. That second GET is then sent again on a
  // new one, which makes three GETs for two calls.
  await ask('GET');
  expect((await ask('GET')).status).toBe(200);
  expect((await ask('POST', true)).status).toBe(200);
  // `repeatable` overrides the method both ways: the POST above was sent twice, this GET only
  // once.
  await expect(ask('GET', false)).rejects.toMatchObject({ code: 'unreachable' });
  // Leaves a used connection behind again, without which the POST below would simply succeed.
  await ask('GET');
  await expect(ask('POST')).rejects.toMatchObject({ code: 'unreachable' });
  // Eight requests for six calls: only the second GET and the repeatable POST were sent twice.
  expect(asked.join(' ')).toBe('GET GET GET POST POST GET GET POST');
  // Leaves one idle connection, which the client has to close by itself within 30 seconds.
  await ask('GET');
  await vi.waitFor(() => expect(open).toBe(0), 30_000);
  server.close();
});

test('slow answers hold up no others', async () => {
  // Thirty unanswered requests would use up a small pool of connections, and the echo below would
  // then wait forever.
  const controls = Array.from({ length: 30 }, () => new AbortController());
  const slow = controls.map(({ signal }) =>
    app.http.request({ method: 'GET', url: `${url}/silent`, signal }),
  );
  // Listens for the results before anything is aborted, so no rejection goes unhandled.
  const settled = Promise.allSettled(slow);
  expect((await app.http.request({ method: 'GET', url: `${url}/echo` })).status).toBe(200);
  for (const control of controls) control.abort();
  expect((await settled).every((result) => result.status === 'rejected')).toBe(true);
});

test('pictures and films come with headers and ranges', async () => {
  const address = app.http.address(`${url}/echo?片`, { 'User-Agent': 'Phone/1' });
  const response = await placeOf(server).fetch(address, { headers: { range: 'bytes=5-' } });
  expect(response.status).toBe(200);
  // The proxy passes back only the headers on its list, and cookies are not among them.
  expect(response.headers.get('set-cookie')).toBeNull();
  // The address alone does not suffice: a plain `fetch`, without what `placeOf(server)` adds, is
  // refused.
  expect((await fetch(address)).status).toBe(403);
});
