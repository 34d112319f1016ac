/*
 * Answers the app's questions about SMB and NFS shares and streams files from them over HTTP. An
 * address is read into kind, place and path, a server object for that place looks the path up, and
 * the entry it finds is checked, listed or sent. SMB servers are thin objects made for each
 * request around one shared client, while NFS servers are kept and reused per place. Closing the
 * host ends both kinds.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { readServerPlace, type ServerPlace } from '../../src/base/server-place';
import { notImplemented } from '../../src/host/call-link';
import { HostError } from '../../src/host/host';
import { awake } from '../awake';
import { type ByteRange, sendContent } from '../send-file';
import type { HostServer } from '../service';
import { NfsServer } from './nfs/nfs-server';
import { readShareAddress, type SmbLogin } from './share-address';
import type { ShareEntry, ShareServer } from './share-server';
import { SmbClient } from './smb-client';
import { SmbServer } from './smb-server';

/** How entries are told apart in a listing. */
const FOLDER = 7;
const FILE = 8;

const names = new Intl.Collator('zh-CN', { numeric: true });

/** Shares of the home network. Servers are known as long as the host runs. */
export class Shares {
  readonly #smb = new SmbClient();
  /**
   * The keys are places as JSON text, since a Map would take two equal place objects for different
   * ones.
   */
  readonly #nfs = new Map<string, NfsServer>();

  smb(place: ServerPlace, login: SmbLogin): ShareServer {
    // A new object costs nothing: the client remembers remotes by place and login, so the same
    // login leads to the same remote.
    return new SmbServer(this.#smb, place, login);
  }

  nfs(place: ServerPlace): ShareServer {
    const key = JSON.stringify(place);
    const server = this.#nfs.get(key) ?? new NfsServer(place);
    this.#nfs.set(key, server);
    return server;
  }

  /** The file or folder at an smb:// or nfs:// address, with its server; null when it is not there. */
  async find(url: string): Promise<{ entry: ShareEntry; server: ShareServer } | null> {
    const address = readShareAddress(url);
    const { kind, place, path } = address;
    // An NFS address has one candidate, an SMB address one for each login that could fit.
    const servers =
      kind === 'nfs' ? [this.nfs(place)] : address.logins.map((login) => this.smb(place, login));
    let refusal: unknown;
    for (const server of servers) {
      try {
        const entry = await server.find(path);
        return entry && { entry, server };
      } catch (error) {
        // Only a refusal leads to the next login. A timeout ends the search at once, and so does a
        // null entry: that server let us in and has no such file.
        if (!(error instanceof HostError && error.code === 'refused')) throw error;
        // The first refusal is the one reported when the later logins are refused too.
        refusal ??= error;
      }
    }
    throw refusal;
  }

  /** Sends a file as a web server would, or the range of it that is asked for. */
  async send(url: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const found = await this.find(url);
    if (!found || found.entry.isDirectory) {
      response.writeHead(404).end();
      return;
    }
    const { entry, server } = found;
    const read = async (range: ByteRange) => {
      const body = await server.read(entry.path, range);
      // A reader that leaves early closes the response; without this the stream from the share
      // would stay open.
      response.once('close', () => body.destroy());
      return Readable.from(awake(body));
    };
    await sendContent({ ...entry, read }, request, response);
  }

  async close(): Promise<void> {
    for (const server of this.#nfs.values()) server.close();
    await this.#smb.close();
  }
}

/** What the app asks about shares; all arguments are texts. */
type Args = Record<'ip' | 'domain' | 'username' | 'password' | 'dirPath' | 'zelFilePath', string>;

export function serveShares(server: Pick<HostServer, 'handle' | 'onClose'>, shares: Shares): void {
  server.onClose(() => shares.close());
  server.handle('zel_device', async (method, args) => {
    const { ip, dirPath, zelFilePath, ...login } = (args ?? {}) as Args;
    // Takes a whole address, so it comes before `ip` is read. Folders count as there, and a failed
    // lookup rejects instead of answering false.
    if (method === 'isSmbOrNfsFileExits') return (await shares.find(zelFilePath)) !== null;
    // `getZelNfsFileListForEpisode` gives `Nfs` and `FileList`; a name that does not match leaves
    // `kind` undefined.
    const [, kind, task] =
      /^getZel(Smb|Nfs)(ShareFolders|FileList)(?:ForEpisode)?$/.exec(method) ?? [];
    if (!kind) throw notImplemented(method);
    const place = readServerPlace(ip);
    const from = kind === 'Nfs' ? shares.nfs(place) : shares.smb(place, login);
    return task === 'ShareFolders' ? from.shares() : inOrder(await from.list(dirPath)).map(toText);
  });
}

/** Folders first, then as people count: 2 before 10. */
function inOrder(entries: readonly ShareEntry[]): ShareEntry[] {
  // Sorts a copy, as the list is readonly. A folder against a file gives 0 - 1 = -1 and comes
  // first; two of a kind give 0, and their names decide.
  return [...entries].sort(
    (one, other) =>
      Number(other.isDirectory) - Number(one.isDirectory) || names.compare(one.name, other.name),
  );
}

function toText({ name, path, isDirectory, size, modifiedAt }: ShareEntry): string {
  const type = isDirectory ? FOLDER : FILE;
  return JSON.stringify({ name, path, type, size, timeMs: modifiedAt });
}
