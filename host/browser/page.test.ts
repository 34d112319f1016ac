import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../scripts/browser';
import type { Host, WebView, WebViewEvent } from '../../src/host/host';
import { bundle, layerTag, serveLayerScript } from '../layer-script';
import type { RunningServer } from '../server';
import { startTestServer } from '../test-place';
import { serveWebViews } from '../web-views';
import { serveWindow } from '../window';

/**
 * State that lives in the app's page, not in the test process: `open` fills the last three, and a
 * reload loses them.
 */
declare global {
  interface Window {
    connected: Promise<Host>;
    view: WebView;
    events: WebViewEvent[];
    asked: string[];
  }
}

/** A drive's login as it is: it sets a cookie, asks, and leads to an address of another server. */
function outsidePages(port: () => number): Server {
  // The port is asked for at each request, since it exists only once the server listens.
  return createServer((request, response) => {
    response.setHeader('content-type', 'text/html');
    response.setHeader('x-frame-options', 'DENY');
    const other = `http://localhost:${port()}`;
    if (request.url === '/login') {
      response.setHeader('set-cookie', 'session=7; HttpOnly');
      // Node writes header text as latin1, so the UTF-8 bytes are disguised as such characters to
      // go out unchanged.
      response.setHeader('x-greeting', Buffer.from('你好').toString('latin1'));
      const content = `<!doctype html><html><head><title>Login</title></head><body>
        <a id="go" href="/go">go</a> <a id="app" href="launcher://shop/x">app</a>
        <a id="other" href="${other}/done?direct">other</a>
        <form method="post" action="/go"><button>Allow</button></form></body></html>`;
      // With a text the header would be written as one, too.
      response.end(Buffer.from(content));
    } else if (request.url === '/go') {
      // The cookie becomes part of the address, so a test can read from the final URL what was
      // sent: `/done?session=7`, or `/done?undefined` without one.
      response.writeHead(302, { location: `${other}/done?${request.headers.cookie}` }).end();
    } else if (request.url === '/boxed') {
      // A sandbox without `allow-same-origin` takes the page's origin away.
      response.setHeader('content-security-policy', "default-src 'none'; sandbox allow-scripts");
      response.end('<title>Boxed</title>');
    } else if (request.url === '/around') {
      // The frame starts at an address of the same site and only then is redirected to the other
      // one, whose `/login` forbids framing.
      response.end(
        `<title>Around</title><iframe src="/to?${encodeURIComponent(`${other}/login`)}">`,
      );
    } else if (request.url === '/open') {
      // This page must be frameable, or the script test would succeed for the wrong reason. Its
      // reply waits for a later task, so that other listeners to the same message have finished
      // before `window.ran` is read.
      response.removeHeader('x-frame-options');
      response.end(`<title>Open</title><script>
        onmessage = () => setTimeout(() => parent.postMessage('ran: ' + window.ran, '*'))</script>`);
    } else if (request.url === '/hostile') {
      // Collects what other windows than its parent send, so the app's own messages to this page
      // stay out of `heard`. Once the inner page has loaded, it is sent a message shaped like the
      // app's order to run a script.
      response.end(`<script>heard = [];
        onmessage = ({ data, source }) => source !== parent && heard.push(data)</script>
        <iframe src="/to?${encodeURIComponent(`${other}/open`)}"
          onload="contentWindow.postMessage({ run: 1, script: 'window.ran = true' }, '*')"></iframe>`);
    } else if (request.url?.startsWith('/to?')) {
      // Cuts off the four characters of `/to?`; the rest is the encoded target.
      response.writeHead(302, { location: decodeURIComponent(request.url.slice(4)) }).end();
    } else if (request.url === '/late') late = response;
    else response.end('<title>Done</title>');
  });
}

let outside: Server;
/** An answer that waits until a test gives it. */
let late: ServerResponse | undefined;
let server: RunningServer;
let browser: Browser;
let page: Page;
let url: string;

