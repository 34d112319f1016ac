/*
 * Checks the queue of `Pace` and the patience of `untilServed` on faked timers, which also drive
 * `performance.now()`. Requests note when they begin, throw or stay silent, while a test moves the
 * clock on and compares times and failures.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SendOptions } from '../../base/http/operation';
import { Pace, TooFast, untilServed } from './pace';

const DAY = 86_400_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('requests keep their distance, users first; one that was called off takes no time', async () => {
  const pace = new Pace(() => 1000, 'start');
  const began = performance.now();
  const times: Record<string, number> = {};
  const ask = (name: string, how?: SendOptions) =>
    pace.run(async () => {
      times[name] = performance.now() - began;
    }, how);
  const left = new AbortController();
  const scan = { isBackground: true };
  // The queue picks only after an await, so `user`, asked last, still goes first at 0. `b` leaves
  // at 500 and is dropped when the next turn is picked, so `a` gets 1000 and `c` 2000.
  const answers = Promise.allSettled([
    ask('a', scan),
    ask('b', { ...scan, signal: left.signal }),
    ask('c', scan),
    ask('user'),
  ]);
  await vi.advanceTimersByTimeAsync(500);
  left.abort();
  // Nobody waits for a day because the clock was wrong.
  vi.setSystemTime(Date.now() - DAY);
  await vi.runAllTimersAsync();
  expect((await answers).map(({ status }) => status[0])).toEqual(['f', 'r', 'f', 'f']);
  expect(times).toEqual({ user: 0, a: 1000, c: 2000 });
});

test('a request without an answer holds up no other', async () => {
  const pace = new Pace(() => 1000, 'start');
  // Counted from the end instead of the start, this request would block the queue for good.
  void pace.run(() => new Promise(() => {}));
  const answer = pace.run(async () => 'served');
  await vi.runAllTimersAsync();
  expect(await answer).toBe('served');
});

// Pauses double until the last is cut to what is left: 500, 1000, then 1000 instead of 2000 makes
// 2.5 seconds; a scan's 29 instead of 32 makes 60.
test.each([
  ['a user hears within seconds', 'browse', [0, 0.5, 1.5, 2.5]],
  ['a scan waits for a minute', 'scan', [0, 1, 3, 7, 15, 31, 60]],
] as const)('of a server that is always too busy %s', async (_, purpose, expected) => {
  const began = performance.now();
  const times: number[] = [];
  const answer = untilServed(
    async () => {
      times.push((performance.now() - began) / 1000);
      throw new TooFast('busy');
    },
    { purpose },
  );
  const failure = expect(answer).rejects.toThrow('busy');
  await vi.runAllTimersAsync();
  await failure;
  expect(times).toEqual(expected);
});

test('a user does not wait for a server that says nothing, and can leave before that', async () => {
  const silent = ({ signal }: SendOptions) =>
    new Promise((_, reject) => {
      signal!.addEventListener('abort', () => reject(new Error('called off')));
    });
  // The time limit must reject before it aborts the request, or `called off` would win the race.
  const gone = expect(untilServed(silent)).rejects.toMatchObject({ kind: 'unreachable' });
  const user = new AbortController();
  const left = expect(untilServed(silent, { signal: user.signal })).rejects.toThrow('called off');
  user.abort();
  await left;
  await vi.advanceTimersByTimeAsync(10_000);
  await gone;
});
