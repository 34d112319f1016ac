/*
 * Measures searching, opening the history and correcting a series of 1,000 files. The correction
 * runs in the callback of `openBenchApp`, directly on the host and before the 50,000 videos are
 * seeded; search and history are then timed inside the page over the full library. Both page
 * timings poll once per frame and give up after five seconds.
 */
import type { Page } from 'playwright-core';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { setHost } from '../src/host/current';
import type { Host } from '../src/host/host';
import { correctMatch } from '../src/library/corrections/correct-match';
import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';

const VIDEOS = 50_000;
const EPISODES = 1000;

/** Search and history over a large library, and the correction of a long series. */
export async function run(): Promise<Figure[]> {
  let correcting = 0;
  const app = await openBenchApp({ videos: VIDEOS }, async (_, phone) => {
    correcting = await correctSeries(phone);
  });
  try {
    const { page } = app;
    await page.waitForTimeout(4000); // the code of the pages is fetched while nothing else happens
    await page.getByRole('button', { name: '搜索' }).first().click();
    await page.waitForTimeout(3000); // the user types
    const searches: number[] = [];
    // Each query has to give other text than the one before it, since `tapUntil` takes a change of
    // the text as the answer.
    for (const query of ['xg', '来信', 'e', '长夜列车']) {
      await page.getByPlaceholder('请输入搜索内容').fill(query);
      searches.push(await tapUntil(page, '搜索', 'SearchRoute'));
    }
    // `openHistory` looks for its button on the main page, which has to be back and at rest.
    await page.goBack();
    await untilStill(page);
    const history = await openHistory(page);
    return [
      figure('open the history of 5,000 titles', history, 100),
      figure('from the tap on 搜索 to the marked results, slowest', Math.max(...searches), 50),
      figure(`correct a series of ${EPISODES} files`, correcting, 2000),
    ];
  } finally {
    await app.close();
  }
}

/** Runs in the host's place: the page would only wait for the same answers. */
async function correctSeries(phone: Host): Promise<number> {
  // Makes this host the current one for code that asks for it instead of being handed one.
  setHost(phone);
  const { repository } = repositoryOver(await openAppDatabase(phone));
  // One `mediaId` makes all rows a single series, while the episode gives each its own path.
  const rows = Array.from({ length: EPISODES }, (_, episode) =>
    ScraperMediaEntity.create({
      path: `115://山河/${episode}.mkv`,
      scraperType: '115',
      mediaType: 'tv',
      mediaId: 4242,
      name: '山河',
      episode,
    }),
  );
  await repository.saveScraperMediaEntityList(rows);
  // The title to change to: the first row with another id and name. Storing the rows is over by
  // now and does not count.
  const title = { ...rows[0]!, mediaId: 4243, name: '长夜' };
  const began = performance.now();
  // Nobody listens for removals here, so the news are dropped.
  await correctMatch(rows[0]!, title, { repository, news: { hearRemovalsOf: async () => {} } });
  return performance.now() - began;
}

function tapUntil(page: Page, name: string, route: string): Promise<number> {
  // The function runs in the page and cannot see the variables out here, so both go along as an
  // argument.
  return page.evaluate(
    async ([name, route]) => {
      const box = document.querySelector(`[data-route=${route}]`)!;
      const button = [...box.querySelectorAll('button')].find((one) => one.textContent === name)!;
      // Still holds the results of the query before, if there was one.
      const before = box.textContent;
      const began = performance.now();
      button.click();
      // Both conditions are needed: right after the click the old text still stands there, and
      // later the text may have changed while the search is still going on.
      while (box.textContent === before || box.querySelector('[role=progressbar]')) {
        await new Promise(requestAnimationFrame);
        if (performance.now() - began > 5000) throw new Error('Nothing is found');
      }
      return performance.now() - began;
    },
    [name, route] as const,
  );
}

/** From the tap to the first entry. */
function openHistory(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const sections = [...document.querySelectorAll('[data-route=MainRoute] section')];
    // The row is found by its heading; its first button opens the whole list.
    const played = sections.find((one) => one.querySelector('h2')?.textContent === '全部历史');
    const all = played?.querySelector('button');
    const began = performance.now();
    (all as HTMLElement).click();
    while (!document.querySelector('[data-route=HistoryRoute] button[class*=entry]')) {
      await new Promise(requestAnimationFrame);
      if (performance.now() - began > 5000) throw new Error('The history does not open');
    }
    return performance.now() - began;
  });
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}