beforeAll(async () => {
  const port = () => (outside.address() as AddressInfo).port;
  outside = outsidePages(port);
  // Port 0 lets the system choose a free one; `port()` works only from here on.
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  url = `http://127.0.0.1:${port()}`;
  const script = await bundle('browser/try-host.ts');
  server = await startTestServer({}, (request, response) => {
    const isScript = request.url === '/try.js';
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html');
    // Whatever else is asked for gets the app's page, with the layer's tag ahead of the app's
    // script.
    response.end(isScript ? script : `<head>${layerTag}<script src="/try.js"></script></head>`);
  });
  serveLayerScript(server);
  serveWebViews(server);
  serveWindow(server);
  browser = await launchBrowser();
  page = await browser.newPage();
  await page.goto(server.address);
});
afterAll(async () => {
  // The browser goes first, as the connections it holds could keep a server from finishing its
  // close.
  await browser.close();
  await server.close();
  outside.close();
});

/** Opens the login page; the app refuses addresses that hold the given text. */
async function open(refused: string): Promise<void> {
  // The function runs in the browser and cannot see the test's variables, so both values travel as
  // arguments.
  await page.evaluate(
    async ([url, refused]) => {
      window.events = [];
      window.asked = [];
      const { webView } = await window.connected;
      window.view = await webView.open({
        url,
        allow: (to) => {
          window.asked.push(to);
          // Without a text to refuse, every address passes; `includes` alone would refuse them
          // all, since every string contains the empty one.
          return !refused || !to.includes(refused);
        },
        onEvent: (event) => window.events.push(event),
      });
      window.view.place({ left: 10, top: 20, width: 300, height: 400 });
    },
    [`${url}/login`, refused] as const,
  );
  await untilFinished('/login');
}

/**
 * Looks through all events since `open`, not just the newest: an address that has already finished
 * once matches immediately, so a later visit needs a part of its own.
 */
const untilFinished = (part: string) =>
  page.waitForFunction(
    (part) => window.events.some((event) => event.type === 'finished' && event.url.includes(part)),
    part,
    { timeout: 30_000 },
  );
const events = () => page.evaluate(() => window.events);
const asked = () => page.evaluate(() => window.asked);
/**
 * Needs exactly one frame in the page: a locator that matches two fails when it is used, so a view
 * left open would break the tests after it.
 */
const frame = () => page.frameLocator('iframe');

test('shows a page from outside, kept apart from the app, and runs scripts in it', async () => {
  await open('');
  // The address that the app itself opens is not put to `allow`.
  expect(await asked()).toEqual([]);
  expect(await events()).toEqual([
    { type: 'started', url: `${url}/login` },
    { type: 'finished', url: `${url}/login`, title: 'Login' },
  ]);
  expect(await page.locator('iframe').boundingBox()).toEqual({
    x: 10,
    y: 20,
    width: 300,
    height: 400,
  });
  // Strings come back as they are, other values as JSON text, hence `[1,2]` without a space below.
  const run = (script: string) => page.evaluate((script) => window.view.run(script), script);
  expect(await run('document.title')).toBe('Login');
  expect(await run('[1, 2]')).toBe('[1,2]');
  expect(await run(`try { parent.document.title } catch (error) { error.name }`)).toBe(
    'SecurityError',
  );
  // Only a rejected fetch gives `refused`; an answer with an error status would still give 1.
  expect(await run(`fetch('${server.address}files/x').then(() => 1, () => 'refused')`)).toBe(
    'refused',
  );
  await page.evaluate(() => window.view.close());
  await expect.poll(() => page.locator('iframe').count()).toBe(0);
});

