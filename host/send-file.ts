import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { contentType } from './content-type';

/** What is sent: a file of this computer, or one on a share. */
export interface Content {
  /** Its ending tells the type. */
  readonly name: string;
  readonly size: number;
  readonly modifiedAt: number;
  /** The bytes from `start` up to and including `end`. */
  read(range: ByteRange): Readable | Promise<Readable>;
}
export interface ByteRange {
  readonly start: number;
  readonly end: number;
}

/** Sends a file, or the range of it that a player asks for while it seeks. */
export async function sendFile(
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const info = await stat(path).catch(() => null);
  if (!info?.isFile()) {
    response.writeHead(404).end();
    return;
  }
  const read = (range: ByteRange) => createReadStream(path, { ...range });
  const content = { name: path, size: info.size, modifiedAt: info.mtimeMs, read };
  await sendContent(content, request, response);
}

export async function sendContent(
  { name, size, modifiedAt, read }: Content,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const tag = `"${size.toString(36)}-${Math.round(modifiedAt).toString(36)}"`;
  const headers: Record<string, string | number> = {
    'content-type': contentType(name),
    'accept-ranges': 'bytes',
    'cache-control': 'private, no-cache',
    etag: tag,
  };
  if (request.headers['if-none-match'] === tag) {
    response.writeHead(304, headers).end();
    return;
  }
  const wanted = request.headers['if-range'];
  const text = wanted === undefined || wanted === tag ? request.headers.range : undefined;
  const range = parseRange(text, size);
  if (range === 'outside') {
    response.writeHead(416, { ...headers, 'content-range': `bytes */${size}` }).end();
    return;
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  headers['content-length'] = end - start + 1;
  if (range) headers['content-range'] = `bytes ${start}-${end}/${size}`;
  const isEmpty = request.method === 'HEAD' || size === 0;
  const body = isEmpty ? null : await read({ start, end });
  response.writeHead(range ? 206 : 200, headers);
  // Players break off whenever they seek; that is no fault.
  if (body) await pipeline(body, response).catch(() => {});
  else response.end();
}

/** Null stands for the whole file: no range, or a form that may be ignored. */
export function parseRange(text: string | undefined, size: number): ByteRange | 'outside' | null {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(text ?? '') ?? [];
  if (first === undefined || last === undefined || first + last === '') return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  if (first && last && Number(last) < start) return null;
  return start < size && start <= end ? { start, end } : 'outside';
}
