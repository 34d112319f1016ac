/**
 * Building blocks for sort orders: a negative result puts `one` before `other`, zero ranks both
 * alike.
 */
export type Comparison<T> = (one: T, other: T) => number;

/** By character codes, whatever the language. */
export function compareTexts(one: string, other: string): number {
  return one < other ? -1 : one > other ? 1 : 0;
}

/**
 * Swapping the arguments, unlike negating the result, leaves a tie at 0 instead of -0.
 */
export const reversed =
  <T>(compare: Comparison<T>): Comparison<T> =>
  (one, other) =>
    compare(other, one);
