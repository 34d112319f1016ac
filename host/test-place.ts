import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import WebSocket from 'ws';
import type { HostPlace } from '../src/host/live-socket';
import { type ConnectedHost, connectHost } from '../src/host/socket-host';
import { type RunningServer, type ServerOptions, startServer } from './server';

/** A server on a free port with empty folders of its own, which go with it; for tests. */
export async function startTestServer(
  settings: Record<string, string> = {},
  page: ServerOptions['page'] = (_request, response) => response.end('<html></html>'),
): Promise<RunningServer> {
  const place = mkdtempSync(join(tmpdir(), 'host-'));
  const [dataFolder, storageFolder] = [join(place, 'data'), join(place, 'storage')];
  for (const folder of [dataFolder, storageFolder]) mkdirSync(folder);
  const server = await startServer({ port: 0, dataFolder, storageFolder, settings, page });
  const close = server.close.bind(server);
  server.close = async () => {
    await close();
    rmSync(place, { recursive: true, force: true });
  };
  return server;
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
