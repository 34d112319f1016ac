import { expect, test } from 'vitest';
import { matchesAny, quickPatterns } from './quick-pattern';

// A pattern that is thought to need more than it does would lose these names.
test.each([
  [/ab?c/, 'ac'],
  [/ab*c{0,2}d/, 'ad'],
  [/(x|y)1/, 'y1'],
  [/(\d+|[一二三]+)集/, '三集'],
  [/\[?【?全\]?|\(?共\)?/, '共'],
  [/(?<!s)e(?!x)/, 'e'],
  [/e(?=z?)/, 'e'],
  [/[sS](\d{1,2})/, 'S1'],
  [/[-~至]/, '~'],
  [/[^\d]+$/, 'x'],
  [/\bx\.y/, 'x.y'],
  [/G/i, 'g'],
  [/GB?/, 'G'],
])('%s still matches "%s"', (pattern, name) => {
  expect(matchesAny(name, quickPatterns([pattern]))).toBe(true);
});
