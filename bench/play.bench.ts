import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';

const VIDEOS = 50_000;
const TIMES = 7;

/** How soon the host's player asks for a film's address after a tap on its page's play button. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({ videos: VIDEOS });
  try {
    const { page } = app;
    const row = page.locator('section section', {
      has: page.getByRole('heading', { name: '电影', exact: true }),
    });
    await row.waitFor();
    await page.waitForTimeout(3000); // the code of the pages is fetched while nothing else happens
    await row.locator('[data-sideways] button').first().click();
    await page.locator('[data-route=MediaDetailRoute]').getByText('剧情介绍').waitFor();
    await untilStill(page);
    const times: number[] = [];
    for (let time = 0; time < TIMES; time++) {
      times.push(await page.evaluate(playUntilAsked));
      await page.locator('[data-player]').waitFor();
      await page.goBack();
      await page.locator('[data-player]').waitFor({ state: 'detached' });
    }
    return [
      {
        name: "from a tap on play to the host's question for the address, slowest",
        value: Math.max(...times),
        unit: 'ms',
        limit: 50,
      },
    ];
  } finally {
    await app.close();
  }
}

/** Runs in the page: the question has arrived when the app reads it from its socket. */
function playUntilAsked(): Promise<number> {
  const data = Object.getOwnPropertyDescriptor(MessageEvent.prototype, 'data')!;
  const buttons = document.querySelectorAll<HTMLElement>('[data-route=MediaDetailRoute] button');
  const play = [...buttons].find((button) => /^(播放|续播)/.test(button.textContent ?? ''));
  return new Promise((resolve) => {
    const began = performance.now();
    Object.defineProperty(MessageEvent.prototype, 'data', {
      configurable: true,
      get() {
        const value = data.get!.call(this);
        if (typeof value === 'string' && value.includes('"getPlayUrl"')) {
          Object.defineProperty(MessageEvent.prototype, 'data', data);
          resolve(performance.now() - began);
        }
        return value;
      },
    });
    play?.click();
  });
}
