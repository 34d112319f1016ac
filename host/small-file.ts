import { readFileSync, renameSync, writeFileSync } from 'node:fs';

/**
 * Writes a small file of the host, for its owner only. It is written beside the old one and takes its
 * place when it is on the disk: a full disk or a sudden end leaves the old one, never half a new one.
 */
export function writeWhole(file: string, content: string | Uint8Array): void {
  writeFileSync(`${file}.new`, content, { mode: 0o600, flush: true });
  renameSync(`${file}.new`, file);
}

/** Any other error than a missing file is thrown: starting empty would throw its content away. */
export function readIfThere(file: string): Buffer | null {
  try {
    return readFileSync(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}
