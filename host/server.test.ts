/*
 * Runs the host's server for real and talks to it as a page, a foreign page or a bare TCP client
 * would. One server and one connected page (`app`) are started before the tests and shared by most
 * of them. Handlers and replaced callbacks therefore stay in force for later tests unless a test
 * puts them back. Tests that need odd headers, paths or raw bytes go around `app` and take the
 * right host, cookie and origin from `server.guard`.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { type IncomingMessage, request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import WebSocket from 'ws';
import { HostError, Real } from '../src/host/host';
import type { ConnectedHost } from '../src/host/socket-host';
import type { RunningServer } from './server';
import { connectTo, startTestServer } from './test-place';

let server: RunningServer;
let app: ConnectedHost;

beforeAll(async () => {
  server = await startTestServer({ mediaApiAddress: 'http://media' });
  // Stands for a part of the host under a path prefix: such paths need the cookie, while the page
  // itself does not.
  server.http('/files/', (_request, response) => response.end('secret'));
  app = await connectTo(server);
});
afterAll(async () => {
  app.close();
  await server.close();
});

/**
 * Sends path and headers just as given, so a test can name a foreign `Host` or keep `..` in the
 * path. Resolves as soon as the status and headers are there; `resume()` throws the body away so
 * that the connection does not stay blocked by unread data.
 */
function answerTo(
  path: string,
  headers: Record<string, string>,
  port = server.guard.port,
): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    request({ host: '127.0.0.1', port, path, headers }, (response) => resolve(response.resume()))
      .on('error', reject)
      .end();
  });
}

const statusOf = async (...request: Parameters<typeof answerTo>) =>
  (await answerTo(...request)).statusCode;

test('only the page that this host served may use it', async () => {
  const { host, cookie, origin, port } = server.guard;
  // The same computer on another port is another origin, though browsers still call it the same
  // site.
  const elsewhere = `http://127.0.0.1:${port + 1}`;
  // Each case holds path, headers and expected status. Under "/files/" the cookie must be complete
  // (`replace` cuts off its last character), and an origin may be absent but not foreign. "/"
  // works without a cookie, because its answer is what hands the cookie out.
  const cases: [string, Record<string, string>, number][] = [
    ['/files/a', { host, cookie }, 200],
    ['/files/a', { host, cookie, origin }, 200],
    ['/files/a', { host }, 403],
    ['/files/a', { host, cookie: cookie.replace(/.$/, '') }, 403],
    ['/files/a', { host, cookie, origin: elsewhere }, 403],
    ['/files/a', { host, cookie, 'sec-fetch-site': 'same-site' }, 403],
    ['/files/a', { host: `evil.example:${port}`, cookie }, 403],
    ['/', { host }, 200],
    ['/', { host, origin: 'https://evil.example' }, 403],
    ['/', { host: `evil.example:${port}` }, 403],
  ];
  for (const [path, headers, status] of cases) {
    // Path and headers stand on both sides so that a failure shows which case it was.
    expect([path, headers, await statusOf(path, headers)]).toEqual([path, headers, status]);
  }
});

test('no page of the app can be shown inside another one', async () => {
  const { host } = server.guard;
  // The header must not depend on the spelling of the path: `answer` in the server sets it before
  // the page handler looks at the path.
  for (const path of ['/', '/?a', '/index.html', '/%69ndex.html', '//']) {
    const { headers } = await answerTo(path, { host });
    expect([path, headers['content-security-policy']]).toEqual([path, "frame-ancestors 'none'"]);
  }
});

test('the files of the page are those in its folder, whatever the request is called', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-'));
  mkdirSync(join(folder, 'page'));
  writeFileSync(join(folder, 'page/a.txt'), '');
  writeFileSync(join(folder, 'secret.txt'), '');
  const built = await startTestServer({}, join(folder, 'page'));
  // An encoded slash, plain dot segments and a whole address in place of a path. Each would climb
  // one step above "page", to the secret.txt beside it, if it were simply joined to the folder.
  const up = ['/..%2Fsecret.txt', '/x/../../secret.txt', 'x://a/../../secret.txt'];
  for (const [path, status] of [['/a.txt', 200], ...up.map((path) => [path, 404])] as const) {
    const { port, host } = built.guard;
    const answered = await statusOf(String(path), { host }, port);
    expect([path, answered]).toEqual([path, status]);
  }
  await built.close();
  rmSync(folder, { recursive: true });
});

test('a message that is none ends its own page, not the host', async () => {
  const { cookie, origin, host } = server.guard;
  // Two JSON values that are no objects, a text that is no JSON, and an answer that names no call.
  for (const text of ['null', '7', '{', '{"type":"answer"}']) {
    const socket = new WebSocket(`ws://${host}/channels`, { headers: { cookie, origin } });
    await new Promise((resolve) => socket.on('open', resolve));
    socket.send(text);
    socket.close();
    // The text goes out ahead of the closing frame, so the server has had it by the time the
    // socket is closed.
    await new Promise((resolve) => socket.on('close', resolve));
  }
  expect(app.settings).toBeDefined();
  await expect(app.methodChannel('nobody').invoke('x')).rejects.toThrow();
});

test('sockets ask for the origin and the secret', async () => {
  const { cookie, origin, host } = server.guard;
  // A refused upgrade reaches the client as an error, which counts as false here. Unlike a plain
  // request, a socket without an `Origin` is refused even with the right cookie.
  const opens = (headers: Record<string, string>) =>
    new Promise((resolve) => {
      const socket = new WebSocket(`ws://${host}/channels`, { headers });
      socket.on('error', () => resolve(false));
      socket.on('open', () => {
        socket.close();
        resolve(true);
      });
    });
  expect(await opens({ cookie, origin })).toBe(true);
  expect(await opens({ cookie })).toBe(false);
  expect(await opens({ origin })).toBe(false);
  expect(await opens({ cookie, origin: 'http://localhost' })).toBe(false);
});

