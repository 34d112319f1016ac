import {
  accessSync,
  chmodSync,
  constants,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  statSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, createServer, type ViteDevServer } from 'vite';
import { layerTag } from '../host/layer-script';
import type { ServerOptions } from '../host/server';
import { hostSettings } from '../host/settings';
import { startHost } from '../host/start-host';
import { startStandins } from '../standins/index';
import { offerShares } from '../standins/shares/offered-shares';

/** Builds the app, starts the stand-in servers and the host, and says where to open it. */
const root = fileURLToPath(new URL('..', import.meta.url));
const isDevelopment = process.argv.includes('--dev');
const port = Number(process.env.PORT || 4180);
const dataFolder = resolve(process.env.DATA || join(root, 'data/phone'));
const storageFolder = resolve(process.env.STORAGE || join(root, 'data/storage'));

/** What has been started so far; it ends in the opposite order. */
const started: { close(): unknown }[] = [];

try {
  onEnd(async () => {
    for (const each of started.reverse()) await each.close();
    process.exit(0);
  });
  await start();
} catch (error) {
  const { code, port: taken } = error as NodeJS.ErrnoException & { port?: number };
  if (code === 'EADDRINUSE') {
    fail(`Port ${taken} is taken; choose another one, e.g. PORT=${port + 10} npm start`);
  }
  if (code === 'ERR_SOCKET_BAD_PORT') {
    fail(`PORT is too high: the stand-in servers take the ports after ${port}`);
  }
  throw error;
}

async function start(): Promise<void> {
  if (!Number.isInteger(port) || port < 0 || port > 65535)
    fail(`PORT is no port: ${process.env.PORT}`);
  if (process.env.STORAGE && !isFolder(storageFolder))
    fail(`STORAGE is no folder: ${storageFolder}`);
  prepareFolder('STORAGE', storageFolder);
  if (!process.env.STORAGE) fillStorage();
  prepareFolder('DATA', dataFolder);
  keepPrivate('DATA', dataFolder);

  const standins = await startStandins({
    dataFolder: join(dataFolder, 'standins'),
    firstPort: port && port + 1,
    confirmsAfter: 5000,
  });
  started.push(standins);
  const options = { port, dataFolder, storageFolder, settings: hostSettings(standins.settings) };
  const { server } = isDevelopment ? await startWithReload(options) : await startBuilt(options);
  started.push(server);
  console.log(`\n  ${server.address}\n`);
  const media = join(root, 'standins/media');
  started.push(...(await offerShares(media, port && port + 1 + standins.ports, console.log)));
}

/** Without a collection of the user's own there are a few films and songs to play. */
function fillStorage(): void {
  if (readdirSync(storageFolder).length > 0) return;
  cpSync(join(root, 'standins/media'), storageFolder, { recursive: true });
}

/** Ctrl+C, an ordinary kill, and the end of npm, whose shell does not pass the signal on. */
function onEnd(end: () => void): void {
  process.once('SIGINT', end).once('SIGTERM', end);
  const parent = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === parent || !process.env.npm_lifecycle_event) return;
    clearInterval(watch);
    end();
  }, 1000);
}

async function startBuilt(options: Omit<ServerOptions, 'page'>) {
  await build({ root, logLevel: 'warn' });
  return startHost({ ...options, page: join(root, 'dist') });
}

/** The app from its sources; a change shows at once. */
async function startWithReload(options: Omit<ServerOptions, 'page'>) {
  let vite: ViteDevServer | undefined;
  const host = await startHost({
    ...options,
    page: (request, response) => vite?.middlewares(request, response),
  });
  host.server.foreignSocket = ({ headers }) =>
    /^vite-(hmr|ping)$/.test(headers['sec-websocket-protocol'] ?? '');
  vite = await createServer({
    root,
    appType: 'spa',
    server: { middlewareMode: true, ws: { server: host.server.node } },
    plugins: [
      {
        name: 'host-layer',
        transformIndexHtml: {
          order: 'post',
          handler: (html) => html.replace('</head>', `${layerTag}</head>`),
        },
      },
    ],
  });
  host.server.onClose(() => vite.close());
  return host;
}

function prepareFolder(setting: string, path: string): void {
  try {
    mkdirSync(path, { recursive: true });
    accessSync(path, constants.R_OK | constants.W_OK);
  } catch {
    fail(`${setting} must be a folder that can be written to: ${path}`);
  }
}

/** Passwords, keys and what the user watches are nobody else's business on this computer. */
function keepPrivate(setting: string, path: string): void {
  const { mode } = statSync(path);
  if (process.platform === 'win32' || (mode & 0o077) === 0) return;
  // The sign of a folder that everybody needs, such as that for temporary files.
  if (mode & 0o1000) fail(`${setting} must be a folder of your own, not everybody's: ${path}`);
  try {
    chmodSync(path, 0o700);
  } catch {
    console.warn(`Others may read what lies in ${path}`);
  }
}

function isFolder(path: string): boolean {
  return existsSync(path) && statSync(path).isDirectory();
}

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}
