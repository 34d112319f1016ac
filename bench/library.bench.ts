import type { CDPSession, Locator, Page } from 'playwright-core';
import { type BenchApp, openBenchApp } from './browser';
import type { Figure } from './figure';

const VIDEOS = 50_000;
/** The pages prepare what they need for later while nobody touches them. */
const CALM = 6000;
const FLINGS = 20;

/** The library list as the main page's tab, over a large library. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({ videos: VIDEOS });
  try {
    return [...(await measureChoices(app.page)), ...(await measureScrolling(app))];
  } finally {
    await app.close();
  }
}

export async function measureChoices(page: Page): Promise<Figure[]> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await page.waitForTimeout(CALM);
  const opening = await untilNewCards(page.locator('nav').getByText('影视库'));
  await page.waitForTimeout(CALM);

  const orders: number[] = [];
  for (const order of ['按标题(A-Z)', '按评分(高-低)', '上映年份(旧-新)', '按标题(Z-A)']) {
    await button('排序').click();
    orders.push(await untilNewCards(page.getByText(order)));
  }
  const filters: number[] = [];
  for (const chip of ['科幻', '喜剧', '1990S', '电影']) {
    await button('筛选').click();
    await page.waitForTimeout(500); // a sheet takes no taps while it slides in
    await button(chip).click();
    filters.push(await untilNewCards(button('确定')));
    await button('确定').waitFor({ state: 'detached' });
  }
  return [
    figure('open the list', opening, 100),
    figure('change its order, the slowest of four', Math.max(...orders), 100),
    figure('change its filter, the slowest of four', Math.max(...filters), 100),
  ];
}

/** From the tap to the frame that shows another list than before. */
function untilNewCards(tapped: Locator): Promise<number> {
  return tapped.evaluate(async (element: HTMLElement) => {
    const list = () => {
      const headers = [...document.querySelectorAll('header')];
      const header = headers.find((one) => one.textContent.startsWith('影视库'));
      const cards = header?.nextElementSibling?.textContent;
      return cards && header.textContent + cards;
    };
    const before = list();
    const began = performance.now();
    element.click();
    let shown: string | undefined;
    do {
      await new Promise(requestAnimationFrame);
      shown = list();
      if (performance.now() - began > 5000) throw new Error('The list does not change');
    } while (!shown || shown === before);
    return performance.now() - began;
  });
}

export async function measureScrolling({ page, watch }: BenchApp): Promise<Figure[]> {
  const client = await page.context().newCDPSession(page);
  const memory = async () => {
    await client.send('HeapProfiler.collectGarbage');
    const { usedSize } = await client.send('Runtime.getHeapUsage');
    return usedSize / 2 ** 20;
  };
  await fling(page, client);
  const before = await memory();
  const byFinger = await watch(async () => {
    for (let count = 0; count < FLINGS; count++) await fling(page, client);
  });
  const byThumb = await watch(() => dragThumb(page));
  const grown = (await memory()) - before;
  return [
    figure('scroll the list by finger: mean frame', byFinger.meanFrame, 17.5),
    figure('scroll the list by finger: longest frame', byFinger.longestFrame, 50),
    figure('cross the list by its thumb: mean frame', byThumb.meanFrame, 17.5),
    figure('cross the list by its thumb: longest frame', byThumb.longestFrame, 50),
    { name: 'memory after scrolling', value: grown, unit: 'MB', limit: 10 },
  ];
}

/** A quick finger; the list glides on after it. */
async function fling(page: Page, client: CDPSession): Promise<void> {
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
    await page.mouse.move(x, y + 760 * Math.sin((step / 100) * Math.PI));
    await page.waitForTimeout(16);
  }
  await page.mouse.up();
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}
