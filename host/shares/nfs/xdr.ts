import { HostError } from '../../../src/host/host';

/** The format in which NFS writes its messages: units of four bytes, the highest byte first. */
export class XdrWriter {
  readonly #parts: Uint8Array[] = [];

  int(value: number): this {
    const bytes = Buffer.alloc(4);
    bytes.writeUInt32BE(value);
    return this.raw(bytes);
  }

  long(value: bigint): this {
    const bytes = Buffer.alloc(8);
    bytes.writeBigUInt64BE(value);
    return this.raw(bytes);
  }

  /** Bytes of a length that the other side knows. */
  raw(bytes: Uint8Array): this {
    this.#parts.push(bytes);
    return this;
  }

  bytes(value: Uint8Array): this {
    return this.int(value.length)
      .raw(value)
      .raw(new Uint8Array(padding(value.length)));
  }

  text(value: string): this {
    return this.bytes(Buffer.from(value));
  }

  end(): Buffer {
    return Buffer.concat(this.#parts);
  }
}

/** Reads what a server has sent; fails where that is shorter than it says. */
export class XdrReader {
  #at = 0;

  constructor(private readonly buffer: Buffer) {}

  int(): number {
    return this.raw(4).readUInt32BE();
  }

  long(): bigint {
    return this.raw(8).readBigUInt64BE();
  }

  raw(length: number): Buffer {
    const bytes = this.buffer.subarray(this.#at, this.#at + length);
    if (bytes.length < length) throw unreadable();
    this.#at += length;
    return bytes;
  }

  bytes(): Buffer {
    const length = this.int();
    const bytes = this.raw(length);
    this.#at += padding(length);
    return bytes;
  }

  text(): string {
    return this.bytes().toString();
  }
}

export function unreadable(): HostError {
  return new HostError('unreachable', '服务器没有正确回答');
}

function padding(length: number): number {
  return (4 - (length % 4)) % 4;
}
