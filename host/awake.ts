import type { Readable } from 'node:stream';
import { inTime } from '../src/base/in-time';
import { HostError } from '../src/host/host';

/** No disk needs longer to wake up; in milliseconds. */
const LONGEST_SILENCE = 20_000;

/**
 * The pieces of a film. Whoever watches may pause as long as he likes, but a server that sends nothing
 * while more is wanted has gone: without an end of its own such a film would stand for ever.
 */
export async function* awake(
  body: Readable,
  limit = LONGEST_SILENCE,
): AsyncGenerator<Uint8Array, void> {
  const pieces = body[Symbol.asyncIterator]() as AsyncIterator<Uint8Array>;
  try {
    for (;;) {
      const piece = await inTime(pieces.next(), limit, null);
      if (!piece) throw new HostError('timeout', 'The server has fallen silent');
      if (piece.done) return;
      yield piece.value;
    }
  } finally {
    body.destroy();
  }
}
