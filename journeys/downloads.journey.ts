/*
 * Follows one download through a cut connection, a pause and a reload of the page to playing
 * without a network. `StandinControl` works the drive's end: it cuts the transfer, and later lists
 * the requests that arrived. From that list the test tells that the app asked for the rest alone,
 * and that playing asked the drive for nothing.
 */
import { expect, test } from 'vitest';
import { StandinControl } from '../standins/frame/control';
import { startJourney } from './harness';

test('a film of a drive is downloaded, broken off, goes on after a restart, and plays offline', async () => {
  const { page, host, settings, picture } = await startJourney();
  const drive = new StandinControl(settings.pan115ApiAddress ?? '');
  const main = page.locator('[data-route=MainRoute]');
  await page.getByRole('button', { name: '添加资源' }).click();
  await page.getByRole('button', { name: '115网盘' }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();
  await page.getByRole('checkbox', { name: '电影' }).click();
  await page.getByRole('button', { name: '导入影视库' }).click();
  await main.getByText('远星：启程').first().click();

  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByRole('button', { name: '更多' }).click();
  await detail.getByRole('menuitem', { name: '下载' }).click();
  const choice = page.locator('[data-route=MediaDownloadRoute]');
  const start = choice.getByRole('button', { name: '下载', exact: true });
  await expect.poll(() => start.isEnabled()).toBe(true);
  await picture('download-choice');
  // Set before the tap, else the whole file could arrive uncut and there would be nothing to
  // resume.
  await drive.setFault({ path: '/files/*', cutAfter: 100_000 });
  await start.click();
  await choice.getByText('网络异常，等待重试').waitFor();
  await choice.getByRole('button', { name: '查看我的下载' }).click();
  const downloads = page.locator('[data-route=DownloadManagementRoute]');
  const film = downloads.getByRole('button', { name: '远星：启程' });
  // A tap on a task that waits to try again pauses it; the same tap resumes it further down.
  await film.click();
  await film.getByText('已暂停').waitFor();
  await picture('download-paused');

  await page.reload();
  await main.getByText('远星：启程').first().click();
  await detail.getByRole('button', { name: '更多' }).click();
  await detail.getByRole('menuitem', { name: '下载' }).click();
  // A page takes no taps until it has come to rest over the one below.
  await expect.poll(() => detail.getAttribute('inert')).not.toBeNull();
  await choice.getByRole('button', { name: '我的下载', exact: true }).click();
  // The fault has to go before the tap, or the rest would be cut as well.
  await drive.clearFaults();
  // The list starts empty from here, so the first file request read below is the resumed one.
  await drive.forgetRequests();
  await film.click();
  await film.getByRole('img', { name: '播放' }).waitFor();
  await picture('download-done');
  const [link] = await drive.requests({ path: '/open/ufile/downurl' });
  const [rest] = await drive.requests({ path: '/files/*' });
  expect(link?.status).toBe(200);
  // At least five digits: a start such as 100000 passes, while `bytes=0-`, a download from the
  // beginning, does not.
  expect(rest).toMatchObject({
    status: 206,
    headers: { range: expect.stringMatching(/=\d{5,}-$/) },
  });

  host.device.setNetwork(['none']);
  await page.reload();
  await film.click();
  await expect
    .poll(() =>
      page.locator('[data-player] video').evaluate((it: HTMLVideoElement) => it.currentTime),
    )
    .toBeGreaterThan(0.3);
  // Still the one request of the resumed download; a film streamed from the drive would have added
  // another.
  expect(await drive.requests({ path: rest?.path })).toHaveLength(1);
  await page.goBack();
  await picture('download-offline');
});
