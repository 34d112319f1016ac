/*
 * Opens the app over 50,000 videos and times in the page how long a tap needs to bring another
 * list, then reports these times beside the scrolling figures. Both measurements work on one open
 * app, which is closed even when one of them throws. Of the four orders and the four filters, the
 * slowest one is reported.
 */
import type { Locator, Page } from 'playwright-core';
import { openBenchApp, untilStill } from './browser';
import { eachOf, type Failure, type Figure } from './figure';
import { measureScrolling } from './scrolling';

const VIDEOS = 50_000;
/** The pages prepare what they need for later while nobody touches them. */
const CALM = 6000;

/** The library list as the main page's tab, over a large library. */
export async function run(): Promise<(Figure | Failure)[]> {
  const app = await openBenchApp({ videos: VIDEOS });
  try {
    return await eachOf({
      choices: () => measureChoices(app.page),
      scrolling: () => measureScrolling(app),
    });
  } finally {
    await app.close();
  }
}

async function measureChoices(page: Page): Promise<Figure[]> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await page.waitForTimeout(CALM);
  const opening = await untilNewCards(page.locator('nav').getByText('影视库'));
  await page.waitForTimeout(CALM);

  const orders: number[] = [];
  // Each choice must alter the text of the list, since untilNewCards throws when nothing differs
  // within 5 seconds.
  for (const order of ['按标题(A-Z)', '按评分(高-低)', '上映年份(旧-新)', '按标题(Z-A)']) {
    await button('排序').click();
    orders.push(await untilNewCards(page.getByText(order)));
  }
  const filters: number[] = [];
  for (const chip of ['科幻', '喜剧', '1990S', '电影']) {
    await button('筛选').click();
    await untilStill(page);
    // Picking the chip stays outside the time; the count starts at the tap on 确定.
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
      // Without the header, or with no text in the element after it, the result is falsy and the
      // loop below waits on, so a gap while the list is rebuilt is not taken for the new list.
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

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}
