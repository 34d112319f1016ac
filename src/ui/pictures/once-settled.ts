/** Cards that fly past sooner than this load nothing. */
const SETTLED = 50;
/**
 * A list that shows other cards after so short a time is being searched by its thumb: nobody looks at
 * a picture before it has stood still for as long.
 */
const SEARCHED = 120;

/** What has been in sight since when, the longest first. */
const waiting = new Map<() => void, number>();
let _timer: ReturnType<typeof setTimeout> | undefined;
let _lastHaste = Number.NEGATIVE_INFINITY;

/**
 * Runs something unless it is called off at once. All share one timer: a list in motion calls off a
 * dozen of them in every frame.
 */
export function onceSettled(run: () => void): () => void {
  const since = performance.now();
  waiting.set(run, since);
  _timer ??= setTimeout(runSettled, SETTLED);
  return () => {
    waiting.delete(run);
    const now = performance.now();
    if (now - since < SEARCHED) _lastHaste = now;
  };
}

function runSettled(): void {
  _timer = undefined;
  const now = performance.now();
  for (const [run, since] of waiting) {
    const settled = Math.max(since + SETTLED, _lastHaste + SEARCHED);
    if (settled > now + 1) {
      _timer = setTimeout(runSettled, settled - now);
      return;
    }
    waiting.delete(run);
    run();
  }
}
