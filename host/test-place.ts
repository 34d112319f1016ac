import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import WebSocket from 'ws';
import type { HostPlace } from '../src/host/live-socket';
import { type ConnectedHost, connectHost } from '../src/host/socket-host';
import { type RunningServer, type ServerOptions, startServer } from './server';

const made: string[] = [];
// Registered first, so that it runs last: the servers are closed by then.
afterAll(() => {
  for (const folder of made.splice(0)) rmSync(folder, { recursive: true, force: true });
});

/** It goes when the tests of the file have ended. */
export function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'host-'));
  made.push(folder);
  return folder;
}

/** A server on a free port with empty folders of its own; for tests. */
export function startTestServer(
  settings: Record<string, string> = {},
  page: ServerOptions['page'] = (_request, response) => response.end('<html></html>'),
): Promise<RunningServer> {
  return startServer({
    port: 0,
    dataFolder: newFolder(),
    storageFolder: newFolder(),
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
