import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';

const VIDEOS = 50_000;
const TIMES = 7;

/** How soon a film's page shows all that the library knows: its files, and where the user stopped. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({ videos: VIDEOS });
  try {
    const { page } = app;
    await page.getByRole('heading', { name: '电影' }).waitFor();
    await page.waitForTimeout(3000); // the code of the pages is fetched while nothing else happens
    const times: number[] = [];
    for (let time = 0; time < TIMES; time++) {
      times.push(await page.evaluate(openPlayedFilm));
      await untilStill(page);
      await page.locator('[data-route=MediaDetailRoute] [aria-label=返回]').click();
      await page.locator('[data-route=MediaDetailRoute]').waitFor({ state: 'detached' });
    }
    const [first, ...others] = times;
    const median = others.sort((one, other) => one - other)[Math.floor(others.length / 2)]!;
    return [
      {
        name: 'from a tap on a poster to the page, first time',
        value: first!,
        unit: 'ms',
        limit: 100,
      },
      { name: 'from a tap on a poster to the page, later', value: median, unit: 'ms', limit: 100 },
    ];
  } finally {
    await app.close();
  }
}

/** Runs in the page. The first film of the row was played: its button says so when all is there. */
function openPlayedFilm(): Promise<number> {
  const row = [...document.querySelectorAll('[data-route=MainRoute] section')].find(
    (section) => section.querySelector('h2')?.textContent === '电影',
  );
  const began = performance.now();
  row?.querySelector<HTMLElement>('[data-sideways] button')?.click();
  return new Promise((resolve) => {
    const look = () => {
      const shown = document.querySelector('[data-route=MediaDetailRoute]')?.textContent ?? '';
      if (shown.includes('续播')) resolve(performance.now() - began);
      else requestAnimationFrame(look);
    };
    look();
  });
}
