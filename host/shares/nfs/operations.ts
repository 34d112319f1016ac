import { type XdrReader, XdrWriter } from './xdr';

/** One step of a request: its number, what it is told, and how its result is read. */
export interface Operation<Result = void> {
  readonly code: number;
  readonly args: Buffer;
  read(answer: XdrReader): Result;
}

export interface Attributes {
  readonly kind: 'file' | 'folder' | 'other';
  readonly size: number;
  readonly modifiedAt: number;
}

/** What holds a folder's files. */
export interface FileSystem {
  readonly id: string;
  /** False where nothing can lie but the exports of a server. */
  readonly hasRoom: boolean;
}

export interface FolderPage {
  readonly entries: readonly (Attributes & { readonly name: string })[];
  /** Where the next page begins; null: this was the last one. */
  readonly next: FolderMark | null;
}
export interface FolderMark {
  readonly cookie: bigint;
  readonly verifier: Uint8Array;
}
export const FIRST_PAGE: FolderMark = { cookie: 0n, verifier: new Uint8Array(8) };

const nothing = Buffer.alloc(0);
const none = () => {};
/** Reads without having opened the file: then nothing is left behind at the server. */
const NOT_OPENED = new Uint8Array(16);
const LONGEST_PAGE = 512 * 1024;

export const atRoot: Operation = { code: 24, args: nothing, read: none };

export function enter(name: string): Operation {
  return { code: 15, args: new XdrWriter().text(name).end(), read: none };
}

export function at(handle: Uint8Array): Operation {
  return { code: 22, args: new XdrWriter().bytes(handle).end(), read: none };
}

export const getHandle: Operation<Buffer> = {
  code: 10,
  args: nothing,
  read: (answer) => answer.bytes(),
};

/** What we ask for, in the order of the numbers, in which the answers come, too. */
const KIND = 1;
const SIZE = 4;
const FAILURE = 11;
const MODIFIED = 53;
const wanted = new XdrWriter()
  .int(2)
  .int((1 << KIND) | (1 << SIZE) | (1 << FAILURE))
  .int(1 << (MODIFIED - 32))
  .end();

export const getAttributes: Operation<Attributes> = { code: 9, args: wanted, read: readAttributes };

/** Both are numbers of attributes, too; a server that leaves out the second one has room. */
const FILE_SYSTEM = 8;
const ROOM = 44;
export const getFileSystem: Operation<FileSystem> = {
  code: 9,
  args: new XdrWriter()
    .int(2)
    .int(1 << FILE_SYSTEM)
    .int(1 << (ROOM - 32))
    .end(),
  read(answer) {
    const words = Array.from({ length: answer.int() }, () => answer.int());
    answer.int(); // how long they are together
    const id = `${answer.long()}.${answer.long()}`;
    const hasRoom = ((words[1] ?? 0) & (1 << (ROOM - 32))) === 0 || answer.long() > 0n;
    return { id, hasRoom };
  },
};

export function listFrom({ cookie, verifier }: FolderMark): Operation<FolderPage> {
  const limits = new XdrWriter().long(cookie).raw(verifier).int(LONGEST_PAGE).int(LONGEST_PAGE);
  return { code: 26, args: limits.raw(wanted).end(), read: readPage };
}

export function readBytes(offset: number, length: number): Operation<Buffer> {
  return {
    code: 25,
    args: new XdrWriter().raw(NOT_OPENED).long(BigInt(offset)).int(length).end(),
    read(answer) {
      answer.int(); // whether the file ends here
      return answer.bytes();
    },
  };
}

function readPage(answer: XdrReader): FolderPage {
  const verifier = answer.raw(8);
  const entries: (Attributes & { name: string })[] = [];
  let cookie = 0n;
  while (answer.int() === 1) {
    cookie = answer.long();
    entries.push({ name: answer.text(), ...readAttributes(answer) });
  }
  const isLast = answer.int() === 1 || entries.length === 0;
  return { entries, next: isLast ? null : { cookie, verifier } };
}

/** A server leaves out what it does not know. */
function readAttributes(answer: XdrReader): Attributes {
  const words = Array.from({ length: answer.int() }, () => answer.int());
  const has = (number: number) => ((words[number >> 5] ?? 0) & (1 << (number & 31))) !== 0;
  answer.int(); // how long they are together
  const kind = has(KIND) ? answer.int() : 0;
  const size = has(SIZE) ? Number(answer.long()) : 0;
  if (has(FAILURE)) answer.int();
  const seconds = has(MODIFIED) ? Number(answer.long()) : 0;
  const rest = has(MODIFIED) ? answer.int() : 0;
  return {
    kind: kind === 1 ? 'file' : kind === 2 ? 'folder' : 'other',
    size,
    modifiedAt: seconds * 1000 + Math.floor(rest / 1_000_000),
  };
}
