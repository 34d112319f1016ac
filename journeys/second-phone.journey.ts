/*
 * Follows one library across two phones. The first imports a folder of a drive and reports it to
 * the backend; the second then opens with the same film. After the drive has changed, a refresh on
 * the second phone drops one film and adds another, and the first phone shows the same after a
 * reload.
 */
import { expect, test } from 'vitest';
import { startJourney } from './harness';

test('a second phone has the films of the first, follows its removals, and finds new ones', async () => {
  const { page, picture, settings, standins, openSecondPhone } = await startJourney();
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '百度网盘' }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();
  const drive = page.locator('[data-route=BaiduShowRoute]');
  await drive.getByRole('checkbox', { name: '电影' }).click();
  await drive.getByRole('button', { name: '导入影视库' }).click();
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().waitFor();

  // Both reports must have reached the backend before the second phone opens, or it could start
  // without the film.
  await standins.media.waitFor({ path: '/mediaplay/media/reportScraperPathRecords' });
  await standins.media.waitFor({ path: '/mediaplay/media/reportScraperResults' });
  const second = await openSecondPhone();
  const home = second.locator('[data-route=MainRoute]');
  await home.getByText('远星：启程').first().waitFor();
  await picture('second phone', second);

  const files = `${settings.baiduApiAddress}/standin/files`;
  // The parameters encode the colon, blanks and Chinese characters of the path for the address.
  const gone = new URLSearchParams({ path: '电影/远星：启程 (2019)' });
  await fetch(`${files}?${gone}`, { method: 'DELETE' });
  const body = JSON.stringify({ paths: ['电影/新片/长夜守望者.2024.mkv'] });
  await fetch(files, { method: 'POST', body });
  // One film was removed and one added before this single refresh, so it has to deal with both.
  await home.getByRole('button', { name: '重新整理' }).click();
  await second.getByText('百度网盘同步完成，清理了 1 个失效文件').waitFor();
  await home.getByText('长夜守望者').first().waitFor();
  await expect.poll(() => home.getByText('远星：启程').count()).toBe(0);
  await picture('refreshed', second);

  // The first phone makes no refresh of its own; the reload alone has to bring the change.
  await page.reload();
  await page.getByText('长夜守望者').first().waitFor();
  await expect.poll(() => page.getByText('远星：启程').count()).toBe(0);
});
