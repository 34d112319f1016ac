import type { Steps } from './steps';

/** A touch waits no longer than this for work that runs in steps. */
const BUDGET = 8;

/**
 * Lets everything else have its turn. A timer would not do: while a player covers the page, timers
 * stand almost still. (Tests and tools run without a page and take what they have.)
 */
export const giveWay: () => Promise<void> =
  typeof setImmediate === 'function'
    ? () => new Promise((resolve) => void setImmediate(resolve))
    : messageToOurselves();

function messageToOurselves() {
  const { port1, port2 } = new MessageChannel();
  const waiting: (() => void)[] = [];
  port1.onmessage = () => waiting.shift()?.();
  return () =>
    new Promise<void>((resolve) => {
      waiting.push(resolve);
      port2.postMessage(null);
    });
}

/** Waits until the page has nothing else to do: for work that may turn out to be needed by nobody. */
export const whenIdle: () => Promise<void> =
  typeof requestIdleCallback === 'function'
    ? () => new Promise((resolve) => void requestIdleCallback(() => resolve()))
    : giveWay;

/** Runs steps for a few milliseconds at a time. */
export async function runGivingWay<T>(steps: Steps<T>, pause = giveWay): Promise<T> {
  let end = performance.now() + BUDGET;
  let step = steps.next();
  while (!step.done) {
    if (performance.now() >= end) {
      await pause();
      end = performance.now() + BUDGET;
    }
    step = steps.next();
  }
  // Often more work of this kind follows at once, with a time of its own.
  if (performance.now() >= end - BUDGET / 2) await pause();
  return step.value;
}
