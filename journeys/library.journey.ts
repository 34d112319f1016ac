/*
 * Works through the library list with a thousand made-up videos, then through emptying the video
 * and music libraries. The first test is one long session: sorting, filtering, dragging the thumb,
 * reloading and turning the phone each act on the list as the step before left it. The second
 * makes the backend refuse a deletion before letting it through, and compares what the page shows
 * after each. Both fill the database in prepare, before the page is used.
 */
import { expect, test } from 'vitest';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary, storeLibrary } from '../src/database/testing/made-up-library';
import type { Host } from '../src/host/host';
import { openTab, startJourney } from './harness';

async function storeVideos(phone: Host): Promise<void> {
  await storeLibrary(await openAppDatabase(phone), madeUpLibrary({ videos: 1000, songs: 0 }));
}

test('the library list is filtered, put in order and crossed by its thumb', async () => {
  const { page, picture } = await startJourney({ prepare: storeVideos });
  const main = page.locator('[data-route=MainRoute]');
  // The first three characters of the heading are its title and the rest is the number, so 影视库812
  // gives 812. Text without a number gives 0 or NaN, which fails the comparison and lets the poll
  // go on.
  const count = async () => Number((await main.getByRole('heading').textContent())?.slice(3));
  const openLibrary = () => openTab(page, '影视库');

  await openLibrary();
  await expect.poll(count).toBeGreaterThan(100);
  // Kept from before the filter is set, as the filtered count is compared with it.
  const all = await count();
  await page.getByRole('button', { name: '排序' }).click();
  await page.getByRole('menuitemradio', { name: '按标题(A-Z)' }).click();
  await main.getByRole('button', { name: /白塔/ }).first().waitFor();

  await page.getByRole('button', { name: '筛选' }).click();
  await page.waitForTimeout(500); // a sheet takes no taps while it slides in
  await page.getByRole('button', { name: '电影', exact: true }).click();
  await page.getByRole('button', { name: '确定' }).click();
  await expect.poll(count).toBeLessThan(all);

  await page.mouse.move(195, 400);
  await page.mouse.wheel(0, 200);
  // Scrolling with the wheel comes first, because the thumb is looked up by the mark that it is
  // shown.
  await page.locator('button[data-shown]').hover();
  await page.mouse.down();
  // Down to 840 on a page 844 high, which takes the list to its end; the steps give the page moves
  // on the way.
  await page.mouse.move(380, 840, { steps: 5 });
  await page.mouse.up();
  const cards = main.getByRole('button', { name: /纸鸢/ });
  const last = cards.last();
  await last.waitFor();
  // Two fingers, or one that is quicker than the page, open one title.
  await cards.evaluateAll((all) => {
    // Both clicks are sent in one run of script, so the page cannot change between them. If each
    // opened a detail page, the button 返回 below would be found twice and Playwright would refuse
    // to click it.
    for (const card of all.slice(-2)) {
      const { x: clientX, y: clientY } = card.getBoundingClientRect();
      card.dispatchEvent(new MouseEvent('click', { bubbles: true, clientX, clientY }));
    }
  });
  await page.locator('[data-route=MediaDetailRoute]').getByRole('button', { name: '返回' }).click();
  await last.waitFor();
  // Whatever scrolls an element into view must not push the tabs aside.
  expect((await main.getByRole('heading').boundingBox())?.x).toBeGreaterThan(0);
  await picture('library-list');

  await page.reload();
  await openLibrary();
  // The same title as after sorting, looked for without scrolling, so the chosen order has to
  // outlive the reload.
  await main.getByRole('button', { name: /白塔/ }).first().waitFor();

  // After it was turned and turned back, the phone has rows of the same height as before.
  const row = main.locator('div[id][style*="top:"]').first();
  const height = async () => (await row.boundingBox())?.height;
  const upright = await height();
  await page.setViewportSize({ width: 844, height: 390 });
  // The change has to be seen first; otherwise the last poll could pass on the old layout before
  // the page has turned at all.
  await expect.poll(height).not.toBe(upright);
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(height).toBe(upright);
});

test('a library is emptied when the backend has done it, and stays as it is until then', async () => {
  const { page, picture, standins } = await startJourney({
    prepare: async (phone) =>
      storeLibrary(await openAppDatabase(phone), madeUpLibrary({ videos: 50, songs: 50 })),
  });
  // Its msg has to reach the user: it is the text expected after 清空失败 below.
  const refusal = { code: 500, success: false, msg: '系统繁忙', data: null };
  for (const [name, clear] of [
    ['影视数据', '清空影视库'],
    ['音乐数据', '清空音乐库'],
  ] as const) {
    // Set anew for each library, since clearFaults takes it away before the second try.
    await standins.media.setFault({ path: '/mediaplay/media/delete*', body: refusal });
    await openTab(page, '我的');
    await page.getByRole('button', { name }).click();
    const empty = async (outcome: string) => {
      await page.getByRole('button', { name: clear }).click();
      await page.getByRole('button', { name: '确认' }).click();
      await page.getByRole('status').getByText(outcome, { exact: true }).waitFor();
    };
    await empty('清空失败: 系统繁忙');
    await picture(`${name}-refused`);
    expect(await page.getByText('暂无数据').count()).toBe(0);
    await standins.media.clearFaults();
    await empty('清空成功');
    await page.getByText('暂无数据').waitFor();
    await picture(`${name}-emptied`);
    await page.goBack();
  }
});
