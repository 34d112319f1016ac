import { connect, type Socket } from 'node:net';
import { hostname } from 'node:os';
import { HostError } from '../../../src/host/host';
import { unreadable, XdrReader, XdrWriter } from './xdr';

/** Until a server has answered; in milliseconds. */
const PATIENCE = 10_000;
const LAST_PIECE = 0x80000000;
/** Several times what anybody asks for; whoever sends more would fill the memory. In bytes. */
const LONGEST_MESSAGE = 4 * 1024 * 1024;
const ACCEPTED = 0;
const NO_SUCH_VERSION = 2;

interface Waiting {
  resolve(answer: XdrReader): void;
  reject(error: Error): void;
  timer: NodeJS.Timeout;
}

/** Calls of one program of a server, over one connection; answers come in any order. */
export class RpcConnection {
  readonly #socket: Socket;
  readonly #waiting = new Map<number, Waiting>();
  readonly #incoming = new Incoming();
  readonly #credentials = ownCredentials();
  #message: Buffer[] = [];
  #messageLength = 0;
  #lastId = 0;
  isOpen = true;

  constructor(
    private readonly host: string,
    port: number,
    private readonly program: { readonly number: number; readonly version: number },
  ) {
    this.#socket = connect({ host, port });
    this.#socket.setNoDelay();
    this.#socket.on('data', (bytes) => {
      try {
        this.#receive(bytes);
      } catch {
        // Nobody can tell where the next message begins.
        this.close();
      }
    });
    this.#socket.on('error', () => {}).on('close', () => this.#end());
  }

  call(procedure: number, args: Buffer): Promise<XdrReader> {
    const id = ++this.#lastId;
    const { number, version } = this.program;
    const message = new XdrWriter().int(id).int(0).int(2).int(number).int(version).int(procedure);
    const bytes = message.int(1).bytes(this.#credentials).int(0).int(0).raw(args).end();
    this.#socket.write(
      new XdrWriter()
        .int(LAST_PIECE + bytes.length)
        .raw(bytes)
        .end(),
    );
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => this.close(), PATIENCE);
      this.#waiting.set(id, { resolve, reject, timer });
    });
  }

  close(): void {
    this.#socket.destroy();
    this.#end();
  }

  #end(): void {
    this.isOpen = false;
    const error = new HostError('unreachable', `无法连接 ${this.host}`);
    for (const { reject, timer } of this.#waiting.values()) {
      clearTimeout(timer);
      reject(error);
    }
    this.#waiting.clear();
  }

  /**
   * A message comes in pieces, each with its length in front; the last one says so. Fails when the
   * server does not keep to that.
   */
  #receive(bytes: Buffer): void {
    this.#incoming.add(bytes);
    for (let head = this.#incoming.peek(4); head; head = this.#incoming.peek(4)) {
      const mark = head.readUInt32BE();
      const length = 4 + (mark & ~LAST_PIECE);
      if (this.#messageLength + length > LONGEST_MESSAGE) throw unreadable();
      const piece = this.#incoming.take(length);
      if (!piece) return;
      this.#messageLength += length;
      if (length > 4) this.#message.push(piece.subarray(4));
      if ((mark & LAST_PIECE) === 0) continue;
      const message = this.#message.length === 1 ? this.#message[0]! : Buffer.concat(this.#message);
      this.#message = [];
      this.#messageLength = 0;
      this.#answer(new XdrReader(message));
    }
  }

  #answer(answer: XdrReader): void {
    const id = answer.int();
    const waiting = this.#waiting.get(id);
    if (!waiting) throw unreadable();
    const problem = readProblem(answer);
    this.#waiting.delete(id);
    clearTimeout(waiting.timer);
    if (problem) waiting.reject(new HostError('refused', `${this.host} ${problem}`));
    else waiting.resolve(answer);
  }
}

/** Null: the result follows. */
function readProblem(answer: XdrReader): string | null {
  answer.int(); // that it is an answer
  if (answer.int() !== ACCEPTED) return '拒绝了访问';
  answer.int(); // how the server shows who it is
  answer.bytes();
  const state = answer.int();
  if (state === NO_SUCH_VERSION) return '不支持 NFS 4';
  return state === ACCEPTED ? null : '没有完成请求';
}

/** Bytes as they arrive, joined only when a whole piece is there: films come in large ones. */
class Incoming {
  #parts: Buffer[] = [];
  #length = 0;

  add(bytes: Buffer): void {
    this.#parts.push(bytes);
    this.#length += bytes.length;
  }

  peek(length: number): Buffer | null {
    if (this.#length < length) return null;
    if (this.#parts[0]!.length < length) this.#parts = [Buffer.concat(this.#parts)];
    return this.#parts[0]!;
  }

  take(length: number): Buffer | null {
    if (this.#length < length) return null;
    const all = this.#parts.length === 1 ? this.#parts[0]! : Buffer.concat(this.#parts);
    this.#parts = all.length > length ? [all.subarray(length)] : [];
    this.#length -= length;
    return all.subarray(0, length);
  }
}

/** Who asks: the user of this computer, by his numbers. */
function ownCredentials(): Buffer {
  const user = process.getuid?.() ?? 65534;
  const group = process.getgid?.() ?? 65534;
  return new XdrWriter().int(0).text(hostname()).int(user).int(group).int(0).end();
}
