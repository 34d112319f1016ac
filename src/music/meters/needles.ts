import type { VuLevels } from '../playback/music-playback-state';
import { clampLevel, QUIET } from './decibels';

/** Where the needle stands for each mark of the scale, in degrees; 90 is upright. */
export const scale = [
  [-20, 46],
  [-10, 58],
  [-7, 68],
  [-5, 78],
  [-3, 89],
  [-2, 97],
  [-1, 105],
  [0, 113],
  [1, 120],
  [2, 127],
  [3, 135],
] as const;

/** After the last sample the needles quiver for a moment, then fall. */
const QUIVER = 100;
const FALL = 350;

export function needleAngle(decibels: number): number {
  const level = clampLevel(decibels);
  const next = Math.max(
    1,
    scale.findIndex(([mark]) => mark >= level),
  );
  const [low, lowAngle] = scale[next - 1]!;
  const [high, highAngle] = scale[next]!;
  return lowAngle + ((level - low) / (high - low)) * (highAngle - lowAngle);
}

/** The two needles of the level meter, in decibels. */
export class Needles {
  left = QUIET;
  right = QUIET;
  #heard: VuLevels = { left: QUIET, right: QUIET };
  #heardAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly random: () => number = Math.random) {}

  hear({ left, right }: VuLevels, now: number): void {
    this.#heard = { left: clampLevel(left), right: clampLevel(right) };
    this.#heardAt = now;
    Object.assign(this, this.#heard);
  }

  /** Moves both on; answers whether they have come to rest. */
  tick(now: number): boolean {
    const age = now - this.#heardAt;
    const fallen = Math.min(1, Math.max(0, age - QUIVER) / FALL);
    const place = (level: number) =>
      age < QUIVER ? level + (this.random() - 0.5) * 0.6 : level + (QUIET - level) * fallen;
    this.left = place(this.#heard.left);
    this.right = place(this.#heard.right);
    return fallen === 1;
  }
}