test('a page cannot reach the host, nor read other servers, by way of its own', async () => {
  await open('');
  const run = (script: string) => page.evaluate((script) => window.view.run(script), script);
  // Asks the page's own origin, which redirects to the address: the request looks harmless at
  // first and changes its target only on the way.
  const read = (address: string) =>
    run(`fetch('/to?${encodeURIComponent(address)}').then((it) => it.text(), () => 'refused')`);
  // Proves that the detour works at all, without which the refusals below would mean nothing.
  expect(await read(`${url}/done`)).toContain('Done');
  expect(await read(server.address)).toBe('refused');
  expect(await read(`${server.address}files/data/app/logs/app.log`)).toBe('refused');
  // Another service of the computer, which lets nobody read it.
  expect(await read(`${url.replace('127.0.0.1', 'localhost')}/done`)).toBe('refused');
  await page.evaluate((url) => window.view.load(`${url}/boxed`), url);
  await untilFinished('/boxed');
  // The page's own sandbox still holds inside the web view, and scripts of the app run there
  // nevertheless.
  expect(await run(`window.origin`)).toBe('null');
  await page.evaluate(() => window.view.close());
});

test('follows redirects to other servers with the cookies of the page', async () => {
  await open('');
  await frame().locator('button').click();
  // Finishing at this address shows that the form's request carried the login's cookie.
  await untilFinished('/done?session=7');
  // Each step of the redirect is put to the app, not only the last.
  expect((await asked()).map((each) => new URL(each).pathname)).toEqual(['/go', '/done']);
  expect(await page.evaluate(() => window.view.goBack())).toBe(true);
  await expect.poll(async () => (await events()).at(-1)).toMatchObject({ title: 'Login' });
  await page.evaluate(() => window.view.close());
});

test('with its data goes the login, also one that is only just being answered', async () => {
  await open('');
  // Not awaited here, because the answer comes only when the test gives it further down.
  const asked = page.evaluate(() => window.view.run(`fetch('/late').then(() => 'answered')`));
  // The request must have arrived before the data is cleared, or it would not be under way at that
  // moment.
  await expect.poll(() => late).toBeDefined();
  await page.evaluate(async () => (await window.connected).webView.clearData());
  late!.setHeader('set-cookie', 'session=8').end();
  expect(await asked).toBe('answered');
  await page.evaluate((url) => window.view.load(`${url}/go`), url);
  // Neither the old `session=7` nor the late `session=8` may be sent.
  await untilFinished('/done?undefined');
  await page.evaluate(() => window.view.close());
});

test('a page that is not to be framed shows in the web view, but in no page there', async () => {
  await open('');
  await page.evaluate((url) => window.view.load(`${url}/around`), url);
  // The first frame with a grandparent: app, web view, then the page framed within it.
  const inner = () => page.frames().find((each) => each.parentFrame()?.parentFrame());
  // Chromium puts an error page of its own where framing is refused.
  await expect.poll(() => inner()?.url()).toMatch(/^chrome-error:/);
  expect((await asked()).map((each) => new URL(each).pathname)).toEqual(['/to', '/login']);
  expect(await page.evaluate(() => window.view.run('document.title'))).toBe('Around');
  await page.evaluate(() => window.view.close());
});

test('a page runs no scripts in a page of another site that it frames, and hears nothing of it', async () => {
  await open('');
  await page.evaluate((url) => window.view.load(`${url}/hostile`), url);
  await untilFinished('/open');
  const heard = () => page.evaluate(() => window.view.run('heard'));
  await expect.poll(heard).toContain('ran: ');
  // The single entry is the inner page's own reply. `ran: true` would mean that the script had
  // run, and a second entry that a report meant for the app had leaked.
  expect(await heard()).toBe('["ran: undefined"]');
  await page.evaluate(() => window.view.close());
});

