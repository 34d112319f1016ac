/*
 * Measures how fast a series with two seasons of 1,200 episodes opens, changes its season and
 * shows its grid. storeSeries fills the phone's folders, library and episode cache before the app
 * is used; run then repeats the same round through the pages and reports medians. The functions at
 * the end are sent into the page by Playwright, so they can use only their arguments and the
 * page's globals, not the constants here. The texts they wait for must therefore match the names
 * that storeSeries writes.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createEpisode } from '../src/backend/episodes';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { EpisodeCacheHelper } from '../src/episodes/episode-cache-helper';
import type { Host } from '../src/host/host';
import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';

const VIDEOS = 50_000;
const EPISODES = 1200;
const SEASONS = [1, 2];
const TIMES = 7;
const NAME = '长河旧事';

/** The page of a very long series whose episodes were found before. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({ videos: VIDEOS }, storeSeries);
  try {
    const { page } = app;
    await page.locator('[data-route=MainRoute]').getByText(NAME).first().waitFor();
    await page.waitForTimeout(3000); // the code of the pages is fetched while nothing else happens
    const times = { open: [] as number[], season: [] as number[], grid: [] as number[] };
    for (let time = 0; time < TIMES; time++) {
      // Each round must begin on the main page with no detail page left: openSeries ends as soon
      // as a detail page shows the first episode, and an old one would end it at once.
      times.open.push(await page.evaluate(openSeries, NAME));
      await page.waitForTimeout(3000); // the source is asked behind the page
      times.season.push(await page.evaluate(chooseSeason, '第2季'));
      await page.waitForTimeout(3000);
      times.grid.push(await page.evaluate(openGrid));
      await untilStill(page);
      // The grid lies above the detail page, so two steps back are needed, the second by the
      // page's own button.
      await page.goBack();
      await untilStill(page);
      await page.locator('[data-route=MediaDetailRoute] [aria-label=返回]').click();
      await page.locator('[data-route=MediaDetailRoute]').waitFor({ state: 'detached' });
    }
    // The longest task is taken from one more opening after the timed rounds, with the three
    // seconds after it included.
    const { longestTask } = await app.watch(async () => {
      await page.evaluate(openSeries, NAME);
      await page.waitForTimeout(3000);
    });
    const figure = (name: string, of: number[], limit: number): Figure => {
      // The median, from a sorted copy: with 7 times the index is floor(3.5) = 3, the fourth
      // value, so a single slow round does not decide.
      const sorted = of.toSorted((one, other) => one - other);
      return { name, value: sorted[Math.floor(of.length / 2)]!, unit: 'ms', limit };
    };
    return [
      figure('open a series of 1,200 episodes, to the cards', times.open, 150),
      figure('change the season', times.season, 50),
      figure('open the grid of all episodes', times.grid, 100),
      { name: 'longest task while it opens', value: longestTask, unit: 'ms', limit: 50 },
    ];
  } finally {
    await app.close();
  }
}

async function storeSeries(storage: string, phone: Host): Promise<void> {
  const { repository } = repositoryOver(await openAppDatabase(phone));
  const cache = new EpisodeCacheHelper(repository);
  const shared = await phone.files.folders();
  for (const season of SEASONS) {
    const folder = `${NAME}/Season ${season}`;
    // The path and thirdPartId name the folder created below, and createdAt lies a day ahead,
    // which makes this row newer than what is stored today.
    const row = ScraperMediaEntity.create({
      path: `local://${folder}`,
      thirdPartId: `${shared.storage}/${folder}`,
      scraperType: 'local',
      mediaType: 'tv',
      mediaId: 77_000_001,
      name: NAME,
      season,
      createdAt: Date.now() + 86_400_000,
    });
    mkdirSync(join(storage, folder), { recursive: true });
    const episodes = Array.from({ length: EPISODES }, (_, index) => {
      // The first file of season 1 ends in S01E0001.mkv. The fixed 0 before the season suits
      // seasons of one digit only.
      const file = `${NAME}.S0${season}E${`${index + 1}`.padStart(4, '0')}.mkv`;
      writeFileSync(join(storage, folder, file), '');
      return createEpisode({
        id: season * 10_000 + index,
        episodeNumber: index + 1,
        seasonNumber: season,
        name: `河湾 ${season}-${index + 1}`,
        overview: '平静的一天从早餐开始，以一场谁也没料到的告别结束。'.repeat(4),
        thirdPartId: `${row.thirdPartId}/${file}`,
      });
    });
    await repository.saveScraperMediaEntityList([row]);
    // The cache key is read back from the row, so both agree also in fields that create filled in
    // by itself, such as connectionId.
    const { path, scraperType, connectionId, mediaId } = row;
    await cache.saveEpisodeCache(
      { path, scraperType, connectionId, mediaId, seasonNumber: season },
      { allEpisodes: episodes, availableEpisodes: episodes },
    );
  }
}

/** These run in the page: from the tap to the frame that shows what it brings. */
async function openSeries(name: string): Promise<number> {
  const cards = document.querySelectorAll<HTMLElement>('[data-route=MainRoute] button');
  const began = performance.now();
  // The cards are gathered before the clock starts. The click runs its handlers synchronously, so
  // their work is part of the time.
  [...cards].find((card) => card.textContent?.includes(name))!.click();
  const text = () => document.querySelector('[data-route=MediaDetailRoute]')?.textContent;
  // The text is looked at once per frame, and the route is queried anew each time because it does
  // not exist until the page opens.
  while (!text()?.includes('河湾 1-1')) await new Promise(requestAnimationFrame);
  return performance.now() - began;
}

async function chooseSeason(name: string): Promise<number> {
  const route = document.querySelector('[data-route=MediaDetailRoute]')!;
  const began = performance.now();
  [...route.querySelectorAll<HTMLElement>('[role=tab]')]
    .find((tab) => tab.textContent === name)!
    .click();
  // Names of the second season begin with 河湾 2-, so the cards of the first season cannot end the
  // wait.
  while (!route.textContent?.includes('河湾 2-1')) await new Promise(requestAnimationFrame);
  return performance.now() - began;
}

async function openGrid(): Promise<number> {
  const route = document.querySelector('[data-route=MediaDetailRoute]')!;
  const began = performance.now();
  [...route.querySelectorAll('button')].find((one) => one.textContent?.startsWith('共'))!.click();
  const cells = () => [...document.querySelectorAll('button')].map((cell) => cell.textContent);
  // Whole texts are compared, so a longer label that merely contains 06 does not count as the
  // cell.
  while (!cells().includes('06')) await new Promise(requestAnimationFrame);
  return performance.now() - began;
}
