import { randomUUID } from 'node:crypto';
import { createWriteStream, type Dirent, type Stats, statSync } from 'node:fs';
import { mkdir, readdir, rename, rm, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { dirname, join, posix } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setImmediate } from 'node:timers/promises';
import { notImplemented } from '../src/host/call-link';
import { type FileEntry, HostError } from '../src/host/host';
import { appFolders } from './folders';
import { sendFile } from './send-file';
import type { HostServer } from './service';

/** Files of the phone: names and dates over the channel, contents under "/files/". */
export function serveFiles(server: HostServer): void {
  const { folders } = server;

  async function list(path: string): Promise<FileEntry[]> {
    const folder = await folders.real(path);
    const found = await readdir(folder, { withFileTypes: true }).catch((error) => {
      throw fileError(error, path);
    });
    const entries: FileEntry[] = [];
    for (const [index, item] of found.entries()) {
      // Asking for one file at a time without a thread is five times faster, but holds up the rest.
      if (index % 1000 === 999) await setImmediate();
      const itemPath = posix.join(path, item.name);
      const info = await statInside(item, join(folder, item.name), itemPath);
      if (info) entries.push(toEntry(itemPath, info));
    }
    return entries;
  }

  /** Null for what vanished meanwhile, and for links that lead out or nowhere. */
  async function statInside(item: Dirent, real: string, path: string): Promise<Stats | null> {
    if (item.isSymbolicLink() && !(await folders.real(path).catch(() => null))) return null;
    return statSync(real, { throwIfNoEntry: false }) ?? null;
  }

  async function find(path: string): Promise<FileEntry | null> {
    const info = await stat(await folders.real(path)).catch(() => null);
    return info && toEntry(path, info);
  }

  async function remove(path: string): Promise<void> {
    if (folders.isRoot(path)) throw new HostError('forbidden', `${path} stays`);
    await rm(await folders.real(path), { recursive: true, force: true });
  }

  server.handle('host.files', (method, args) => {
    const { path, paths } = (args ?? {}) as { path: string; paths: string[] };
    if (method === 'folders') {
      const { storage, documents, temporary } = appFolders;
      return { storage, documents, temporary };
    }
    if (method === 'list') return list(path);
    if (method === 'stat') return find(path);
    if (method === 'existMany') {
      return Promise.all(paths.map(async (each) => (await find(each).catch(() => null)) !== null));
    }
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
