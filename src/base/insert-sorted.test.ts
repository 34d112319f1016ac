/*
 * Compares page-wise insertion with one stable sort: 300 items share 40 keys, so `index` reveals
 * whether equal ones keep their order across pages of 23.
 */
import { expect, test } from 'vitest';
import { insertSorted } from './insert-sorted';

test('pages join a sorted list as if all had been sorted at once', () => {
  const items = Array.from({ length: 300 }, (_, index) => ({ key: (index * 7) % 40, index }));
  const byKey = (one: { key: number }, other: { key: number }) => one.key - other.key;
  let list: typeof items = [];
  for (let start = 0; start < items.length; start += 23) {
    list = insertSorted(list, items.slice(start, start + 23), byKey);
  }
  expect(list).toEqual(items.toSorted(byKey));
});
