import { openBenchApp } from './browser';
import type { Figure } from './figure';

const VIDEOS = 50_000;
const STARTS = 3;

/** How soon the home tab of a large library is there, once the login has been answered. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({ videos: VIDEOS });
  try {
    await app.page.addInitScript(watchFilling);
    const times: number[] = [];
    for (let start = 0; start < STARTS; start++) {
      await app.page.reload();
      const filled = await app.page.waitForFunction(() => (window as unknown as Filling).filledIn);
      times.push(Number(await filled.jsonValue()));
    }
    const value = times.sort((one, other) => one - other)[1]!;
    return [{ name: 'from login answer to the filled home tab', value, unit: 'ms', limit: 1500 }];
  } finally {
    await app.close();
  }
}

interface Filling {
  filledIn?: number;
}

/** Runs in the page: the main page opens with the answer; then the carousel and the rows come. */
function watchFilling(): void {
  let answeredAt = 0;
  const look = () => {
    const main = document.querySelector('[data-route=MainRoute]');
    if (main && !answeredAt) answeredAt = performance.now();
    const titles = [...(main?.querySelectorAll('h2') ?? [])].map((title) => title.textContent);
    const isFilled = ['全部历史', '电影', '剧集', '类别'].every((title) => titles.includes(title));
    if (isFilled && main?.querySelector('[data-sideways] img')) {
      (window as unknown as Filling).filledIn = performance.now() - answeredAt;
    } else requestAnimationFrame(look);
  };
  look();
}
