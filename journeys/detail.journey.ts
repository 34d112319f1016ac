/*
 * Walks a film's detail page from import to deletion. `storeFilms` runs as the `prepare` step of
 * `startJourney`, so the files lie on the phone before the page opens, and `importFolder` then
 * brings them into the library. The steps build on one another: the sequel is opened from the
 * first film's page, and the deletion at the end counts the copies shown at the start.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';
import { importFolder } from './import-folder';

const folder = new URL('../standins/media/电影/', import.meta.url);
const first = '远星：启程 (2019)/远星：启程 (2019) 720p.webm';
const second = '远星：回声 (2021)/Far.Star.Echo.2021.720p.WEB-DL.VP9.mp4';

/** A film in two copies, and its sequel. */
const files = {
  '远星：启程 (2019) 2160p.webm': first,
  '国语/远星：启程 (2019) 1080p 国语.webm': first,
  'Far.Star.Echo.2021.mp4': second,
};

async function storeFilms(phone: Host): Promise<void> {
  const { storage } = await phone.files.folders();
  for (const [name, source] of Object.entries(files)) {
    // Both copies of 启程 are read from the same 720p file, so what tells them apart on the page can
    // come from nothing but their paths.
    await phone.files.write(`${storage}/电影/${name}`, await readFile(new URL(source, folder)));
  }
}

test('a film opens, shows its copies and where it was left, leads on, and is removed', async () => {
  const { page, picture } = await startJourney({ prepare: storeFilms });
  const main = page.locator('[data-route=MainRoute]');
  const detail = page.locator('[data-route=MediaDetailRoute]').first();
  await importFolder(page, '电影');
  await main.getByText('远星：启程').first().click();
  await detail.getByText('共2个版本').waitFor();
  await detail.getByText('剧情介绍').waitFor();
  await picture('detail');

  await detail.getByRole('button', { name: '1080P · 国语版' }).click();
  await page.getByRole('status').getByText('已切换到').waitFor();
  await detail.getByText(/文件名: .*1080p 国语/).waitFor();
  await detail.getByRole('button', { name: '收藏' }).click();
  await detail.getByRole('button', { name: '取消' }).waitFor();

  await detail.getByRole('button', { name: '播放', exact: true }).click();
  const video = page.locator('[data-player] video');
  await expect
    .poll(() => video.evaluate((v: HTMLVideoElement) => v.currentTime))
    .toBeGreaterThan(0.3);
  await page.goBack();
  // Matches a part of the text, so any place from 0:00 to 0:09 will do.
  await detail.getByText('已观看至：0:0').waitFor();

  await detail.getByRole('button', { name: '远星：回声' }).click();
  // The first film's page stays in the document beneath, so the sequel's is the second one.
  const next = page.locator('[data-route=MediaDetailRoute]').nth(1);
  await next.getByText('文件名: Far.Star.Echo').waitFor();
  await next.getByRole('button', { name: '返回' }).click();
  await next.waitFor({ state: 'detached' });

  await detail.getByRole('button', { name: '更多' }).click();
  await detail.getByRole('menuitem', { name: '删除本条视频' }).click();
  await detail.getByRole('button', { name: '确认' }).click();
  // One record for each copy; the sequel is a title of its own and must survive, as the last line
  // checks.
  await page.getByRole('status').getByText('已删除 2 条相关视频记录').waitFor();
  await expect.poll(() => main.getByText('远星：启程').count()).toBe(0);
  await main.getByText('远星：回声').first().waitFor();
});
