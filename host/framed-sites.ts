import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { CookieJar } from 'tough-cookie';
import type { WebViewEvent } from '../src/host/host';
import { storagePath } from './browser/frame-storage';
import { frameRules } from './frame-rules';
import { limited, requestOutside, toWireText } from './outside';
import { PageStorage } from './page-storage';

export interface View {
  id: number;
  /** The app's page that opened it. */
  page: string;
  userAgent?: string | undefined;
  textZoom?: number | undefined;
  /** The address that the app itself asked for, about which it is not asked again. */
  expected: string | null;
  current: string;
  /** Whether the page on show carries our script and tells by itself when it has loaded. */
  bridged: boolean;
  /** Addresses of finished pages, for going back. */
  visited: string[];
  /** What sites keep until the view is closed. */
  storages: Map<string, PageStorage>;
}

interface Site {
  view: View;
  origin: string;
}

interface Say {
  allow(view: View, url: string): Promise<boolean>;
  tell(view: View, event: WebViewEvent): void;
}

/** So many sites keep something at the same time. */
const MOST_STORAGES = 100;
const bridgePath = '/__host_bridge.js';
/** Names that lead to this computer. The host refuses its other names by itself. */
const here = /^(127\.0\.0\.1|localhost|.*\.localhost)$/;
const notSent = /^(host|cookie|connection|accept-encoding|content-length|if-.*|sec-.*)$/;
const notReturned =
  /^(connection|keep-alive|transfer-encoding|content-(encoding|length|security-policy.*)|set-cookie.*|x-frame-options|strict-transport-security|cross-origin-.*|alt-svc)$/;

/**
 * Serves each outside origin of each web view under a made-up name: "<random>.localhost". The browser
 * then keeps them apart as it does on the open net, so every redirect goes back to it: followed here,
 * it would hand one server's answer to another server's page.
 */
export class FramedSites {
  readonly #sites = new Map<string, Site>();
  /** The browser would refuse both in a frame of another site. */
  #cookies = new CookieJar();
  #storages = new Map<string, PageStorage>();

  constructor(
    private readonly port: number,
    private readonly bridge: Promise<string>,
    private readonly say: Say,
  ) {
    bridge.catch(() => {});
  }

  /** Where the browser finds an outside address. */
  address(view: View, address: string): string {
    const url = new URL(address);
    let name = [...this.#sites].find(
      ([, site]) => site.view === view && site.origin === url.origin,
    )?.[0];
    if (!name) {
      name = `w${randomBytes(12).toString('hex')}`;
      this.#sites.set(name, { view, origin: url.origin });
    }
    return this.#framedOrigin(name) + url.pathname + url.search + url.hash;
  }

