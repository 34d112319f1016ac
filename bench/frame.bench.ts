/*
 * Measures how soon the app shows something, how much script that takes, and how smoothly a page
 * is pushed and popped. The three measurements run in turn on the same browser page, and the first
 * two reload it. The last one therefore waits for the main page before it begins.
 */
import { openBenchApp } from './browser';
import type { Figure } from './figure';

/** The start of the app and the movement of its pages. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp();
  try {
    return [await firstView(app), await scriptsBeforeFirstPage(app), await pushAndPop(app)];
  } finally {
    await app.close();
  }
}

type App = Awaited<ReturnType<typeof openBenchApp>>;

async function firstView({ page }: App): Promise<Figure> {
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    // Taken from the clock out here, as the page's own `performance.now()` starts again with each
    // reload. `commit` returns as soon as the new document begins, so that the wait for the view
    // starts early.
    const began = Date.now();
    await page.reload({ waitUntil: 'commit' });
    await page.locator('[data-route]').first().waitFor();
    times.push(Date.now() - began);
  }
  // Index 2 is the middle of five sorted times, so that one slow round does not count.
  const median = times.sort((one, other) => one - other)[2]!;
  return { name: 'first view after a warm load', value: median / 1000, unit: 's', limit: 1 };
}

/** As the host sends them. The pages that the app fetches while idle come later. */
async function scriptsBeforeFirstPage({ page }: App): Promise<Figure> {
  // Runs before the app's own scripts, but only in documents loaded from now on, hence the reload
  // below. The mark is set once, when a route first has content.
  await page.addInitScript(() => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('[data-route] > *')) return;
      performance.mark('first page');
      observer.disconnect();
    });
    observer.observe(document, { childList: true, subtree: true });
  });
  await page.reload();
  await page.locator('[data-route] > *').first().waitFor();
  const value = await page.evaluate(() => {
    const [firstPage] = performance.getEntriesByName('first page');
    const loaded = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    // Counts scripts that had arrived completely by the mark, by their size before unpacking:
    // 102,400 and 51,200 bytes give 150 KB.
    return loaded
      .filter(({ name }) => /\/assets\/.*\.js$/.test(name))
      .filter(({ responseEnd }) => responseEnd <= firstPage!.startTime)
      .reduce((bytes, { encodedBodySize }) => bytes + encodedBodySize / 1024, 0);
  });
  return { name: 'scripts loaded before the first page, zipped', value, unit: 'KB', limit: 250 };
}

async function pushAndPop({ page, watch }: App): Promise<Figure> {
  await page.locator('[data-route=MainRoute]').waitFor();
  // Lets the fetching of the other pages settle, whose tasks could otherwise be the longest.
  await page.waitForTimeout(1500);
  // A touch at a place: a click by name adds checks of the tool to the tasks that are measured.
  const button = (await page.getByText('添加资源').boundingBox())!;
  const { longestTask } = await watch(async () => {
    // The button is located only once, so each round has to end with the added page gone and the
    // main page back in place. The half second lets the page slide in before it is popped.
    for (let round = 0; round < 3; round++) {
      await page.touchscreen.tap(button.x + button.width / 2, button.y + button.height / 2);
      await page.locator('[data-route=AddDeviceRoute] > *').first().waitFor();
      await page.waitForTimeout(500);
      await page.goBack();
      await page.locator('[data-route=AddDeviceRoute]').waitFor({ state: 'detached' });
    }
  });
  return {
    name: 'push and pop of a page: longest task',
    value: longestTask,
    unit: 'ms',
    limit: 50,
  };
}
