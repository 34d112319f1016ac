import { randomUUID } from 'node:crypto';
import { createWriteStream, type Dirent, lstatSync, type Stats, statSync } from 'node:fs';
import { mkdir, readdir, rename, rm, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { dirname, join, posix } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setImmediate } from 'node:timers/promises';
import { notImplemented } from '../src/host/call-link';
import { type FileEntry, HostError } from '../src/host/host';
import type { ListedFile } from '../src/host/host-files';
import { appFolders } from './folders';
import { sendFile } from './send-file';
import type { HostServer } from './service';

/** So many files are looked at without a pause, and told in one piece. */
const PIECE = 1000;

/** Files of the phone: names and dates over the channel, contents under "/files/". */
export function serveFiles(server: HostServer): void {
  const { folders } = server;

  /** In pieces of JSON text, which the page reads bit by bit. */
  async function list(path: string): Promise<string[]> {
    const folder = await folders.real(path);
    const found = await readdir(folder, { withFileTypes: true }).catch((error) => {
      throw fileError(error, path);
    });
    const pieces: string[] = [];
    let entries: ListedFile[] = [];
    for (const [index, item] of found.entries()) {
      // Asking for one file at a time without a thread is five times faster, but holds up the rest.
      if (index % PIECE === PIECE - 1) {
        pieces.push(JSON.stringify(entries));
        entries = [];
        await setImmediate();
      }
      const itemPath = posix.join(path, item.name);
      const info = await statInside(item, join(folder, item.name), itemPath);
      if (!info) continue;
      const { isDirectory, size, modifiedAt } = toEntry(itemPath, info);
      entries.push([item.name, isDirectory, size, modifiedAt]);
    }
    return [...pieces, JSON.stringify(entries)];
  }

  const realOrNull = (path: string) => folders.real(path).catch(() => null);

  /** Null for what vanished meanwhile, and for links that lead out, nowhere, or back up. */
  async function statInside(item: Dirent, real: string, path: string): Promise<Stats | null> {
    if (item.isSymbolicLink()) {
      const target = await realOrNull(path);
      if (!target || (await leadsBack(target, path))) return null;
    }
    try {
      return statSync(real);
    } catch {
      return null;
    }
  }

  /** Whoever follows a link to a folder that he came through never gets to an end. */
  async function leadsBack(target: string, path: string): Promise<boolean> {
    for (let above = posix.dirname(path); above !== '/'; above = posix.dirname(above)) {
      const real = await realOrNull(above);
      if (real === null) return false;
      if (real === target) return true;
    }
    return false;
  }

  async function find(path: string): Promise<FileEntry | null> {
    const info = await stat(await folders.real(path)).catch(() => null);
    return info && toEntry(path, info);
  }

  /** Asks once for each folder where it leads: a scan checks thousands of files in a few folders. */
  async function existMany(paths: string[]): Promise<boolean[]> {
    const parents = new Map<string, string | null>();
    const exists: boolean[] = [];
    for (const [index, path] of paths.entries()) {
      if (index % PIECE === PIECE - 1) await setImmediate();
      const parent = posix.dirname(path);
      const folder = parents.has(parent) ? parents.get(parent) : await realOrNull(parent);
      parents.set(parent, folder ?? null);
      const name = posix.basename(path);
      const plain = folder && name !== '..' ? isPlainFile(join(folder, name)) : null;
      // Links, the allowed folders themselves and odd paths take the careful way.
      exists.push(plain ?? (await find(path).catch(() => null)) !== null);
    }
    return exists;
  }

  async function remove(path: string): Promise<void> {
    if (folders.isRoot(path)) throw new HostError('forbidden', `${path} stays`);
    // Of a link only the link goes, not what it leads to.
    const clean = posix.normalize(`${path}/`).slice(0, -1);
    const folder = await folders.real(posix.dirname(clean));
    await rm(join(folder, posix.basename(clean)), { recursive: true, force: true });
  }

  server.handle('host.files', (method, args) => {
    const { path, paths } = (args ?? {}) as { path: string; paths: string[] };
    if (method === 'folders') {
      const { storage, documents, temporary } = appFolders;
      return { storage, documents, temporary };
    }
    if (method === 'list') return list(path);
    if (method === 'stat') return find(path);
    if (method === 'existMany') return existMany(paths);
    if (method === 'remove') return remove(path);
    throw notImplemented(method);
  });

  server.http('/files/', async (request, response) => {
    let real: string;
    try {
      const url = new URL(request.url ?? '', 'http://host');
      real = await folders.real(decodeURIComponent(url.pathname.slice('/files'.length)));
    } catch (error) {
      response.writeHead(403).end(error instanceof Error ? error.message : '');
      return;
    }
    // A page among the user's files must not run as if it were the app.
    response.setHeader('content-security-policy', 'sandbox');
    if (request.method === 'PUT') await receiveFile(real, request, response);
    else await sendFile(real, request, response);
  });
}

/** Null where the answer needs a closer look. */
function isPlainFile(path: string): boolean | null {
  try {
    const info = lstatSync(path, { throwIfNoEntry: false });
    return info?.isSymbolicLink() ? null : info !== undefined;
  } catch {
    return null;
  }
}

/** The new content takes the file's place only when it has arrived whole. */
async function receiveFile(path: string, request: IncomingMessage, response: ServerResponse) {
  const partial = `${path}.${randomUUID()}.part`;
  try {
    await mkdir(dirname(path), { recursive: true });
    await pipeline(request, createWriteStream(partial));
    await rename(partial, path);
    response.writeHead(204).end();
  } catch (error) {
    await rm(partial, { force: true });
    response.writeHead(500).end(String(error));
  }
}

function toEntry(path: string, info: Stats): FileEntry {
  return {
    name: posix.basename(path),
    path,
    isDirectory: info.isDirectory(),
    size: info.isDirectory() ? 0 : info.size,
    modifiedAt: Math.floor(info.mtimeMs),
  };
}

function fileError(error: NodeJS.ErrnoException, path: string): HostError {
  const code = error.code === 'ENOENT' ? 'missing' : error.code === 'EACCES' ? 'forbidden' : 'io';
  return new HostError(code, `${path}: ${error.code ?? error.message}`);
}
