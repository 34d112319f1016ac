import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { Channels } from './channels';
import { Folders } from './folders';
import { Guard } from './guard';
import { servePageFiles } from './page-files';
import type { HostServer } from './service';

type HttpHandler = (request: IncomingMessage, response: ServerResponse) => unknown;

export interface ServerOptions {
  /** 0 takes any free port. */
  port: number;
  dataFolder: string;
  storageFolder: string;
  /** Settings of the outside servers, handed to the app when it connects. */
  settings: Record<string, string>;
  /** The folder of the built app, or what serves it instead (instant reload). */
  page: string | HttpHandler;
}

export interface RunningServer extends HostServer {
  readonly guard: Guard;
  /** The server itself, for the tool for instant reload. */
  readonly node: Server;
  /** Answers requests that name another `Host`, e.g. pages from outside; false refuses them. */
  foreignHost: (request: IncomingMessage, response: ServerResponse) => boolean;
  /** Whether somebody else answers this socket on `node`, as the tool for instant reload does. */
  foreignSocket: (request: IncomingMessage) => boolean;
  close(): Promise<void>;
}

/** The stand-in host's server: checks every request and leads it to the part that answers. */
export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const channels = new Channels(options.settings);
  const layer = new Channels(options.settings, 5000);
  const folders = new Folders(options.storageFolder, options.dataFolder);
  await folders.create();
  const sockets = new Map<string, (socket: WebSocket, page: string) => void>();
  const handlers = new Map<string, HttpHandler>();
  const closing: (() => unknown)[] = [];
  const page = typeof options.page === 'string' ? servePageFiles(options.page) : options.page;
  const upgrades = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: 512 * 1024 * 1024,
  });
  const http = createServer((request, response) => {
    answer(request, response).catch((error) => fail(response, error));
  });
  http.on('upgrade', upgrade);
  // Node forgets connections that have become sockets.
  const connections = new Set<Duplex>();
  http.on('connection', (socket) => {
    connections.add(socket);
    socket.on('close', () => connections.delete(socket));
  });
  await listen();
  const guard = new Guard((http.address() as AddressInfo).port);
  sockets.set('/channels', (socket, page) => channels.connect(socket, page));
  sockets.set('/layer', (socket, page) => layer.connect(socket, page));

  const server: RunningServer = {
    address: `${guard.origin}/`,
    guard,
    node: http,
    dataFolder: options.dataFolder,
    storageFolder: options.storageFolder,
    folders,
    layer,
    settings: options.settings,
    foreignHost: () => false,
    foreignSocket: () => false,
    handle: (channel, handler) => channels.handle(channel, handler),
    call: (channel, method, args, page) => channels.call(channel, method, args, page),
    emit: (channel, event) => channels.emit(channel, event),
    onListen: (channel, onListen) => channels.onListen(channel, onListen),
    socket: (path, onConnect) => sockets.set(path, onConnect),
    http: (prefix, handler) => handlers.set(prefix, handler),
    onClose: (close) => closing.push(close),
    close,
  };
  return server;

  function listen(): Promise<void> {
    return new Promise((resolve, reject) => {
      http.once('error', reject);
      http.listen(options.port, '127.0.0.1', () => {
        http.off('error', reject);
        resolve();
      });
    });
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!guard.mayLoadPage(request)) {
      if (!server.foreignHost(request, response)) refuse(response);
      return;
    }
    const path = request.url ?? '/';
    const prefix = [...handlers.keys()].find((known) => path.startsWith(known));
    if (prefix) {
      if (!guard.mayUseHost(request)) refuse(response);
      else await handlers.get(prefix)?.(request, response);
      return;
    }
    if (/^\/(\?|$)/.test(path)) response.setHeader('set-cookie', guard.setCookie);
    // Pages on other ports of this computer would show the app with its cookie.
    response.setHeader('content-security-policy', "frame-ancestors 'none'");
    response.setHeader('x-content-type-options', 'nosniff');
    await page(request, response);
  }

  function upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    // Whoever hangs up before anybody has listened to him must not end the host.
    socket.on('error', () => socket.destroy());
    if (server.foreignSocket(request)) return;
    const [path = '', query] = (request.url ?? '').split('?');
    const onConnect = sockets.get(path);
    if (!onConnect || !guard.mayOpenSocket(request)) {
      socket.end(`HTTP/1.1 ${onConnect ? '403 Forbidden' : '404 Not Found'}\r\n\r\n`);
      return;
    }
    upgrades.handleUpgrade(request, socket, head, (webSocket) => {
      webSocket.on('error', () => webSocket.terminate());
      onConnect(webSocket, new URLSearchParams(query).get('page') ?? '');
    });
  }

  async function close(): Promise<void> {
    const closed = new Promise((resolve) => http.close(resolve));
    for (const connection of connections) connection.destroy();
    await closed;
    for (const end of closing.reverse()) await end();
  }
}

function refuse(response: ServerResponse): void {
  response.writeHead(403, { 'content-type': 'text/plain; charset=utf-8' }).end('Forbidden');
}

function fail(response: ServerResponse, error: unknown): void {
  console.error(error);
  if (response.headersSent) response.destroy();
  else response.writeHead(500, { 'content-type': 'text/plain; charset=utf-8' }).end('Host error');
}
