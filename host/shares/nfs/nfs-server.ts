import { Readable } from 'node:stream';
import { rest } from '../../../src/base/rest';
import type { ServerPlace } from '../../../src/base/server-place';
import { HostError } from '../../../src/host/host';
import type { ByteRange } from '../../send-file';
import { namesOf, pathOf, type ShareEntry, type ShareServer } from '../share-server';
import { Exports } from './exports';
import { askForExports } from './mount-service';
import {
  type Attributes,
  at,
  atRoot,
  enter,
  FIRST_PAGE,
  type FolderMark,
  type FolderPage,
  getAttributes,
  getHandle,
  listFrom,
  type Operation,
  readBytes,
} from './operations';
import { RpcConnection } from './rpc-connection';
import { unreadable, type XdrReader, XdrWriter } from './xdr';

const USUAL_PORT = 2049;
const NFS_4 = { number: 100_003, version: 4 };
const COMPOUND = 1;
const PIECE = 512 * 1024;
/** A folder that goes on after so many entries has no end. */
const LARGEST_FOLDER = 500_000;

/** A server that is busy, say with a disk that has to wake up, is asked again; in milliseconds. */
const BUSY = 10008;
const PAUSES = [100, 300, 600, 1000, 1000];

/** What a server may answer in place of a result. */
const failures: Record<number, HostError> = {
  1: new HostError('refused', '没有访问权限'),
  2: new HostError('missing', '文件或文件夹不存在'),
  13: new HostError('refused', '没有访问权限'),
  20: new HostError('missing', '文件或文件夹不存在'),
  [BUSY]: new HostError('unreachable', '服务器正忙，请稍后再试'),
  10016: new HostError('refused', '服务器需要其他登录方式'),
};

/** Shares over NFS 4, whose servers need no help from other programs. */
export class NfsServer implements ShareServer {
  #connection: RpcConnection | null = null;
  readonly #exports: Exports;

  constructor(private readonly place: ServerPlace) {
    const ask = <Result>(names: readonly string[], what: Operation<Result>) =>
      this.#ask(wayTo(names), what);
    const tree = { ask, list: (folder: string) => this.list(folder) };
    this.#exports = new Exports(tree, () => askForExports(place.host));
  }

  shares(): Promise<string[]> {
    return this.#exports.find();
  }

  async list(folder: string): Promise<ShareEntry[]> {
    const names = namesOf(folder);
    const handle = await this.#ask(wayTo(names), getHandle);
    const entries: ShareEntry[] = [];
    for (let mark: FolderMark | null = FIRST_PAGE; mark; ) {
      const page: FolderPage = await this.#ask([at(handle)], listFrom(mark));
      for (const { name, ...attributes } of page.entries) {
        if (attributes.kind !== 'other') entries.push(toEntry([...names, name], attributes));
      }
      if (entries.length > LARGEST_FOLDER) throw unreadable();
      mark = page.next;
    }
    return entries;
  }

  async find(path: string): Promise<ShareEntry | null> {
    const names = namesOf(path);
    try {
      return toEntry(names, await this.#ask(wayTo(names), getAttributes));
    } catch (error) {
      const isMissing = error instanceof HostError && error.code === 'missing';
      if (isMissing && (await this.#exports.hold(names))) return null;
      throw error;
    }
  }

  async read(path: string, range: ByteRange): Promise<Readable> {
    const handle = await this.#ask(wayTo(namesOf(path)), getHandle);
    return Readable.from(this.#pieces(handle, range), { objectMode: false });
  }

  close(): void {
    this.#connection?.close();
  }

  /** The next piece is on its way while one is sent on. */
  async *#pieces(handle: Buffer, { start, end }: ByteRange): AsyncGenerator<Buffer> {
    const lengthAt = (offset: number) => Math.min(PIECE, end + 1 - offset);
    const ask = (offset: number) => {
      const piece = this.#ask([at(handle)], readBytes(offset, lengthAt(offset)));
      piece.catch(() => {}); // nobody may be waiting for it any more
      return piece;
    };
    let next = ask(start);
    for (let offset = start; offset <= end; ) {
      const piece = await next;
      if (piece.length === 0) throw new HostError('unreachable', '文件比预期的短');
      // Whoever reads would take the rest for the next answer of the host.
      if (piece.length > lengthAt(offset)) throw unreadable();
      offset += piece.length;
      if (offset <= end) next = ask(offset);
      yield piece;
    }
  }

  /** Carries out the steps one after the other and answers the result of the last. */
  async #ask<Result>(steps: readonly Operation[], last: Operation<Result>): Promise<Result> {
    const request = new XdrWriter()
      .text('')
      .int(0)
      .int(steps.length + 1);
    for (const { code, args } of [...steps, last]) request.int(code).raw(args);
    const bytes = request.end();
    let answer = await this.#send(bytes);
    let status = answer.int();
    for (const pause of PAUSES) {
      if (status !== BUSY) break;
      await rest(pause);
      answer = await this.#send(bytes);
      status = answer.int();
    }
    if (status !== 0) throw failures[status] ?? new HostError('refused', `服务器回答 ${status}`);
    answer.text();
    answer.int(); // how many results follow, each with its number and status in front
    for (const step of steps) {
      answer.raw(8);
      step.read(answer);
    }
    answer.raw(8);
    return last.read(answer);
  }

  #send(request: Buffer): Promise<XdrReader> {
    if (!this.#connection?.isOpen) {
      const { host, port } = this.place;
      this.#connection = new RpcConnection(host, port ?? USUAL_PORT, NFS_4);
    }
    return this.#connection.call(COMPOUND, request);
  }
}

function wayTo(names: readonly string[]): Operation[] {
  return [atRoot, ...names.map(enter)];
}

function toEntry(names: readonly string[], { kind, size, modifiedAt }: Attributes): ShareEntry {
  const isDirectory = kind === 'folder';
  const name = names.at(-1) ?? '';
  return { name, path: pathOf(names), isDirectory, size: isDirectory ? 0 : size, modifiedAt };
}
