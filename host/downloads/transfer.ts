import { pipeline } from 'node:stream/promises';
import { HostError } from '../../src/host/host';
import { type OutsideAnswer, outsideError, requestOutside } from '../outside';
import { type FileMark, PartialFile } from './partial-file';

/** A server that says nothing for so long has gone; in milliseconds. */
const PATIENCE = 30_000;

export interface TransferRequest {
  readonly url: string;
  readonly headers?: Record<string, string>;
}

interface Watch {
  readonly signal: AbortSignal;
  tell(received: number, total: number): void;
}

/**
 * Fetches a file, from where an earlier transfer broke off. Begins anew when the server ignores
 * that, or has another file there now: two halves of different films are worth nothing.
 */
export async function transfer(
  request: TransferRequest,
  file: string,
  { signal, tell }: Watch,
): Promise<number> {
  const partial = new PartialFile(file);
  const kept = await partial.read();
  if (kept && kept.size === kept.total) {
    await partial.complete();
    return kept.total;
  }
  const { answer, from, mark } = await ask(request, kept, signal);
  let incoming: AsyncIterable<Buffer>;
  try {
    // What has arrived before is worth more than an answer without anything.
    incoming = await withContent(answer.body);
    if (from === 0) await partial.begin(mark);
    await partial.checkSpace(mark.total - from);
  } catch (error) {
    answer.body.destroy();
    throw fileError(error);
  }
  let received = from;
  tell(received, mark.total);
  let broken: unknown = null;
  /** When the line breaks, what has come is still written: the next try goes on after it. */
  async function* pieces(): AsyncGenerator<Buffer> {
    try {
      for await (const piece of incoming) {
        received += piece.length;
        tell(received, mark.total);
        yield piece;
      }
    } catch (error) {
      broken = error;
    }
  }
  try {
    await pipeline(pieces, partial.append(), { signal });
    if (broken) throw broken;
  } catch (error) {
    throw fileError(error);
  }
  if (mark.total > 0 && received !== mark.total) {
    throw new HostError('unreachable', 'The file did not arrive whole');
  }
  await partial.complete();
  return received;
}

/** The pieces of a body, as soon as the first one is there. */
async function withContent(body: AsyncIterable<Buffer>): Promise<AsyncIterable<Buffer>> {
  const pieces = body[Symbol.asyncIterator]();
  let next = await pieces.next();
  if (next.done) throw new HostError('refused', 'The server answered with nothing');
  async function* all(): AsyncGenerator<Buffer> {
    try {
      for (; !next.done; next = await pieces.next()) yield next.value;
    } finally {
      await pieces.return?.();
    }
  }
  return all();
}

interface Begun {
  readonly answer: OutsideAnswer;
  /** The place of the answer's first byte in the file. */
  readonly from: number;
  readonly mark: FileMark;
}

async function ask(
  request: TransferRequest,
  kept: (FileMark & { size: number }) | null,
  signal: AbortSignal,
): Promise<Begun> {
  // A packed answer has another length, and no place to go on from.
  const headers: Record<string, string> = { ...request.headers, 'Accept-Encoding': 'identity' };
  if (kept) headers.Range = `bytes=${kept.size}-`;
  const answer = await requestOutside({
    method: 'GET',
    url: request.url,
    headers,
    timeout: PATIENCE,
    signal,
  });
  const mark = markOf(answer);
  if (kept && goesOn(answer, mark, kept)) return { answer, from: kept.size, mark };
  if (answer.status === 200 && isFile(answer)) return { answer, from: 0, mark };
  answer.body.destroy();
  if (kept && (answer.status === 206 || answer.status === 416)) return ask(request, null, signal);
  throw new HostError('refused', `The server answered ${answer.status}`);
}

function goesOn(
  { status, headers }: OutsideAnswer,
  mark: FileMark,
  kept: FileMark & { size: number },
) {
  const isSame = mark.total === kept.total && (!mark.tag || !kept.tag || mark.tag === kept.tag);
  return status === 206 && isSame && headers['content-range']?.startsWith(`bytes ${kept.size}-`);
}

/** Hotspots and servers in trouble answer with a page or a message, and call it a success. */
function isFile({ headers }: OutsideAnswer): boolean {
  return !/^(text\/html|application\/json)\b/i.test(headers['content-type'] ?? '');
}

function markOf({ headers }: OutsideAnswer): FileMark {
  const whole = /\/(\d+)$/.exec(headers['content-range'] ?? '')?.[1] ?? headers['content-length'];
  const isPacked = !['', 'identity'].includes(headers['content-encoding'] ?? '');
  // A weak mark holds for what looks the same, not for the same bytes.
  const tag = headers.etag?.startsWith('"') ? headers.etag : null;
  return { total: isPacked ? 0 : Number(whole ?? 0), tag };
}

function fileError(error: unknown): HostError {
  const { code } = error as NodeJS.ErrnoException;
  return code === 'ENOSPC' || code === 'EDQUOT' ? new HostError('full', code) : outsideError(error);
}
