import type { Stats } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join, normalize } from 'node:path';

export interface SharedFile {
  name: string;
  isFolder: boolean;
  size: number;
  modified: Date;
}

/** A folder of this computer as a server shows it: paths begin at its top and stay inside. */
export class SharedFolder {
  constructor(private readonly folder: string) {}

  realPath(path: string): string {
    return join(this.folder, normalize(`/${path}`));
  }

  /** Null when there is no such file or folder. */
  async find(path: string): Promise<SharedFile | null> {
    const real = this.realPath(path);
    const found = await stat(real).catch(() => null);
    return found && toFile(normalize(`/${path}`).split('/').filter(Boolean).at(-1) ?? '', found);
  }

  /** In the order of the disk. */
  async list(path: string): Promise<SharedFile[]> {
    const real = this.realPath(path);
    const names = await readdir(real);
    return Promise.all(names.map(async (name) => toFile(name, await stat(join(real, name)))));
  }
}

function toFile(name: string, found: Stats): SharedFile {
  const isFolder = found.isDirectory();
  return { name, isFolder, size: isFolder ? 0 : found.size, modified: found.mtime };
}
