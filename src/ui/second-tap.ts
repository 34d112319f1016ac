import type { MouseEvent } from 'react';

/** Two taps so near to each other, in pixels and milliseconds, are one finger that taps twice. */
const NEAR = 32;
const SOON = 500;

interface Tap {
  control: Element | null;
  x: number;
  y: number;
  time: number;
}
let last: Tap | null = null;

/** Whether a tap repeats the one before: on the same control, or on what has just come to its place. */
export function isSecondTap({
  target,
  clientX: x,
  clientY: y,
  timeStamp: time,
}: MouseEvent): boolean {
  const first = last;
  const control = target instanceof Element ? target.closest('button') : null;
  last = { control, x, y, time };
  if (!first) return false;
  if (control !== null && control === first.control) return true;
  return Math.hypot(x - first.x, y - first.y) < NEAR && time - first.time < SOON;
}
