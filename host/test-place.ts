import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import WebSocket from 'ws';
import type { HostPlace } from '../src/host/live-socket';
import { type ConnectedHost, connectHost } from '../src/host/socket-host';
import { type RunningServer, type ServerOptions, startServer } from './server';

/** A server on a free port with empty folders of its own; for tests. */
export function startTestServer(
  settings: Record<string, string> = {},
  page: ServerOptions['page'] = (_request, response) => response.end('<html></html>'),
): Promise<RunningServer> {
  const folder = () => mkdtempSync(join(tmpdir(), 'host-'));
  return startServer({
    port: 0,
    dataFolder: folder(),
    storageFolder: folder(),
    settings,
    page,
  });
}

/** Connects as the server's own page in a browser would; for tests. */
export function connectTo(server: RunningServer): Promise<ConnectedHost> {
  return connectHost(placeOf(server), () => ({
    onBack: () => () => {},
    onVisibility: () => () => {},
  }));
}

/** Reaches a server as its own page in a browser would; for tests. */
export function placeOf(server: RunningServer): HostPlace {
  const { origin, cookie } = server.guard;
  return {
    origin,
    openSocket: (path) =>
      new WebSocket(origin.replace('http', 'ws') + path, {
        headers: { cookie, origin },
      }) as unknown as globalThis.WebSocket,
    fetch: (input, init) => fetch(input, { ...init, headers: { ...init?.headers, cookie } }),
  };
}
