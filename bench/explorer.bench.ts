/*
 * Measures how the file explorer opens a folder of 10,000 files and how smoothly its list scrolls.
 * The files are made before the app starts, so that only reading and showing them counts. The
 * opening is timed inside the page, from the click to the drawn rows; the fling then runs in the
 * opened folder under `watch`.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';

const FILES = 10_000;
/**
 * A negative distance scrolls down, from the top where the freshly opened list stands; it lasts
 * 60,000 / 8,000 = 7.5 seconds.
 */
const FLING = {
  x: 200,
  y: 600,
  yDistance: -60_000,
  speed: 8000,
  gestureSourceType: 'mouse',
} as const;

/** A folder of ten thousand films in the file explorer. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({}, (storage) => {
    const folder = join(storage, '电影');
    mkdirSync(folder, { recursive: true });
    for (let i = 0; i < FILES; i++) writeFileSync(join(folder, `长夜守望者 ${i}.2024.mkv`), '');
  });
  try {
    const { page } = app;
    await page.getByText('添加资源', { exact: true }).first().click();
    await page.getByRole('button', { name: '本地' }).click();
    const folder = page.getByText('电影', { exact: true });
    await folder.waitFor();
    // A page that still slides would add its own frames to the opening time.
    await untilStill(page);
    const openingTime = await page.evaluate(openFolder);

    const session = await page.context().newCDPSession(page);
    const fling = () => session.send('Input.synthesizeScrollGesture', FLING);
    const { meanFrame, longestTask } = await app.watch(fling);
    return [
      {
        name: 'open a folder of 10,000 files, the host included',
        value: openingTime,
        unit: 'ms',
        limit: 500,
      },
      { name: 'a frame while flinging through it', value: meanFrame, unit: 'ms', limit: 17 },
      { name: 'longest task meanwhile', value: longestTask, unit: 'ms', limit: 50 },
    ];
  } finally {
    await app.close();
  }
}

/** Runs in the page: from the tap until the rows have been drawn. */
async function openFolder(): Promise<number> {
  const route = document.querySelector('[data-route=LocalFileShowRoute]')!;
  const began = performance.now();
  [...route.querySelectorAll('button')]
    .find((each) => each.textContent?.startsWith('电影'))!
    .click();
  while (!route.textContent?.includes('长夜守望者')) await new Promise(requestAnimationFrame);
  // The callback of a frame runs before that frame is painted; the timeout set in it comes
  // afterwards, so that layout and painting are counted.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - began;
}