  forget(view: View): void {
    for (const [name, site] of this.#sites) if (site.view === view) this.#sites.delete(name);
    view.storages.clear();
  }

  /** Pages that are still there have lost their names, so that they can bring nothing back. */
  clearData(): void {
    for (const { view } of this.#sites.values()) view.storages.clear();
    this.#cookies = new CookieJar();
    this.#storages = new Map();
    this.#sites.clear();
  }

  /** Asks the app; an address that no browser can load is asked about, and then not loaded. */
  async mayNavigate(view: View, url: string): Promise<boolean> {
    const allowed = await this.say.allow(view, url).catch(() => false);
    if (!allowed || /^https?:/i.test(url)) return allowed;
    this.say.tell(view, {
      type: 'error',
      url,
      message: 'Unknown kind of address',
      mainFrame: true,
    });
    return false;
  }

  /** False when the request is not for one of the sites. */
  answer(request: IncomingMessage, response: ServerResponse): boolean {
    const host = request.headers.host ?? '';
    if (host === `localhost:${this.port}` && request.url === '/') {
      response.writeHead(302, { location: `http://127.0.0.1:${this.port}/` }).end();
      return true;
    }
    const site = this.#sites.get(host.replace(/\.localhost:\d+$/, ''));
    if (!site || !host.endsWith(`.localhost:${this.port}`)) return false;
    void this.#serve(site, request, response);
    return true;
  }

  async #serve(site: Site, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { view, origin } = site;
    const url = origin + (request.url ?? '/');
    const isPage = request.headers['sec-fetch-mode'] === 'navigate';
    try {
      if (this.#isHost(url)) throw new Error('The address of the host');
      if (request.url === bridgePath) {
        response.setHeader('content-type', 'text/javascript; charset=utf-8');
        response.end(await this.bridge);
      } else if (request.url?.startsWith(`${storagePath}?`)) {
        await this.#storageOf(site, request).answer(request, response);
      } else if (isPage && !(await this.#begin(view, url))) {
        // A browser that gets "no content" stays where it is.
        response.writeHead(204).end();
      } else {
        await this.#pass(site, url, isPage, request, response);
      }
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      this.say.tell(view, { type: 'error', url, message, mainFrame: isPage });
      if (response.headersSent) response.destroy();
      else response.writeHead(502, { 'content-type': 'text/plain; charset=utf-8' }).end();
    }
  }

  /** For pages of the site alone. */
  #storageOf({ view, origin }: Site, request: IncomingMessage): PageStorage {
    if (request.headers['sec-fetch-site'] !== 'same-origin') throw new Error('Another site');
    const storages = request.url?.endsWith('?localStorage') ? this.#storages : view.storages;
    const storage = storages.get(origin) ?? new PageStorage();
    storages.set(origin, storage);
    // A hostile server has any number of names.
    if (storages.size > MOST_STORAGES) storages.delete([...storages.keys()][0]!);
    return storage;
  }

  /** No page from outside may speak to the host, which would take it for a program of the computer. */
  #isHost(address: string): boolean {
    const { hostname, port } = new URL(address);
    return here.test(hostname) && port === String(this.port);
  }

  async #begin(view: View, url: string): Promise<boolean> {
    const expected = view.expected?.replace(/#.*$/s, '') === url;
    if (!expected && !(await this.mayNavigate(view, url))) return false;
    view.current = expected ? (view.expected ?? url) : url;
    view.expected = null;
    view.bridged = false;
    this.say.tell(view, { type: 'started', url: view.current });
    return true;
  }

  async #pass(
    { view }: Site,
    url: string,
    isPage: boolean,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> {
    const headers: Record<string, string> = {};
    for (const [name, value] of Object.entries(request.headers)) {
      if (!notSent.test(name) && value !== undefined) headers[name] = String(value);
    }
    if (headers.origin) headers.origin = this.#realOrigin(headers.origin);
    if (headers.referer) headers.referer = view.current;
    if (view.userAgent) headers['user-agent'] = view.userAgent;
    // An answer that comes after `clearData` must not bring the login back.
    const jar = this.#cookies;
    const cookies = jar.getCookieStringSync(url);
    if (cookies) headers.cookie = cookies;

    const method = request.method ?? 'GET';
    const hasBody = method !== 'GET' && method !== 'HEAD';
    const answer = await requestOutside({
      method,
      url,
      headers,
      body: hasBody ? await buffer(request) : null,
      followRedirects: false,
      timeout: 30_000,
    });
    for (const line of answer.headers['set-cookie']?.split('\n') ?? []) {
      jar.setCookieSync(line, url, { ignoreError: true, loose: true });
    }
    const { location } = answer.headers;
    if (location && answer.status >= 300 && answer.status < 400) {
      answer.body.destroy();
      await this.#redirect(view, new URL(location, url).href, answer.status, response);
      return;
    }
    const kept = keptHeaders(answer.headers);
    // Whom the server lets read its answer is told by its own names.
    if (kept['access-control-allow-origin'] === headers.origin && request.headers.origin) {
      kept['access-control-allow-origin'] = request.headers.origin;
    }
    for (const [name, value] of Object.entries(kept)) response.setHeader(name, toWireText(value));
    const sandbox = sandboxRules(answer.headers);
    const rules = [...sandbox, ...this.#frameRules(view, url, answer.headers)];
    if (rules.length > 0) response.setHeader('content-security-policy', rules.join(', '));
    response.statusCode = answer.status;
    if (isPage && answer.headers['content-type']?.includes('html')) {
      view.bridged = sandbox.every((rule) => /allow-scripts/i.test(rule));
      response.end(insertBridge(await buffer(limited(answer.body)), this.#app, view.textZoom));
    } else await pipeline(answer.body, response);
  }

  #frameRules(view: View, url: string, headers: Readonly<Record<string, string>>): string[] {
    const others = [...this.#sites]
      .filter(([, site]) => site.view === view)
      .map(([name, { origin }]) => ({ origin, framed: this.#framedOrigin(name) }));
    return frameRules(headers, url, { app: this.#app, others });
  }

  /** The origin of the app's own page. */
  get #app(): string {
    return `http://127.0.0.1:${this.port}`;
  }

  #framedOrigin(name: string): string {
    return `http://${name}.localhost:${this.port}`;
  }

  /** The origin that a page believes to have. "null", of pages with none, stays. */
  #realOrigin(framed: string): string {
    const name = /^http:\/\/(\w+)\.localhost:\d+$/.exec(framed)?.[1];
    return this.#sites.get(name ?? '')?.origin ?? framed;
  }

  /** The browser follows by itself, so that the next address is asked about like any other. */
  async #redirect(view: View, to: string, status: number, response: ServerResponse) {
    if (/^https?:/i.test(to)) {
      response.writeHead(status, { location: this.address(view, to) }).end();
      return;
    }
    await this.mayNavigate(view, to);
    response.writeHead(204).end();
  }
}

function keptHeaders(headers: Readonly<Record<string, string>>): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !notReturned.test(name)));
}

/**
 * Of a page's own safety rules only these stay, and those about frames: the others name addresses as
 * they are outside.
 */
function sandboxRules(headers: Readonly<Record<string, string>>): string[] {
  const policies = headers['content-security-policy']?.split(/[;,]/) ?? [];
  return policies.map((rule) => rule.trim()).filter((rule) => /^sandbox\b/i.test(rule));
}

/** Puts our script first in the page, without touching the page's own bytes. */
function insertBridge(page: Buffer, app: string, textZoom = 100): Buffer {
  const zoom = textZoom === 100 ? '' : ` data-zoom="${textZoom}"`;
  const tag = Buffer.from(`<script src="${bridgePath}" data-app="${app}"${zoom}></script>`);
  const start = page.subarray(0, 4096).toString('latin1');
  const head = /<head[^>]*>/i.exec(start) ?? /<!doctype[^>]*>/i.exec(start);
  const at = head ? head.index + head[0].length : 0;
  return Buffer.concat([page.subarray(0, at), tag, page.subarray(at)]);
}
