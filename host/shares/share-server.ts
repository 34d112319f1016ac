import type { Readable } from 'node:stream';
import type { ByteRange } from '../send-file';

/** A server of the home network that holds shares. Paths are full ones: "/share/folder/a.mkv". */
export interface ShareServer {
  /** In the form in which `list` takes them. */
  shares(): Promise<string[]>;
  /** Fails with "missing" where there is no such folder. */
  list(folder: string): Promise<ShareEntry[]>;
  /** Null when there is no such file or folder; fails when the share itself is away. */
  find(path: string): Promise<ShareEntry | null>;
  /** The bytes from `start` up to and including `end`. */
  read(path: string, range: ByteRange): Promise<Readable>;
}

export interface ShareEntry {
  readonly name: string;
  readonly path: string;
  readonly isDirectory: boolean;
  readonly size: number;
  /** In milliseconds since the epoch. */
  readonly modifiedAt: number;
}

/** The names of a path, however many slashes stand before, between and behind them. */
export function namesOf(path: string): string[] {
  return path.split('/').filter((name) => name !== '');
}

export function pathOf(names: readonly string[]): string {
  return `/${names.join('/')}`;
}
