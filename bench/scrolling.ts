/*
 * Moves a list by touch and by its scroll thumb, and turns the frame times and the growth of
 * memory into figures with limits. Touches go through a DevTools session, the thumb through
 * Playwright's mouse. measureFlings can be used by itself on whatever list is open;
 * measureScrolling adds the thumb and the memory to it.
 */
import type { CDPSession, Page } from 'playwright-core';
import type { BenchApp } from './browser';
import type { Figure } from './figure';

const FLINGS = 20;

/** The list on show, moved by a finger and by its thumb. */
export async function measureScrolling(app: BenchApp): Promise<Figure[]> {
  const { page, watch } = app;
  const client = await page.context().newCDPSession(page);
  // Garbage is collected first, so that the reading holds only what is still reachable. Bytes
  // become units of 2 ** 20.
  const memory = async () => {
    await client.send('HeapProfiler.collectGarbage');
    const { usedSize } = await client.send('Runtime.getHeapUsage');
    return usedSize / 2 ** 20;
  };
  // This fling lies outside any watch, so what happens only at the first movement stays out of the
  // figures.
  await fling(page, client);
  const byFinger = await measureFlings(app, client);
  const byThumb = await watch(() => dragThumb(page));
  // Only now: some seconds after garbage was collected on request, the browser does it once more.
  const before = await memory();
  for (let count = 0; count < FLINGS; count++) await fling(page, client);
  const grown = (await memory()) - before;
  return [
    ...byFinger,
    figure('cross the list by its thumb: mean frame', byThumb.meanFrame, 17.5),
    figure('cross the list by its thumb: longest frame', byThumb.longestFrame, 50),
    { name: 'memory after scrolling', value: grown, unit: 'MB', limit: 10 },
  ];
}

export async function measureFlings(
  { page, watch }: BenchApp,
  client: CDPSession,
): Promise<Figure[]> {
  const { meanFrame, longestFrame } = await watch(async () => {
    for (let count = 0; count < FLINGS; count++) await fling(page, client);
  });
  return [
    figure('scroll the list by finger: mean frame', meanFrame, 17.5),
    figure('scroll the list by finger: longest frame', longestFrame, 50),
  ];
}

/** A quick finger; the list glides on after it. */
async function fling(page: Page, client: CDPSession): Promise<void> {
  // Without places the list of touch points is empty, which is what the protocol asks of touchEnd.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    client.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map((y) => ({ x: 195, y })),
    });
  await touch('touchStart', 640);
  for (let y = 600; y >= 200; y -= 50) {
    await touch('touchMove', y);
    await page.waitForTimeout(8);
  }
  await touch('touchEnd');
  // The wait leaves time for the glide, and it counts as part of the fling when frames are
  // watched.
  await page.waitForTimeout(500);
}

/** From the top to the bottom and back. */
async function dragThumb(page: Page): Promise<void> {
  await page.mouse.move(195, 420);
  await page.mouse.wheel(0, 100); // the thumb shows while the list moves
  const box = await page.locator('button[data-shown]').boundingBox();
  if (!box) throw new Error('The thumb is not there');
  const x = box.x + box.width / 2;
  const y = box.y + box.height / 2;
  await page.mouse.move(x, y);
  await page.mouse.down();
  for (let step = 0; step <= 100; step++) {
    // Half a sine wave: the offset is 0 at step 0, 760 at step 50 and back at about 0 at step 100.
    await page.mouse.move(x, y + 760 * Math.sin((step / 100) * Math.PI));
    await page.waitForTimeout(16);
  }
  await page.mouse.up();
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}
