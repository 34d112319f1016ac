/*
 * Compares `sortInSteps` with the built-in sort for an empty list, a single item, one run just
 * short of full, and four runs that need merging.
 */
import { expect, test } from 'vitest';
import { sortInSteps } from './sort-in-steps';
import { runSteps } from './steps';

test.each([0, 1, 999, 3500])('%i items are in order, equal ones as they came', (count) => {
  // Keys repeat after 500 items, so the larger counts contain equal ones; `place` shows whether
  // these kept their order.
  const items = Array.from({ length: count }, (_, place) => ({ key: (place * 7919) % 500, place }));
  // Padding makes text order agree with number order: unpadded, "10" would come before "9".
  const keyOf = ({ key }: { key: number }) => String(key).padStart(3, '0');
  const sorted = runSteps(sortInSteps(items, keyOf));
  expect(sorted).toEqual(items.toSorted((a, b) => a.key - b.key || a.place - b.place));
});
