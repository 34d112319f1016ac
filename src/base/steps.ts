/**
 * Long work cut into short steps. Each `yield` is a place where the work may pause, so that the
 * page can answer a touch in between; the pause itself is the runner's affair.
 */
export type Steps<T> = Generator<void, T, void>;

const ITEMS_PER_STEP = 64;

/** Runs all steps at once: for short work, and where no one is waiting. */
export function runSteps<T>(steps: Steps<T>): T {
  let result = steps.next();
  while (!result.done) result = steps.next();
  return result.value;
}

/** `items.map(work)` in steps; with fewer items in each where an item is much work. */
export function* mapInSteps<A, B>(
  items: readonly A[],
  work: (item: A, index: number) => B,
  itemsPerStep = ITEMS_PER_STEP,
): Steps<B[]> {
  const results: B[] = [];
  for (let i = 0; i < items.length; i++) {
    results.push(work(items[i]!, i));
    if (i % itemsPerStep === itemsPerStep - 1) yield;
  }
  return results;
}
