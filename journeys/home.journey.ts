/*
 * Swipes over the home page with real touches and checks which of three nested things takes each
 * one: the carousel, a row of films or the tabs. storeFewFilms fills the phone before the app
 * starts, so one row overflows the page and another holds a single card. The test then reads the
 * slide, the scroll offset or the current tab to see what moved. Each swipe starts from the tab
 * the one before left open, so their order matters.
 */
import type { CDPSession } from 'playwright-core';
import { expect, test } from 'vitest';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary, storeLibrary } from '../src/database/testing/made-up-library';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';

/** A row of six films, which is wider than the page, and a history of one. */
async function storeFewFilms(phone: Host): Promise<void> {
  const library = madeUpLibrary({ videos: 6, songs: 0 });
  for (const film of library.media) film.backdropSrc = 'http://127.0.0.1:9/no-picture';
  await storeLibrary(await openAppDatabase(phone), library);
}

/** A real touch: the browser decides who gets it, as on a phone. */
async function swipe(client: CDPSession, y: number, distance: number): Promise<void> {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    client.send('Input.dispatchTouchEvent', { type, touchPoints: places.map((x) => ({ x, y })) });
  // Starting near the side it moves away from keeps the finger on the page: 340 - 250 ends at 90,
  // and 50 + 250 at 300.
  const start = distance < 0 ? 340 : 50;
  await touch('touchStart', start);
  // Ten equal moves look like a drag and not a jump: a distance of -60 passes 334, 328 and so on
  // down to 280.
  for (let step = 1; step <= 10; step++) await touch('touchMove', start + (distance * step) / 10);
  await touch('touchEnd');
}

test('a finger moves the innermost of carousel, rows and tabs', async () => {
  const { page, picture } = await startJourney({ prepare: storeFewFilms });
  const client = await page.context().newCDPSession(page);
  const main = page.locator('[data-route=MainRoute]');
  const tab = () => main.locator('nav [aria-current=page]').textContent();
  const row = (title: string) => main.locator('section', { hasText: title }).first();
  // Measured at each call, since a row may have moved since the last swipe.
  const middle = async (title: string) => {
    const box = await row(title).boundingBox();
    return box!.y + box!.height / 2;
  };
  await row('全部历史').waitFor();
  await picture('home');

  const slide = () => main.locator('[data-sideways=always] > * > :not([inert])').textContent();
  const first = await slide();
  await swipe(client, 150, -60);
  await expect.poll(slide).not.toBe(first);

  const films = row('电影').locator('[data-sideways]');
  await swipe(client, await middle('电影'), -200);
  await expect.poll(() => films.evaluate((element) => element.scrollLeft)).toBeGreaterThan(50);
  expect(await tab()).toBe('首页');

  // The only card of a row leaves the touch to the tabs; there is none to the left.
  await swipe(client, await middle('全部历史'), 250);
  expect(await tab()).toBe('首页');
  await swipe(client, await middle('全部历史'), -250);
  await expect.poll(tab).toBe('影视库');
  await swipe(client, 700, 250);
  await expect.poll(tab).toBe('首页');
});
