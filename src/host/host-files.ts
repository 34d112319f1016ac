import { hurry, runGivingWay } from '../base/give-way';
import type { Steps } from '../base/steps';
import { type FileEntry, type Files, HostError, type MethodChannel } from './host';
import type { HostPlace } from './live-socket';

/** An entry of a folder's list, without what all of them share: text takes long to arrive. */
export type ListedFile = [name: string, isDirectory: boolean, size: number, modifiedAt: number];

/** Names and dates travel over the channel, contents over plain HTTP. */
export function hostFiles(channel: MethodChannel, place: HostPlace): Files {
  const address = (path: string) =>
    `${place.origin}/files${path.split('/').map(encodeURIComponent).join('/')}`;

  async function content(path: string, init?: RequestInit): Promise<Response> {
    const response = await place.fetch(address(path), init).catch(() => null);
    if (!response) throw new HostError('disconnected');
    if (response.ok) return response;
    const code = response.status === 403 ? 'forbidden' : response.status === 404 ? 'missing' : 'io';
    throw new HostError(code, await response.text());
  }

  return {
    folders: () => channel.invoke('folders'),
    list: async (path) =>
      runGivingWay(readEntries(path, await channel.invoke('list', { path })), hurry),
    stat: (path) => channel.invoke('stat', { path }),
    exists: async (path) => (await channel.invoke('stat', { path })) !== null,
    existMany: (paths) => channel.invoke('existMany', { paths }),
    read: async (path) => new Uint8Array(await (await content(path)).arrayBuffer()),
    readText: async (path) => (await content(path)).text(),
    write: async (path, body) => {
      await content(path, { method: 'PUT', body: body as BodyInit });
    },
    remove: (path) => channel.invoke('remove', { path }),
    address,
  };
}

/** Piece by piece: tens of thousands of files at once would hold up the page. */
function* readEntries(folder: string, pieces: readonly string[]): Steps<FileEntry[]> {
  const entries: FileEntry[] = [];
  const start = folder.endsWith('/') ? folder : `${folder}/`;
  for (const piece of pieces) {
    for (const [name, isDirectory, size, modifiedAt] of JSON.parse(piece) as ListedFile[]) {
      entries.push({ name, path: start + name, isDirectory, size, modifiedAt });
    }
    yield;
  }
  return entries;
}
