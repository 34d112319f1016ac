import { open, stat } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { inTime } from '../../src/base/in-time';
import { HostError } from '../../src/host/host';
import type { Folders } from '../folders';
import type { Guard } from '../guard';
import { requestOutside } from '../outside';
import { isShareAddress } from '../shares/share-address';
import type { Shares } from '../shares/shares';

/** A film or song, read in pieces wherever it lies. */
export interface MediaSource {
  readonly size: number;
  read(size: number, offset: number): Promise<Uint8Array>;
  close(): Promise<void>;
}

/** A path on the phone, a file on a share, or a web address with the headers that it wants. */
export interface MediaAddress {
  readonly url: string;
  readonly headers?: Record<string, string>;
  /** Those of the headers that no other host may see. */
  readonly secretHeaders?: string[];
}

/** Where the host's own programs find it: the real path of a file of the phone, or a web address. */
export async function realAddress(
  address: MediaAddress,
  { folders, guard }: ProbedHost,
): Promise<MediaAddress> {
  if (address.url.startsWith('/')) return { url: await folders.real(address.url) };
  const page = pageAddress(address);
  // A share is read by the host itself, which asks for its own cookie.
  if (!isShareAddress(address.url)) return address;
  return { url: guard.origin + page, headers: { cookie: guard.cookie } };
}

export interface ProbedHost {
  readonly folders: Pick<Folders, 'real'>;
  readonly guard: Pick<Guard, 'origin' | 'cookie'>;
}

/** Opens what `realAddress` has found. */
export function openMedia(address: MediaAddress): Promise<MediaSource> {
  return /^https?:/i.test(address.url) ? openRemote(address) : openFile(address.url);
}

/** Where the page in the browser finds it. */
export function pageAddress(address: MediaAddress): string {
  const { url } = address;
  if (url.startsWith('/')) return `/files${url.split('/').map(encodeURIComponent).join('/')}`;
  refuseOtherKinds(address);
  return `/proxy/${Buffer.from(JSON.stringify(address)).toString('base64url')}`;
}

function refuseOtherKinds({ url }: MediaAddress): void {
  if (/^https?:/i.test(url) || isShareAddress(url)) return;
  throw new HostError('unreadable', `这台电脑打不开 ${url.replace(/:.*/s, '')} 地址`);
}

async function openFile(path: string): Promise<MediaSource> {
  const info = await stat(path).catch(() => null);
  if (!info) throw new HostError('missing', '文件不存在');
  // Opening a pipe would wait for ever for somebody to write into it.
  if (!info.isFile()) throw new HostError('unreadable', '这不是文件');
  const file = await open(path).catch(() => {
    throw new HostError('unreadable', '文件无法读取');
  });
  const { size } = info;
  return {
    size,
    async read(length, offset) {
      const bytes = new Uint8Array(length);
      const { bytesRead } = await file.read(bytes, 0, length, offset);
      return bytes.subarray(0, bytesRead);
    },
    close: () => file.close(),
  };
}

/** Parsers read a few bytes at a time; each server is asked for whole blocks, and once for each. */
const BLOCK = 1024 * 1024;

async function openRemote(address: MediaAddress): Promise<MediaSource> {
  const { size, body } = await requestPart(address, 0, 1);
  body.destroy();
  const blocks = new Map<number, Promise<Uint8Array>>();

  function block(index: number): Promise<Uint8Array> {
    const known = blocks.get(index) ?? readBlock(address, index);
    blocks.set(index, known);
    return known;
  }

  return {
    size,
    async read(length, offset) {
      const parts: Uint8Array[] = [];
      const end = Math.min(offset + length, size);
      for (let at = offset; at < end; at = (Math.floor(at / BLOCK) + 1) * BLOCK) {
        const index = Math.floor(at / BLOCK);
        parts.push((await block(index)).subarray(at - index * BLOCK, end - index * BLOCK));
      }
      return Buffer.concat(parts);
    },
    close: async () => blocks.clear(),
  };
}

async function readBlock(address: MediaAddress, index: number): Promise<Uint8Array> {
  const { body, isWhole } = await requestPart(address, index * BLOCK, BLOCK);
  if (!isWhole || index === 0) return readUpTo(body, BLOCK);
  // A server that knows no parts begins anew each time; the file's beginning must do.
  body.destroy();
  return new Uint8Array();
}

/** So long somebody waits who wants to go on with a film; in milliseconds. */
const SOON = 5000;

interface FilmPlaces {
  readonly folders: ProbedHost['folders'];
  readonly shares: Pick<Shares, 'find'>;
}

/** Why something cannot be read now, in words for the user; null: it can. */
export async function findProblem(
  address: MediaAddress,
  { folders, shares }: FilmPlaces,
): Promise<HostError | null> {
  const { url } = address;
  try {
    if (url.startsWith('/')) await (await openFile(await folders.real(url))).close();
    else if (!isShareAddress(url)) (await requestPart(address, 0, 1, SOON)).body.destroy();
    else return await problemOnShare(shares.find(url));
    return null;
  } catch (error) {
    return error instanceof HostError ? error : new HostError('error', String(error));
  }
}

async function problemOnShare(found: Promise<object | null>): Promise<HostError | null> {
  const silence = new HostError('timeout');
  const answer = await inTime(found, SOON, silence);
  return answer === silence ? silence : answer ? null : refusalOf(404);
}

async function requestPart(
  address: MediaAddress,
  offset: number,
  length: number,
  timeout = 15_000,
) {
  const { url, headers: own, secretHeaders } = address;
  const { status, headers, body } = await requestOutside({
    method: 'GET',
    url,
    headers: {
      ...own,
      'accept-encoding': 'identity',
      range: `bytes=${offset}-${offset + length - 1}`,
    },
    secretHeaders,
    timeout,
  });
  if (status !== 200 && status !== 206) {
    body.destroy();
    throw refusalOf(status);
  }
  const total =
    status === 206 ? headers['content-range']?.split('/')[1] : headers['content-length'];
  return { body, size: Number(total) || 0, isWhole: status === 200 };
}

/** A server that has its own troubles may give the file later. */
function refusalOf(status: number): HostError {
  if (status === 404 || status === 410) return new HostError('missing', '文件不存在');
  if (status === 401 || status === 403) return new HostError('refused', '服务器没有给出这个文件');
  return new HostError('failing', `服务器回答 ${status}`);
}

export async function readUpTo(body: Readable, length: number): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let left = length;
  for await (const part of body as AsyncIterable<Uint8Array>) {
    parts.push(part.subarray(0, left));
    left -= part.length;
    if (left <= 0) break;
  }
  return Buffer.concat(parts);
}
