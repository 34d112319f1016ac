import { expect, test } from 'vitest';
import { startJourney } from './harness';

test('a drive is signed in to on its own page, browsed, and its films play', async () => {
  const { page, picture, standins } = await startJourney();
  await page.getByRole('button', { name: '添加资源' }).click();
  await page.getByRole('button', { name: '115网盘' }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();

  const drive = page.locator('[data-route=Pan115ShowRoute]');
  await drive.getByText('电影').click();
  await drive.getByText('远星：启程 (2019)').click();
  await picture('drive');
  await drive.getByText('远星：启程 (2019) 720p.webm').click();
  await standins.media.waitFor({ path: '/mediaplay/user/addResourceLibraryAccount' });
  const video = page.locator('[data-player] video');
  await expect
    .poll(() => video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime))
    .toBeGreaterThan(0.5);
});
