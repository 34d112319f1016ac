import { answerOf } from '../../base/http/http-client';
import type { SendOptions } from '../../base/http/operation';
import { rest } from '../../base/rest';
import { type AskOptions, SourceError } from '../source-driver';

interface Turn extends SendOptions {
  begin(): Promise<unknown>;
  callOff(): void;
}

/** What a server may be asked in a row; whoever asks in the name of one account shares it. */
export class Pace {
  #waiting: Turn[] = [];
  #isServing = false;
  /** Of `performance.now()`: the time of day may be set back. */
  #restUntil = 0;

  /** `gap`: milliseconds from the start, or the end, of one request to the start of the next. */
  constructor(
    private readonly gap: () => number | Promise<number>,
    private readonly from: 'start' | 'end',
  ) {}

  /** Waits for its turn: users first, each in the order of arrival, without what was called off. */
  run<T>(request: () => Promise<T>, { signal, isBackground }: SendOptions = {}): Promise<T> {
    return new Promise((resolve, reject) => {
      const begin = () => {
        const answer = request();
        answer.then(resolve, reject);
        return answer;
      };
      const callOff = () => reject(signal?.reason);
      this.#waiting.push({ begin, callOff, signal, isBackground });
      if (!this.#isServing) void this.#serve();
    });
  }

  async #serve(): Promise<void> {
    this.#isServing = true;
    while (this.#waiting.length > 0) {
      await rest(this.#restUntil - performance.now());
      // Read by the host, which may have gone; then the request fails by itself.
      const gap = await Promise.resolve(this.gap()).catch(() => 0);
      const answer = this.#next()?.begin();
      if (!answer) continue;
      if (this.from === 'end') await answer.catch(() => {});
      this.#restUntil = performance.now() + gap;
    }
    this.#isServing = false;
  }

  #next(): Turn | undefined {
    for (const turn of this.#waiting) if (turn.signal?.aborted) turn.callOff();
    this.#waiting = this.#waiting.filter(({ signal }) => !signal?.aborted);
    const user = this.#waiting.findIndex(({ isBackground }) => !isBackground);
    return this.#waiting.splice(Math.max(user, 0), 1)[0];
  }
}

/** A server that was asked too often; some say so inside an ordinary answer. */
export class TooFast extends SourceError {
  constructor(message: string) {
    super('busy', message);
  }
}

const isTooFast = (error: unknown) => error instanceof TooFast || answerOf(error)?.status === 429;
const asTooFast = (error: unknown) =>
  error instanceof TooFast ? error : new TooFast('请求过于频繁，请稍后重试');

/** How long a server may be too fast for us; each pause is twice as long as the one before. */
const user = { firstPause: 500, longest: 2500 };
const background = { firstPause: 1000, longest: 60_000 };
/** So long a user waits for a server that says nothing, all tries together. */
const SILENCE = 10_000;

/**
 * The one place that knows how patient those are who ask a drive. `request` hands what it is given on
 * to each call.
 */
export function untilServed<T>(
  request: (how: SendOptions) => Promise<T>,
  { purpose, signal }: AskOptions = {},
): Promise<T> {
  if (purpose === 'scan') {
    return askAgain(() => request({ signal, isBackground: true }), background, signal);
  }
  return withinSeconds((limit) => askAgain(() => request({ signal: limit }), user, limit), signal);
}

async function askAgain<T>(
  request: () => Promise<T>,
  { firstPause, longest }: typeof user,
  signal?: AbortSignal,
): Promise<T> {
  for (let pause = firstPause, waited = 0; ; pause *= 2) {
    try {
      return await request();
    } catch (error) {
      if (!isTooFast(error)) throw error;
      if (waited >= longest) throw asTooFast(error);
      const next = Math.min(pause, longest - waited);
      await rest(next, signal);
      signal?.throwIfAborted();
      waited += next;
    }
  }
}

/** The way through a pace, and a login that is being renewed, take their time, too. */
async function withinSeconds<T>(
  ask: (limit: AbortSignal) => Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  const limit = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new SourceError('unreachable', '服务器没有及时回答'));
      limit.abort();
    }, SILENCE);
  });
  const either = signal ? AbortSignal.any([signal, limit.signal]) : limit.signal;
  try {
    return await Promise.race([silence, ask(either)]);
  } finally {
    clearTimeout(timer);
  }
}