test('a site finds again what it has kept, and no other does, until the data goes', async () => {
  const other = url.replace('127.0.0.1', 'localhost');
  const run = (script: string) => page.evaluate((script) => window.view.run(script), script);
  // Reads once by method and twice by property, since pages use both.
  const kept = () => run(`[localStorage.getItem('a'), localStorage.b, sessionStorage.a]`);
  const go = async (address: string) => {
    await page.evaluate((address) => window.view.load(address), address);
    // Each address gets a different query, so that the wait cannot be satisfied by an earlier
    // visit.
    await untilFinished(new URL(address).search);
  };
  await open('');
  await run(`localStorage.setItem('a', 1); localStorage.b = '二'; localStorage.c = 3;
    localStorage.removeItem('c'); sessionStorage.a = 4`);
  // `Object.keys` and `in` go through other traps of the storage proxy than plain reading does.
  expect(await run(`[localStorage.length, Object.keys(localStorage), 'c' in localStorage]`)).toBe(
    '[2,["a","b"],false]',
  );
  // The two million characters are more than the host keeps for a site, and the page must learn of
  // it by the usual exception.
  expect(await run(`try { localStorage.d = 'x'.repeat(2e6) } catch (error) { error.name }`)).toBe(
    'QuotaExceededError',
  );
  await go(`${url}/done?1`);
  expect(await kept()).toBe('["1","二","4"]');
  await go(`${other}/done?2`);
  // Same server and port, but another host name, therefore another origin with a storage of its
  // own.
  expect(await kept()).toBe('[null,null,null]');
  await page.evaluate(() => window.view.close());

  await open('');
  // A new view keeps `localStorage` but starts with an empty `sessionStorage`.
  expect(await kept()).toBe('["1","二",null]');
  await page.evaluate(async () => (await window.connected).webView.clearData());
  // The page from before the clearing is still open; what it writes now must not bring its storage
  // back.
  await run(`localStorage.a = 'late'`);
  await go(`${url}/done?3`);
  expect(await kept()).toBe('[null,null,null]');
  await page.evaluate(() => window.view.close());
});

test('stays where it is when the app refuses an address', async () => {
  // Three ways out: a link whose redirect is refused only at its second step, a link to an app,
  // and a direct link to another server.
  for (const [link, refused] of [
    ['#go', '/done'],
    ['#app', 'launcher'],
    ['#other', '/done'],
  ] as const) {
    await open(refused);
    await frame().locator(link).click();
    // Without waiting for the question, the title would still be `Login` merely because nothing
    // had happened yet.
    await page.waitForFunction((text) => window.asked.some((to) => to.includes(text)), refused);
    expect(await page.evaluate(() => window.view.run('document.title'))).toBe('Login');
    await page.evaluate(() => window.view.close());
  }
});

test('asks who logs in with WeChat, opens addresses outside, and says that the app has ended', async () => {
  // Left pending, as it resolves only after the dialog below has been answered.
  const login = page.evaluate(async () => {
    const { wechat } = await window.connected;
    // Listens before asking, so the answer cannot slip by.
    const answer = new Promise((resolve) => wechat.onAnswer(resolve));
    await wechat.requestLogin('snsapi_userinfo', 'state-1');
    return answer;
  });
  await page.getByLabel('微信账号').fill('laowang');
  await page.getByText('允许').click();
  expect(await login).toMatchObject({
    errCode: 0,
    code: expect.stringMatching(/^laowang-./),
    state: 'state-1',
  });

  const openOutside = (url: string) =>
    page.evaluate(async (url) => (await window.connected).app.openOutside(url), url);
  // The wait begins before the call that opens the page, or the event could be missed.
  const opened = page.context().waitForEvent('page');
  expect(await openOutside(`${url}/login`)).toBe(true);
  await (await opened).close();
  expect(await openOutside('drive-app://login')).toBe(false);

  await page.evaluate(async () => (await window.connected).app.exit());
  await page.getByText('重新打开').click();
  // Reopening is done when the notice that the app has ended is gone.
  await page.waitForFunction(() => !document.body.textContent?.includes('应用已退出'));
});

test('the back key reaches the app, however often, and after a reload', async () => {
  const listen = () =>
    page.evaluate(async () => {
      window.asked = [];
      (await window.connected).app.onBack(() => window.asked.push('back'));
    });
  const press = () => page.evaluate(() => history.back());
  await listen();
  for (const count of [1, 2, 3]) {
    await press();
    // Waits for each press to arrive before the next, so that none are merged.
    await expect.poll(async () => (await asked()).length).toBe(count);
  }
  await page.reload();
  // The reload has discarded the old listener together with its list.
  await listen();
  await press();
  await expect.poll(async () => (await asked()).length).toBe(1);
  // Going back was caught every time and never left the app's page.
  expect(page.url()).toBe(server.address);
});
