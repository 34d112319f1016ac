import { createWriteStream } from 'node:fs';
import { mkdir, open, readFile, rename, rm, stat, statfs, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { Writable } from 'node:stream';
import { HostError } from '../../src/host/host';

/** What tells a file from its successor at the same place. */
export interface FileMark {
  /** In bytes; 0 when the server does not say. */
  readonly total: number;
  readonly tag: string | null;
}

/** What has arrived of a file, beside the place that it takes when it is whole. */
export class PartialFile {
  readonly #content: string;
  readonly #mark: string;

  constructor(private readonly file: string) {
    this.#content = `${file}.part`;
    this.#mark = `${file}.part.json`;
  }

  /** Null when there is nothing to go on with. */
  async read(): Promise<(FileMark & { size: number }) | null> {
    try {
      const mark = JSON.parse(await readFile(this.#mark, 'utf8')) as FileMark;
      const { size } = await stat(this.#content);
      return size > 0 && size <= mark.total ? { ...mark, size } : null;
    } catch {
      return null;
    }
  }

  async begin(mark: FileMark): Promise<void> {
    await mkdir(dirname(this.file), { recursive: true });
    await this.remove();
    await writeFile(this.#mark, JSON.stringify(mark));
  }

  async checkSpace(wanted: number): Promise<void> {
    const { bavail, bsize } = await statfs(dirname(this.file));
    if (bavail * bsize < wanted) throw new HostError('full', 'Not enough room for the file');
  }

  append(): Writable {
    return createWriteStream(this.#content, { flags: 'a', highWaterMark: 1024 * 1024 });
  }

  /** The file appears under its name only when all of it is on the disk. */
  async complete(): Promise<void> {
    const content = await open(this.#content, 'r+');
    await content.sync().finally(() => content.close());
    await rename(this.#content, this.file);
    await rm(this.#mark, { force: true });
  }

  async remove(): Promise<void> {
    await rm(this.#content, { force: true });
    await rm(this.#mark, { force: true });
  }
}
