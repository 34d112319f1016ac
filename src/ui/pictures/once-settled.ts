/** Cards of a list in quick motion fly past sooner than this and load nothing. */
const SETTLED = 50;

/** What has been in sight since when, the longest first. */
const waiting = new Map<() => void, number>();
let _timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Runs something unless it is called off at once. All share one timer: a list in motion calls off a
 * dozen of them in every frame.
 */
export function onceSettled(run: () => void): () => void {
  waiting.set(run, performance.now());
  _timer ??= setTimeout(runSettled, SETTLED);
  return () => waiting.delete(run);
}

function runSettled(): void {
  _timer = undefined;
  const now = performance.now();
  for (const [run, since] of waiting) {
    if (since + SETTLED > now + 1) {
      _timer = setTimeout(runSettled, since + SETTLED - now);
      return;
    }
    waiting.delete(run);
    run();
  }
}
