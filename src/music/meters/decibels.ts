/**
 * Limits the decibels of both meters to -20 to 3.
 */
export const QUIET = -20;
export const LOUD = 3;

export function clampLevel(decibels: number): number {
  return Math.min(Math.max(decibels, QUIET), LOUD);
}
