/*
 * Checks what holds around the single pages: a database that does not open, the stack of pages
 * with their sliding, and a sheet that follows a finger. The two database tests spoil the file in
 * `prepare`, before the app opens, and then use the buttons of the failure page. The page tests
 * take the `data-route` elements in document order as the stack, with the lowest page first.
 */
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { connectTo } from '../host/test-place';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary, storeLibrary } from '../src/database/testing/made-up-library';
import type { Host } from '../src/host/host';
import { openTab, startJourney } from './harness';

/**
 * SQLite keeps this number in the file for the application to use. With 19 the app takes the empty
 * file for an old library and fails to bring it up to date; with 0, the value of a new file, it
 * starts from nothing and opens.
 */
const setVersion = async (phone: Host, version: number) => {
  await phone.database.open('app_database.db');
  await phone.database.run(`pragma user_version = ${version}`);
};

test('a library that does not open stays as it is, and can be tried again', async () => {
  // A file that calls itself an older version and has none of its tables.
  const { page, host, picture } = await startJourney({ prepare: (phone) => setVersion(phone, 19) });
  await page.getByText('无法打开本地数据库').waitFor();
  await picture('database-failure');
  await page.getByRole('button', { name: '重试' }).click();
  await page.getByText('无法打开本地数据库').waitFor();

  // Changes the file past the app, over a second connection to the running host.
  const phone = await connectTo(host.server);
  await setVersion(phone, 0);
  phone.close();
  await page.getByRole('button', { name: '重试' }).click();
  await page.locator('[data-route=MainRoute]').waitFor();
});

test('a library with a damaged page can be set aside for a new one', async () => {
  const { page, picture } = await startJourney({
    prepare: async (phone, dataFolder) => {
      await storeLibrary(await openAppDatabase(phone), madeUpLibrary({ videos: 50, songs: 0 }));
      const [table] = await phone.database.query<{ rootpage: number }>(
        "SELECT rootpage FROM sqlite_master WHERE name = 'scraper_media'",
      );
      await phone.database.open('other.db'); // closes the file
      // `r+` writes into the file as it is; `w` would empty it first.
      const file = await open(join(dataFolder, 'app_database.db'), 'r+');
      // SQLite counts pages from 1, so a root page 5 would begin at 4 * 4096 = 16384. Zeros are no
      // valid page of a table, so reading this one fails, while the other pages stay as they were.
      await file.write(new Uint8Array(4096), 0, 4096, (table!.rootpage - 1) * 4096);
      await file.close();
    },
  });
  await page.getByText('无法打开本地数据库').waitFor();
  await picture('database-damaged');
  await page.getByRole('button', { name: '重新开始' }).click();
  await page.locator('[data-route=MainRoute]').waitFor();
});

test('a page opens once for two taps, and is found again as it was left', async () => {
  const { page } = await startJourney();
  // Low enough that the last source has to be scrolled to, which gives the page a place to
  // remember.
  await page.setViewportSize({ width: 390, height: 500 });
  const routes = () =>
    page.locator('[data-route]').evaluateAll((all) => all.map((one) => one.dataset.route));
  // Both clicks fall in one go, before the new page covers the button; two clicks by Playwright
  // would come too far apart.
  await page.getByText('添加资源').evaluate((button: HTMLElement) => {
    button.click();
    button.click();
  });
  const sources = page.locator('[data-route=AddDeviceRoute]');
  const lastSource = sources.getByText('飞牛');
  await lastSource.scrollIntoViewIfNeeded();
  const place = await lastSource.boundingBox();
  await lastSource.click();
  const form = page.locator('[data-route=AddFlybullRoute]');
  await form.getByText('添加飞牛服务器').waitFor();
  expect(await routes()).toEqual(['MainRoute', 'AddDeviceRoute', 'AddFlybullRoute']);
  await page.goBack();
  await form.waitFor({ state: 'detached' });
  expect(await lastSource.boundingBox()).toEqual(place);
  await page.goBack();
  await sources.waitFor({ state: 'detached' });
  expect(await routes()).toEqual(['MainRoute']);
});

test('a tap counts on the page that comes back while the other one slides away', async () => {
  const { page } = await startJourney();
  await page.getByText('添加资源').click();
  const sources = page.locator('[data-route=AddDeviceRoute]');
  await sources.getByText('飞牛').waitFor();
  // `startJourney` asks for reduced motion, under which there would be no sliding to test.
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  // In one go, because the sliding does not wait for a slow machine.
  await page.evaluate(async () => {
    const tap = (x: number, y: number) => {
      // Takes whatever lies on top at this point, as a finger does, so a page that still covered
      // the other one would catch the tap.
      const touched = document.elementFromPoint(x, y)!;
      touched.dispatchEvent(
        new MouseEvent('click', { bubbles: true, cancelable: true, clientX: x, clientY: y }),
      );
    };
    const centre = (selector: string) => {
      const { left, top, width, height } = document
        .querySelector(selector)!
        .getBoundingClientRect();
      return [left + width / 2, top + height / 2] as const;
    };
    // Measured before the way back begins, while the main page still lies underneath.
    const tab = centre('[data-route=MainRoute] nav button:last-of-type');
    tap(...centre('[data-route=AddDeviceRoute] [aria-label=返回]'));
    // One frame, so that the way back has begun and is not yet over.
    await new Promise(requestAnimationFrame);
    tap(...tab);
  });
  await page.getByText('系统设置').waitFor();
});

test('a sheet is dragged down to close it; a list in it scrolls back first', async () => {
  const { page } = await startJourney({
    prepare: async (phone) =>
      storeLibrary(await openAppDatabase(phone), madeUpLibrary({ videos: 50, songs: 0 })),
  });
  await page.setViewportSize({ width: 390, height: 480 });
  await openTab(page, '影视库');
  await page.getByRole('button', { name: '筛选' }).click();
  const confirm = page.getByRole('button', { name: '确定' });
  await confirm.waitFor();

  const finger = await page.context().newCDPSession(page);
  // The protocol wants an empty list of points when the finger is lifted.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y = 0) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: 60, y }],
    });
  const drag = async (from: number, to: number) => {
    await touch('touchStart', from);
    // Eight even steps: from 350 to 150 the finger passes 325, 300 and so on.
    for (let step = 1; step <= 8; step++) await touch('touchMove', from + ((to - from) * step) / 8);
    await page.waitForTimeout(200); // else the list would go on by itself, nobody knows how far
    await touch('touchEnd');
  };
  const title = page.getByRole('heading', { name: '题材' });
  const placeOfTitle = async () => (await title.boundingBox())!.y;
  const atTop = await placeOfTitle();
  await drag(350, 150);
  await expect.poll(placeOfTitle).toBeLessThan(atTop);
  // With the list scrolled away, pulling down must move the list and leave the sheet open; the
  // same pull again, from the top of the list, closes the sheet.
  await drag(150, 400);
  await expect.poll(placeOfTitle).toBe(atTop);
  await drag(150, 400);
  await confirm.waitFor({ state: 'detached' });
});
