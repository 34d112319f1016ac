/*
 * Checks the arithmetic of the needles and the spectrum levels with times and a random value
 * passed in, so neither clock nor chance takes part.
 */
import { expect, test } from 'vitest';
import { Needles, needleAngle } from './needles';
import { SpectrumLevels } from './spectrum-levels';

// -15 lies halfway between the marks at 46 and 58 degrees, hence 52.
test('the needle follows the marks of its scale and stops at both ends', () => {
  const angles = [-30, -20, -15, -6, 0, 3, 6].map(needleAngle);
  expect(angles).toEqual([46, 46, 52, 73, 113, 135, 135]);
});

test('needles quiver around a sample, then fall to rest', () => {
  const needles = new Needles(() => 1);
  needles.hear({ left: 0, right: -40 }, 1000);
  expect(needles.tick(1050)).toBe(false);
  expect(needles.left).toBeCloseTo(0.3);
  // 175 of the 350 ms of falling have passed, so the left needle is halfway from 0 to -20.
  needles.tick(1275);
  expect([needles.left, needles.right]).toEqual([-10, -20]);
  expect(needles.tick(1450)).toBe(true);
  expect(needles.left).toBe(-20);
});

test('columns follow the sound smoothly, and their peaks fall faster and faster', () => {
  const levels = new SpectrumLevels();
  const { bands, channels } = levels;
  // Each raise keeps 65% of the old level and adds 35% of the new: 0.35, 0.5775, 0.7254.
  for (const at of [0, 50, 100]) levels.hearSpectrum({ bands: [1] }, at);
  expect(bands[0]!.level).toBeCloseTo(0.725, 3);
  expect(bands[1]!.level).toBe(0);
  levels.hearLevels({ left: -8.5, right: -40 }, 100);
  expect(channels.map(({ level }) => level)).toEqual([0.175, 0]);

  // Exactly 500 ms after the last raise the peak still holds; the next ticks take 0.04 and 0.08.
  levels.tick(600);
  expect(bands[0]!.peak).toBeCloseTo(0.725, 3);
  levels.tick(650);
  const first = bands[0]!.peak;
  expect(first).toBeCloseTo(0.685, 3);
  levels.tick(700);
  expect(first - bands[0]!.peak).toBeCloseTo(0.08, 3);
  let now = 700;
  while (!levels.tick(now)) now += 50;
  expect(bands[0]!.level).toBeLessThan(0.011);
  expect(now).toBeLessThan(2000);
});
