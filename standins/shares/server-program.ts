import { mkdtemp } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startKept } from '../../host/kept-program';

/** A real server from outside this project, on the loopback address. */
export interface ServerProgram {
  /** With its port, as a user types it. */
  readonly address: string;
  close(): Promise<void>;
}

interface ServerFiles {
  /** The server's own place, which ends with it. */
  readonly place: string;
  readonly port: number;
}

/** Starts a server and waits until it takes connections. `prepare` writes what it needs. */
export async function startProgram(
  program: string,
  wantedPort: number,
  prepare: (files: ServerFiles) => Promise<readonly string[]>,
): Promise<ServerProgram> {
  const place = await mkdtemp(join(tmpdir(), 'share-'));
  const port = await findPort(wantedPort);
  const args = await prepare({ place, port });
  const server = startKept(program, args, { place });
  const close = async () => {
    server.end();
    await server.ended;
  };
  const isStarted = await Promise.race([server.ended.then(() => false), takesConnections(port)]);
  if (isStarted) return { address: `127.0.0.1:${port}`, close };
  await close();
  throw new Error(`${program} did not start`);
}

/** The wanted port, so that stored addresses stay true, or any free one. */
async function findPort(wanted: number): Promise<number> {
  const server = createServer();
  const listen = (port: number) =>
    new Promise<number>((resolve, reject) => {
      server.once('error', reject);
      server.listen(port, '127.0.0.1', () => resolve((server.address() as { port: number }).port));
    });
  const port = await listen(wanted).catch(() => listen(0));
  await new Promise((resolve) => server.close(resolve));
  return port;
}

async function takesConnections(port: number): Promise<boolean> {
  const end = Date.now() + 20_000;
  while (Date.now() < end) {
    const isOpen = await new Promise<boolean>((resolve) => {
      const socket = connect({ host: '127.0.0.1', port });
      socket.on('connect', () => resolve(true)).on('error', () => resolve(false));
      socket.on('connect', () => socket.destroy());
    });
    if (isOpen) return true;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  return false;
}
