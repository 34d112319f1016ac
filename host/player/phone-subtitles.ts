import { readdir } from 'node:fs/promises';
import { posix } from 'node:path';
import type { Folders } from '../folders';
import type { SubtitleFile, SubtitlePlace } from './subtitles';

const formats = /\.(srt|ass|ssa|vtt)$/i;

/** The subtitles of a folder on the phone, and the folders in it. */
export function phoneFolder(
  folders: Pick<Folders, 'real'>,
  path: string,
  { name = posix.basename(path), toFile = plainFile } = {},
): SubtitlePlace {
  return {
    name,
    async list() {
      const entries = await readdir(await folders.real(path), { withFileTypes: true });
      return entries
        .filter((entry) => !entry.name.startsWith('.'))
        .filter((entry) => entry.isDirectory() || formats.test(entry.name))
        .sort((one, other) => one.name.localeCompare(other.name, 'zh', { numeric: true }))
        .map((entry) => {
          const inside = posix.join(path, entry.name);
          return entry.isDirectory() ? phoneFolder(folders, inside, { toFile }) : toFile(inside);
        });
    },
  };
}

function plainFile(path: string): SubtitleFile {
  return { name: posix.basename(path), address: async () => ({ url: path }) };
}

/** Those files of a list that are named like the film. */
export function namedLike(
  entries: readonly (SubtitleFile | SubtitlePlace)[],
  baseName: string,
): SubtitleFile[] {
  return entries.filter((entry): entry is SubtitleFile => {
    return !('list' in entry) && baseName !== '' && entry.name.startsWith(baseName);
  });
}
