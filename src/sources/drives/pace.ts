import { answerOf } from '../../base/http/http-client';
import { SourceError } from '../source-driver';

/** What a server may be asked in a row; whoever asks in the name of one account shares it. */
export class Pace {
  #last: Promise<unknown> = Promise.resolve();
  #restUntil = 0;

  /** `gap`: milliseconds from the start, or the end, of one request to the start of the next. */
  constructor(
    private readonly gap: () => number | Promise<number>,
    private readonly from: 'start' | 'end',
  ) {}

  /** Waits for its turn; requests go one after the other, without those that were called off. */
  run<T>(request: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    const turn = this.#last.then(async () => {
      await rest(this.#restUntil - Date.now(), signal);
      const gap = await this.gap();
      if (this.from === 'start') this.#restUntil = Date.now() + gap;
      try {
        return await request();
      } finally {
        if (this.from === 'end') this.#restUntil = Date.now() + gap;
      }
    });
    this.#last = turn.catch(() => {});
    return turn;
  }
}

/** After a renewal that failed for now, thousands of files may be asked about in vain. */
export const RENEWAL_REST = 30_000;

/** A server that was asked too often; some say so inside an ordinary answer. */
export class TooFast extends SourceError {
  constructor(message: string) {
    super('busy', message);
  }
}

const isTooFast = (error: unknown) => error instanceof TooFast || answerOf(error)?.status === 429;
const asTooFast = (error: unknown) =>
  error instanceof TooFast ? error : new TooFast('请求过于频繁，请稍后重试');

const PATIENCE = 60_000;

/** Asks again after 1, 2, 4 … seconds while it is too fast, for a minute at most. */
export async function untilServed<T>(request: () => Promise<T>, signal?: AbortSignal): Promise<T> {
  for (let pause = 1000, waited = 0; ; pause *= 2) {
    try {
      return await request();
    } catch (error) {
      if (!isTooFast(error)) throw error;
      if (waited >= PATIENCE) throw asTooFast(error);
      const next = Math.min(pause, PATIENCE - waited);
      await rest(next, signal);
      waited += next;
    }
  }
}

async function rest(milliseconds: number, signal?: AbortSignal): Promise<void> {
  signal?.throwIfAborted();
  if (milliseconds <= 0) return;
  await new Promise((resolve) => setTimeout(resolve, milliseconds));
  signal?.throwIfAborted();
}