test('who asks for a socket and hangs up ends his own, whoever was to answer it', async () => {
  const { host, port } = server.guard;
  // Ends after a header line, without the blank line that closes the head, so that callers can add
  // a header first. No socket is registered for "/", so `upgrade` answers 404 before the missing
  // WebSocket key matters.
  const ask = `GET / HTTP/1.1\r\nHost: ${host}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n`;
  const answerToSocket = (protocol: string) =>
    new Promise<string>((resolve) => {
      const socket = connect(port, '127.0.0.1');
      socket.write(`${ask}Sec-WebSocket-Protocol: ${protocol}\r\n\r\n`);
      socket.on('data', (bytes) => resolve(String(bytes)));
    });
  expect(await answerToSocket('vite-hmr')).toContain('404');

  // The tool for instant reload leaves alone what it does not know.
  const asking = connect(port, '127.0.0.1', () => asking.write(`${ask}\r\n`));
  // This runs before the connection can be up, so the callback is in place when the request
  // arrives. It claims the socket and leaves it unanswered; the promise resolves once the server's
  // side of it has closed.
  await new Promise<void>((resolve) => {
    server.foreignSocket = ({ url, socket }) => {
      // The app's own sockets open again meanwhile.
      if (url !== '/') return false;
      socket.on('close', resolve);
      // A reset, unlike an ordinary end, raises an error on the server's socket. Without the
      // listener that `upgrade` adds first, that error would go unhandled and end the process.
      setImmediate(() => asking.resetAndDestroy());
      return true;
    };
  });
  // The server is shared, so the default comes back before the next test.
  server.foreignSocket = () => false;
  expect(await statusOf('/', { host })).toBe(200);
});

test('calls go both ways, with values and errors', async () => {
  expect(app.settings).toEqual({ mediaApiAddress: 'http://media' });
  const channel = app.methodChannel('echo');
  await expect(channel.invoke('any')).rejects.toMatchObject({ code: 'not_implemented' });

  // Stays registered from here on, so the "not_implemented" check above has to come first.
  server.handle('echo', (method, args) => {
    if (method === 'fail') throw new HostError('broken', 'No power', { volts: 0 });
    return args;
  });
  // The text holds a backslash followed by "u0000", not a null character; it must arrive as those
  // six characters.
  const value = { text: '"#\\u0000', list: [1, 2.5, null, true], name: '影片' };
  expect(await channel.invoke('same', value)).toEqual(value);
  await expect(channel.invoke('fail')).rejects.toMatchObject({
    code: 'broken',
    message: 'No power',
    details: { volts: 0 },
  });

  await expect(server.call('echo', 'any')).rejects.toMatchObject({ code: 'not_implemented' });
  channel.setHandler(() => 'first');
  // Replaces the first handler instead of joining it, so the answer is "second ask"; null then
  // takes it away.
  channel.setHandler((method) => `second ${method}`);
  expect(await server.call('echo', 'ask')).toBe('second ask');
  channel.setHandler(null);
  await expect(server.call('echo', 'ask')).rejects.toMatchObject({ code: 'not_implemented' });
});

test('whole real numbers and long integers keep their kind on the wire', async () => {
  const { cookie, origin, host } = server.guard;
  // A raw socket, because parsing would hide the difference: 2.0 becomes 2, and 2 to the power of
  // 60 would print as 1152921504606847000.
  const raw = new WebSocket(`ws://${host}/channels`, { headers: { cookie, origin } });
  server.handle('numbers', () => ({
    speed: new Real(2),
    small: new Real(0.5),
    id: 2n ** 60n,
    n: 2,
  }));
  const answer = await new Promise((resolve) => {
    // Other messages may come before the answer, so they are passed over.
    raw.on('message', (data) => String(data).includes('answer') && resolve(String(data)));
    raw.on('open', () =>
      raw.send('{"type":"call","id":7,"channel":"numbers","method":"all","args":null}'),
    );
  });
  expect(answer).toContain('{"speed":2.0,"small":0.5,"id":1152921504606846976,"n":2}');
  raw.close();
  // A call without a named page goes to the latest one, so this socket must be gone before the
  // next test calls.
  await new Promise((resolve) => raw.on('close', resolve));
});

test('events reach those who listen, and the page that came last answers calls', async () => {
  const heard: unknown[] = [];
  // Registered before `listen`, or the beginning could be missed; an event sent before the page
  // listens would not be heard.
  const began = new Promise<void>((resolve) => server.onListen('news', resolve));
  const stop = app.eventChannel('news').listen((event) => heard.push(event));
  await began;
  server.emit('news', { count: 1 });
  server.emit('other', 0);

  app.methodChannel('who').setHandler(() => 'first page');
  // This round trip starts after both events were sent, so `heard` can be checked right away
  // without waiting.
  expect(await server.call('who', 'ask')).toBe('first page');
  expect(heard).toEqual([{ count: 1 }]);
  stop();

  const second = await connectTo(server);
  second.methodChannel('who').setHandler(() => 'second page');
  expect(await server.call('who', 'ask')).toBe('second page');
  second.close();
  // The server learns of the closed page a little later, so the call is repeated until the first
  // page answers again.
  await vi.waitFor(async () => expect(await server.call('who', 'ask')).toBe('first page'));
});
