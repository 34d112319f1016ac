/*
 * Measures the pages of a media server with 50,000 films: how fast its home page opens again, how
 * smoothly its list scrolls, and how many requests run side by side meanwhile. The server runs in
 * this process and keeps a journal, from which the list requests are counted; pictures are counted
 * from the page's own resource timings. The steps build on each other: addServer leaves the
 * server's page open, measureOpening leaves and reopens it, and the list is entered from there.
 */
import type { Page } from 'playwright-core';
import { Store } from '../standins/frame/store';
import { makeMediaServer } from '../standins/media-servers/media-server';
import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';
import { measureFlings } from './scrolling';

const FILMS = 50_000;
const TIMES = 7;
const login = { username: 'anna', password: 'geheim' };

/** The pages of a media server with a large library. */
export async function run(): Promise<Figure[]> {
  const store = new Store();
  const server = makeMediaServer({ kind: 'emby', store, films: FILMS, ...login });
  const { hostname, port } = new URL(await server.listen());
  const app = await openBenchApp();
  try {
    const { page } = app;
    await addServer(page, { 地址: hostname, 端口: port });
    const opening = await measureOpening(page);

    await page.locator('[data-route=EmbyShowRoute]').getByText('电影', { exact: true }).click();
    await page.locator('[data-route=EmbyListRoute] [role=progressbar]').waitFor({
      state: 'detached',
    });
    await page.waitForTimeout(2000); // the first posters
    // Clearing drops the first posters, so only pictures loaded while scrolling count. Browsers
    // hold a limited number of these entries, 250 by default, and would leave out later ones
    // without the larger buffer.
    await page.evaluate(() => {
      performance.clearResourceTimings();
      performance.setResourceTimingBufferSize(10_000);
    });
    // Must start before the flings, since it looks only at requests newer than this moment.
    const pages = watchPages(server);
    const scrolling = await measureFlings(app, await page.context().newCDPSession(page));
    return [
      {
        name: 'home page of a server from its cache, slowest',
        value: opening,
        unit: 'ms',
        limit: 100,
      },
      ...scrolling,
      { name: 'pages of the list under way at once', value: pages.most(), unit: '', limit: 1 },
      {
        name: 'pictures under way at once',
        value: await page.evaluate(picturesAtOnce),
        unit: '',
        limit: 3,
      },
    ];
  } finally {
    await app.close();
    await server.close();
    store.close();
  }
}

async function addServer(page: Page, place: Record<string, string>): Promise<void> {
  await page.getByText('添加资源', { exact: true }).first().click();
  await untilStill(page);
  await page.getByRole('button', { name: 'Emby媒体服务器' }).click();
  const fields = { ...place, 用户名: login.username, 密码: login.password };
  for (const [label, value] of Object.entries(fields)) await page.getByLabel(label).fill(value);
  await page.getByRole('button', { name: '添加', exact: true }).click();
  await page.locator('[data-route=EmbyShowRoute]').getByText('最新剧集').waitFor();
  await page.waitForTimeout(3000); // its home page is kept, and the code of the pages fetched
}

/** From the tap on its row on the home tab to the frame that shows the server's libraries. */
async function measureOpening(page: Page): Promise<number> {
  // The server's page has to be open at the start, because each round first goes back from it.
  // Each round also ends with it open, which the caller relies on afterwards.
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    await page.goBack();
    await page.locator('[data-route=EmbyShowRoute]').waitFor({ state: 'detached' });
    await page.waitForTimeout(1000);
    const all = page
      .locator('[data-route=MainRoute] section')
      .getByRole('button', { name: /^全部/ });
    times.push(
      await all.first().evaluate(async (button: HTMLElement) => {
        const began = performance.now();
        button.click();
        // At least one frame passes before the first look, so the time never ends within the click
        // itself.
        do await new Promise(requestAnimationFrame);
        while (!document.querySelector('[data-route=EmbyShowRoute] section'));
        return performance.now() - began;
      }),
    );
    await page.waitForTimeout(1500);
  }
  // The slowest round counts here, not the median, so one slow opening is enough to pass the
  // limit.
  return Math.max(...times);
}

/** Runs in the page: how many pictures were under way side by side. */
function picturesAtOnce(): number {
  const loaded = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const pictures = loaded.filter(({ name }) => name.includes('/proxy/'));
  // The number under way can only rise when a picture starts, so it is enough to count at each
  // start. With loads from 0 to 10, 5 to 15 and 12 to 20 the counts are 1, 2 and 2, and the answer
  // is 2.
  const underWay = pictures.map(
    ({ startTime }) =>
      pictures.filter((other) => other.startTime <= startTime && other.responseEnd > startTime)
        .length,
  );
  return Math.max(...underWay);
}

/** Looks often enough: an answer takes its time. */
function watchPages({ journal, faults }: ReturnType<typeof makeMediaServer>) {
  // The delay keeps requests open long enough for the polling below to meet them.
  faults.set({ path: '/emby/Users/*', delay: 100 });
  let most = 0;
  let answered = journal.read().at(-1)?.id ?? 0;
  const timer = setInterval(() => {
    const asked = journal.read({ path: '/emby/Users/*', after: answered });
    const open = asked.filter(({ status }) => status === undefined);
    // The mark stops just before the oldest open request, so that it is read again next time. If
    // 11 is answered, 12 open and 13 answered, the mark becomes 11; if all three are answered it
    // becomes 13; with nothing new it stays.
    answered = (open[0]?.id ?? (asked.at(-1)?.id ?? answered) + 1) - 1;
    most = Math.max(most, open.length);
  }, 40);
  return {
    // Reading the result also stops the timer, so this is called once, after the scrolling.
    most() {
      clearInterval(timer);
      return most;
    },
  };
}
