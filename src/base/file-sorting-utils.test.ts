/*
 * Checks natural order on pairs of names, each compared in both directions, and then on whole
 * paths.
 */
import { expect, test } from 'vitest';
import { FileSortingUtils } from './file-sorting-utils';

test.each([
  ['Episode 2', 'Episode 10', -1],
  ['a10', 'b2', -1],
  ['File', 'file', -1],
  ['123', 'abc', -1],
  ['', 'a', -1],
  ['ep1', 'ep1a', -1],
  ['ab1', 'abc', -1],
  ['x007', 'x7', 0],
  ['x007a', 'x7b', -1],
  ['x99999999999999999999', 'x1', -1],
  ['x9007199254740993', 'x9007199254740992', 1],
])('%s against %s gives %d', (a, b, order) => {
  expect(FileSortingUtils.naturalCompare(a, b)).toBe(order);
  // `toBe` tells -0 from 0, so a plain `-order` would fail for the pair that ties.
  expect(FileSortingUtils.naturalCompare(b, a)).toBe(0 - order);
});

test('paths are ordered by their file names', () => {
  expect(FileSortingUtils.compareFilePaths('/tv/S1/E10.mkv', 'C:\\tv\\E9.mkv')).toBe(1);
});
