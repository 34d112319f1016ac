import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startJourney } from './harness';

/** Signs in on the drive's own page, which leads to its folders. */
async function signIn(page: Page, label: string, route: string) {
  await page.getByRole('button', { name: '添加资源' }).click();
  await page.getByRole('button', { name: label }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();
  return page.locator(`[data-route=${route}]`);
}

test.each([
  ['115网盘', 'Pan115ShowRoute'],
  ['百度网盘', 'BaiduShowRoute'],
])('%s is signed in to on its own page, browsed, and its films play', async (label, route) => {
  const { page, picture, standins } = await startJourney();
  const drive = await signIn(page, label, route);
  await drive.getByText('电影').click();
  await drive.getByText('远星：启程 (2019)').click();
  await picture(`drive-${label}`);
  await drive.getByText('远星：启程 (2019) 720p.webm').click();
  await standins.media.waitFor({ path: '/mediaplay/user/addResourceLibraryAccount' });
  const video = page.locator('[data-player] video');
  await expect
    .poll(() => video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime))
    .toBeGreaterThan(0.5);
});

test('a folder of a drive becomes a part of the library, and plays from there', async () => {
  const { page, picture } = await startJourney();
  const drive = await signIn(page, '阿里云盘', 'AliyunShowRoute');
  await picture('drive-signed-in');
  await drive.getByRole('checkbox', { name: '电影' }).click();
  await drive.getByRole('button', { name: '导入影视库' }).click();
  const library = page.locator('[data-route=MainRoute]');
  await library.getByText('远星：启程').first().click();
  await picture('drive-title');
  const title = page.locator('[data-route=MediaDetailRoute]');
  await title.getByRole('button', { name: '播放' }).first().click();
  const video = page.locator('[data-player] video');
  await expect
    .poll(() => video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime))
    .toBeGreaterThan(0.5);
});
