/*
 * A series with two seasons, the first of them stored twice, is imported and watched from one
 * episode into the next. The journey picks one copy of the first season, jumps close to the end of
 * an episode and lets the player go on by itself. It then checks that the progress is shown at the
 * right episode and season.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';
import { importFolder } from './import-folder';

const folder = '电视剧/雾港来信 (2022)';
const files = [
  'Season 1/雾港来信.S01E01.720p.mp4',
  'Season 1/雾港来信.S01E02.720p.mp4',
  'Season 2/雾港来信.S02E01.720p.mp4',
];

async function storeSeries(phone: Host): Promise<void> {
  const { storage } = await phone.files.folders();
  for (const name of files) {
    const content = await readFile(new URL(`../standins/media/${folder}/${name}`, import.meta.url));
    await phone.files.write(`${storage}/${folder}/${name}`, content);
    // The first season is there in two copies.
    if (name.includes('S01')) await phone.files.write(`${storage}/${folder}/4K/${name}`, content);
  }
}

test('a season is chosen, an episode plays, and the next one follows by itself', async () => {
  const { page, picture } = await startJourney({ prepare: storeSeries });
  const main = page.locator('[data-route=MainRoute]');
  const detail = page.locator('[data-route=MediaDetailRoute]');
  const player = page.locator('[data-player]');
  await importFolder(page, '电视剧');
  await main.getByText('雾港来信').last().click();
  await detail.getByText('（找到2集）').first().waitFor();

  await detail.getByRole('tab', { name: '第2季' }).click();
  // The second season has a single file, so the number tells that the tab has changed.
  await detail.getByText('（找到1集）').first().waitFor();
  await detail.getByRole('button', { name: '第1季的版本' }).click();
  // The path tells the copies apart: the other one has a 4K folder before "Season 1".
  await page.getByRole('button', { name: `local://${folder}/Season 1` }).click();
  await page.getByRole('status').getByText('已切换到').waitFor();
  await detail.getByRole('button', { name: '第1集' }).click();
  await player.getByText('第1季 第1集').waitFor();
  await player.locator('video').evaluate(async (video: HTMLVideoElement) => {
    // Until the metadata is loaded the duration is NaN, and a video refuses that as its time. From
    // state 2 on there is a frame to show, so the jump can be made.
    while (video.readyState < 2) await new Promise(requestAnimationFrame);
    // Stopping 0.3 seconds short lets the film reach its end by playing, as it does for a user.
    video.currentTime = video.duration - 0.3;
  });
  await player.getByText('第1季 第2集').waitFor();
  const seconds = () =>
    player.locator('video').evaluate(({ currentTime }: HTMLVideoElement) => currentTime);
  // The title alone could change without a picture; a moving position shows that the second
  // episode really plays.
  await expect.poll(seconds).toBeGreaterThan(0.5);

  await page.goBack();
  await detail.getByText('已观看至：第1季 第2集').waitFor();
  const watched = detail.getByRole('button', { name: '第2集' });
  await watched.getByRole('progressbar', { name: '已观看' }).waitFor();
  await picture('series');
  await detail.getByRole('tab', { name: '第2季' }).click();
  await detail.getByText('（找到1集）').first().waitFor();
  // Progress in the first season must not appear at the second one. The wait above matters,
  // because a count takes the page as it is.
  expect(await detail.getByRole('progressbar', { name: '已观看' }).count()).toBe(0);
  await detail.getByText('（找到1集）').last().click();
  await page.getByRole('button', { name: '01', exact: true }).click();
  await player.getByText('第2季 第1集').waitFor();
});
