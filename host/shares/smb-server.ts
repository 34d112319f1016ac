/*
 * Presents one SMB server under one login as a `ShareServer`. Paths become lists of names, go to
 * rclone joined by slashes, and its JSON items are turned back into entries. Content takes another
 * way, as an HTTP range request through the same client.
 */
import type { Readable } from 'node:stream';
import type { ServerPlace } from '../../src/base/server-place';
import type { ByteRange } from '../send-file';
import type { SmbLogin } from './share-address';
import { namesOf, pathOf, type ShareEntry, type ShareServer } from './share-server';
import type { SmbClient } from './smb-client';

/** An entry as the client tells it. */
interface Item {
  readonly Name: string;
  readonly Size: number;
  readonly ModTime: string;
  readonly IsDir: boolean;
}

export class SmbServer implements ShareServer {
  constructor(
    private readonly client: SmbClient,
    private readonly place: ServerPlace,
    private readonly login: SmbLogin,
  ) {}

  /** Without those that administrators alone see. */
  async shares(): Promise<string[]> {
    // The root of a server lists its shares; one named `C$` is left out.
    return (await this.list('/')).map(({ name }) => name).filter((name) => !name.endsWith('$'));
  }

  async list(folder: string): Promise<ShareEntry[]> {
    const names = namesOf(folder);
    const { list } = await this.#call('operations/list', names, { noMimeType: true });
    // Items carry bare names, so the folder's names go in front: `films` and `a.mkv` give the
    // entry its full path.
    return ((list ?? []) as Item[]).map((item) => toEntry([...names, item.Name], item));
  }

  async find(path: string): Promise<ShareEntry | null> {
    const names = namesOf(path);
    const { item } = await this.#call('operations/stat', names, { noMimeType: true });
    return item ? toEntry(names, item as Item) : null;
  }

  async read(path: string, { start, end }: ByteRange): Promise<Readable> {
    const remote = await this.client.remote(this.place, this.login);
    // Both ends count, as in HTTP: 0 to 99 asks for 100 bytes.
    return this.client.read(remote, pathOf(namesOf(path)), `bytes=${start}-${end}`);
  }

  async #call(command: string, names: readonly string[], opt: object) {
    // Asked for anew with every command, because the client forgets its remotes when rclone ends.
    const fs = await this.client.remote(this.place, this.login);
    return this.client.call(command, { fs, remote: names.join('/'), opt });
  }
}

function toEntry(names: readonly string[], { Size, ModTime, IsDir }: Item): ShareEntry {
  return {
    name: names.at(-1) ?? '',
    path: pathOf(names),
    isDirectory: IsDir,
    size: IsDir ? 0 : Size,
    modifiedAt: Date.parse(ModTime),
  };
}
