/*
 * Runs `untilSilent` on fake timers with two kinds of work: one that reports its answers in time,
 * and one that never reports.
 */
import { expect, test, vi } from 'vitest';
import { untilSilent } from './until-silent';

test('work may take its time as long as the server is heard, and is left when it is silent', async () => {
  vi.useFakeTimers();
  const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
  let isEnded = false;
  // Five answers 80 ms apart take 400 ms in all, yet no gap reaches the patience of 100 ms.
  const heard = untilSilent(100, async (_, heard) => {
    for (let answer = 0; answer < 5; answer++) {
      await rest(80);
      heard();
    }
    return 'all';
  });
  // Aborted after 100 ms; the "late" that follows at 1000 ms no longer counts, as null was
  // answered first.
  const silent = untilSilent(100, async (signal) => {
    signal.addEventListener('abort', () => {
      isEnded = true;
    });
    await rest(1000);
    return 'late';
  });
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  expect([await heard, await silent, isEnded]).toEqual(['all', null, true]);
});
