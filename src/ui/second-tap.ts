import type { MouseEvent } from 'react';

/** Pixels between two taps of a finger that taps twice. */
const NEAR = 32;

interface Tap {
  control: Element | null;
  x: number;
  y: number;
  time: number;
}
let last: Tap | null = null;

/**
 * Whether a tap repeats the one before, so many milliseconds ago at most: on the same control, or on
 * what has come to its place.
 */
export function isSecondTap(
  { target, clientX: x, clientY: y, timeStamp: time }: MouseEvent,
  within: number,
): boolean {
  const first = last;
  const control = target instanceof Element ? target.closest('button') : null;
  last = { control, x, y, time };
  if (!first || time - first.time > within) return false;
  const isSameControl = control !== null && control === first.control;
  return isSameControl || Math.hypot(x - first.x, y - first.y) < NEAR;
}
