import type { Comparison } from './compare';

/** Puts a few items into a long sorted list; equal ones go behind those that are there. */
export function insertSorted<T>(
  list: readonly T[],
  items: readonly T[],
  compare: Comparison<T>,
): T[] {
  const pieces: (readonly T[])[] = [];
  let done = 0;
  for (const item of items.toSorted(compare)) {
    const place = placeBehind(list, item, done, compare);
    pieces.push(list.slice(done, place), [item]);
    done = place;
  }
  return pieces.concat([list.slice(done)]).flat();
}

function placeBehind<T>(list: readonly T[], item: T, from: number, compare: Comparison<T>): number {
  let low = from;
  let high = list.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(list[middle]!, item) <= 0) low = middle + 1;
    else high = middle;
  }
  return low;
}
