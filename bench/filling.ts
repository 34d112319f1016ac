import type { Page } from 'playwright-core';

/** How soon the home tab is there, once the login has been answered; in milliseconds. */
export async function untilFilled(page: Page): Promise<number> {
  const filled = await page.waitForFunction(() => (window as unknown as Filling).filledIn);
  return Number(await filled.jsonValue());
}

interface Filling {
  filledIn?: number;
}

/** For a script of the page: the main page opens with the answer; then the carousel and the rows come. */
export function watchFilling(sections: readonly string[]): void {
  let answeredAt = 0;
  const look = () => {
    const main = document.querySelector('[data-route=MainRoute]');
    if (main && !answeredAt) answeredAt = performance.now();
    const titles = [...(main?.querySelectorAll('h2') ?? [])].map((title) => title.textContent);
    const isFilled = sections.every((title) => titles.includes(title));
    if (isFilled && main?.querySelector('[data-sideways] img')) {
      (window as unknown as Filling).filledIn = performance.now() - answeredAt;
    } else requestAnimationFrame(look);
  };
  look();
}
