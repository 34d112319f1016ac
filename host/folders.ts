import { lstat, mkdir, realpath } from 'node:fs/promises';
import { basename, dirname, join, normalize, sep } from 'node:path';
import { HostError } from '../src/host/host';

/** The folders as the app sees them: the same on every computer, so that stored paths stay true. */
export const appFolders = {
  storage: '/storage/emulated/0',
  documents: '/data/app/documents',
  temporary: '/data/app/temporary',
  logs: '/data/app/logs',
};

/** Leads the app's paths to real ones, and never out of the allowed folders. */
export class Folders {
  readonly #real: Record<string, string>;

  constructor(storageFolder: string, dataFolder: string) {
    this.#real = {
      [appFolders.storage]: storageFolder,
      [appFolders.documents]: join(dataFolder, 'documents'),
      [appFolders.temporary]: join(dataFolder, 'temporary'),
      [appFolders.logs]: join(dataFolder, 'logs'),
    };
  }

  async create(): Promise<void> {
    for (const folder of Object.values(this.#real)) await mkdir(folder, { recursive: true });
  }

  isRoot(path: string): boolean {
    return normalize(`${path}/`).slice(0, -1) in this.#real;
  }

  /** The real path of a file, which need not exist; "forbidden" outside the allowed folders. */
  async real(path: string): Promise<string> {
    const clean = normalize(path).replace(/(.)\/$/, '$1');
    const root = Object.keys(this.#real).find((each) => isInside(clean, each));
    const folder = root && this.#real[root];
    if (!folder || path.includes('\0')) throw forbidden(path);
    const found = await followLinks(join(folder, clean.slice(root.length)));
    if (!found || !isInside(found, await realpath(folder))) throw forbidden(path);
    return found;
  }
}

function isInside(path: string, folder: string): boolean {
  return path === folder || path.startsWith(folder.endsWith(sep) ? folder : folder + sep);
}

function forbidden(path: string): HostError {
  return new HostError('forbidden', `Outside the allowed folders: ${path}`);
}

/** The path without links, also where its last parts do not exist yet; null for a broken link. */
async function followLinks(path: string): Promise<string | null> {
  try {
    return await realpath(path);
  } catch {
    if (await lstat(path).catch(() => null)) return null;
    const parent = await followLinks(dirname(path));
    return parent && join(parent, basename(path));
  }
}
