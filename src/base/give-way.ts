import type { Steps } from './steps';

/** Ends a turn of work that runs in steps; answers how long the next may last, in milliseconds. */
export type Pause = () => Promise<number>;

/** A touch waits no longer than this for work that nobody waits for … */
const CALM = 8;
/** … nor than this for what the user himself has asked for. Shorter turns would take twice the time. */
const HURRIED = 24;

/**
 * A timer would not do: while a player covers the page, timers stand almost still. (Tests and tools run
 * without a page and take what they have.)
 */
const nextTask: () => Promise<void> =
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

/** Lets everything else have its turn. */
export const giveWay: Pause = () => nextTask().then(() => CALM);

/** The same for work that the user waits for. */
export const hurry: Pause = () => nextTask().then(() => HURRIED);

/**
 * Waits until the page has nothing else to do: for work that may turn out to be needed by nobody. A
 * page that always has something to do is waited for no longer than `atMost` milliseconds.
 */
export const whenIdle: (atMost?: number) => Promise<number> =
  typeof requestIdleCallback === 'function'
    ? (timeout) =>
        new Promise((resolve) => void requestIdleCallback(() => resolve(CALM), { timeout }))
    : giveWay;

/** Runs steps for a few milliseconds at a time. */
export async function runGivingWay<T>(steps: Steps<T>, pause = giveWay): Promise<T> {
  let end = performance.now() + CALM;
  let step = steps.next();
  while (!step.done) {
    if (performance.now() >= end) end = (await pause()) + performance.now();
    step = steps.next();
  }
  // Often more work of this kind follows at once, with a time of its own.
  if (performance.now() >= end - CALM / 2) await pause();
  return step.value;
}
