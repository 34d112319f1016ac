/** Each time the films that were found since come back in the list, and the scan waits. */
const REST = 10_000;

/** Does it when first asked, and not again until it has rested for some seconds. It must not fail. */
export function nowAndThen(work: () => Promise<unknown>): () => Promise<unknown> {
  let last = Promise.resolve() as Promise<unknown>;
  /** Of `performance.now()`; null while it is under way. */
  let endedAt: number | null = Number.NEGATIVE_INFINITY;
  return () => {
    if (endedAt === null || performance.now() - endedAt < REST) return last;
    endedAt = null;
    last = work().then(() => {
      endedAt = performance.now();
    });
    return last;
  };
}
