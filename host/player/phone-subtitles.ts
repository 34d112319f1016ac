/*
 * Lists folders of the phone as places to pick subtitles from, and picks out those named like the
 * film. Paths stay the phone's own throughout; only the reading of a folder goes through
 * `folders.real`.
 */
import { readdir } from 'node:fs/promises';
import { posix } from 'node:path';
import type { Folders } from '../folders';
import type { SubtitleFile, SubtitlePlace } from './subtitles';

type Share = (path: string) => Promise<string>;

const formats = /\.(srt|ass|ssa|vtt)$/i;

/** The subtitles of a folder on the phone, and the folders in it. */
export function phoneFolder(
  folders: Pick<Folders, 'real'>,
  path: string,
  { name = posix.basename(path), share }: { name?: string; share?: Share } = {},
): SubtitlePlace {
  // Nothing is read before `list` is called, so folders within folders cost nothing until opened.
  return {
    name,
    async list() {
      // Hidden entries and other formats drop out below; numbers sort by value, "2.srt" before
      // "10.srt".
      const entries = await readdir(await folders.real(path), { withFileTypes: true });
      return entries
        .filter((entry) => !entry.name.startsWith('.'))
        .filter((entry) => entry.isDirectory() || formats.test(entry.name))
        .sort((one, other) => one.name.localeCompare(other.name, 'zh', { numeric: true }))
        .map((entry) => {
          const inside = posix.join(path, entry.name);
          return entry.isDirectory()
            ? phoneFolder(folders, inside, { share })
            : toFile(inside, share);
        });
    },
  };
}

/** What lies beside a film of the phone. */
export function phoneSubtitles(folders: Pick<Folders, 'real'>, film: string, share?: Share) {
  const beside = phoneFolder(folders, posix.dirname(film), { name: '影片所在文件夹', share });
  // Only the last ending goes: "a.b.mkv" gives "a.b". A name that merely begins with a dot stays
  // whole.
  const filmName = posix.basename(film).replace(/(.)\.[^.]*$/, '$1');
  return { beside, own: async () => namedLike(await beside.list(), filmName) };
}

function toFile(path: string, share?: Share): SubtitleFile {
  return {
    name: posix.basename(path),
    address: async () => ({ url: path }),
    share: share && (() => share(path)),
  };
}

/** Those files of a list that are named like the film. */
export function namedLike(
  entries: readonly (SubtitleFile | SubtitlePlace)[],
  filmName: string,
): SubtitleFile[] {
  return entries.filter((entry): entry is SubtitleFile => {
    // Only folders have `list`. An empty film name would be the beginning of every name, so it
    // matches nothing.
    return !('list' in entry) && filmName !== '' && entry.name.startsWith(filmName);
  });
}
