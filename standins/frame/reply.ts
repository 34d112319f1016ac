/*
 * Holds the answer that routes return or throw, with builders for JSON, text, redirects and files.
 * A body may be text, bytes or a stream; the server pipes a stream into the response and ends it
 * with anything else. Files go out as streams, so this code never loads a whole film.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingHttpHeaders } from 'node:http';
import { extname } from 'node:path';
import type { Readable } from 'node:stream';
import { stringify } from 'lossless-json';

type Headers = Record<string, string | string[]>;

/** An answer that is more than a JSON value with status 200. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body: string | Uint8Array | Readable | null = null,
    readonly headers: Headers = {},
  ) {}

  static json(value: unknown, status = 200): Reply {
    return new Reply(status, toJson(value), { 'content-type': 'application/json; charset=utf-8' });
  }

  static text(text: string, type = 'text/plain', headers: Headers = {}): Reply {
    return new Reply(200, text, { 'content-type': `${type}; charset=utf-8`, ...headers });
  }

  static redirect(address: string, status = 302): Reply {
    return new Reply(status, null, { location: address });
  }

  /** A file, or the part of it that the "range" header asks for: players jump around in films. */
  static async file(path: string, headers: IncomingHttpHeaders = {}): Promise<Reply> {
    // A missing file rejects here, before there is any reply to send.
    const { size } = await stat(path);
    const type = types[extname(path).toLowerCase()] ?? 'application/octet-stream';
    const common = { 'content-type': type, 'accept-ranges': 'bytes' };
    const range = /^bytes=(\d*)-(\d*)$/.exec(headers.range ?? '');
    // Several ranges, a malformed one or a bare "bytes=-" get the whole file, just like no range.
    if (!range || (!range[1] && !range[2])) {
      return new Reply(200, createReadStream(path), { ...common, 'content-length': `${size}` });
    }
    // "bytes=-200" asks for the last 200 bytes: of 1000, those from 800 to 999. Asking for more
    // than there are starts at 0.
    const start = range[1] ? Number(range[1]) : Math.max(0, size - Number(range[2]));
    const end = range[1] && range[2] ? Math.min(Number(range[2]), size - 1) : size - 1;
    // With 1000 bytes, "bytes=1000-" gives a start of 1000 and an end of 999. An empty file has an
    // end of -1, so every range of it lands here.
    if (start > end) return new Reply(416, null, { 'content-range': `bytes */${size}` });
    return new Reply(206, createReadStream(path, { start, end }), {
      ...common,
      'content-length': `${end - start + 1}`,
      'content-range': `bytes ${start}-${end}/${size}`,
    });
  }
}

/** JSON in which a bigint is a plain number with all its digits. */
function toJson(value: unknown): string {
  try {
    // A handler that returns nothing gives undefined, for which there is no JSON; "null" keeps the
    // answer parseable.
    return JSON.stringify(value) ?? 'null';
  } catch {
    // `JSON.stringify` throws on a bigint; this one writes out its digits.
    return stringify(value) ?? 'null';
  }
}

const types: Record<string, string> = {
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.mkv': 'video/x-matroska',
  '.webm': 'video/webm',
  '.mov': 'video/quicktime',
  '.mp3': 'audio/mpeg',
  '.flac': 'audio/flac',
  '.m4a': 'audio/mp4',
  '.ogg': 'audio/ogg',
  '.wav': 'audio/wav',
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.srt': 'text/plain; charset=utf-8',
  '.ass': 'text/plain; charset=utf-8',
  '.lrc': 'text/plain; charset=utf-8',
};
