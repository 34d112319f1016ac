import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Pace, TooFast, untilServed } from './pace';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

test('requests keep their distance; one that was called off takes no time', async () => {
  const pace = new Pace(() => 1000, 'start');
  const times: Record<string, number> = {};
  const ask = (name: string, signal?: AbortSignal) =>
    pace.run(async () => {
      times[name] = Date.now();
    }, signal);
  const left = new AbortController();
  const answers = Promise.allSettled([ask('a'), ask('b', left.signal), ask('c'), ask('d')]);
  await vi.advanceTimersByTimeAsync(500);
  left.abort();
  await vi.runAllTimersAsync();
  expect((await answers).map(({ status }) => status[0])).toEqual(['f', 'r', 'f', 'f']);
  expect(times).toEqual({ a: 0, c: 1000, d: 2000 });
});

test('a server that is always too busy has failed after a minute', async () => {
  const times: number[] = [];
  const answer = untilServed(async () => {
    times.push(Date.now() / 1000);
    throw new TooFast('busy');
  });
  const failure = expect(answer).rejects.toThrow('busy');
  await vi.runAllTimersAsync();
  await failure;
  expect(times).toEqual([0, 1, 3, 7, 15, 31, 60]);
});
