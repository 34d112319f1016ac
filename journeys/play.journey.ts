/*
 * Three journeys start playback from the library and check positions on the video element itself.
 * The first follows one film through a drag, a pause, resuming and the history list, where each
 * stage relies on the position left by the one before. The second plays a downloaded film and
 * compares the position reported to the backend with the one on screen. The third checks which
 * episode a series begins with and which one it resumes.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { connectionId, mediaPath, storeDownload, storeFilm } from './downloaded-film';
import { startJourney } from './harness';
import { importFolder } from './import-folder';

/** In seconds. */
function positionOf(page: Page): Promise<number> {
  const video = page.locator('[data-player] video');
  return video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime);
}

test('a film plays, is moved by a finger, and goes on where it was left', async () => {
  const { page, picture } = await startJourney({
    prepare: async (phone) => void (await storeFilm(phone)),
  });
  const player = page.locator('[data-player]');
  const seconds = () => positionOf(page);
  await importFolder(page, '电影');
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByText('1280x720').waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await expect.poll(seconds).toBeGreaterThan(0.3);
  await picture('player');

  const line = player.getByRole('slider');
  // The box is measured once. Its width and height serve again further down, after the player has
  // been closed and reopened.
  const { x, y, width, height } = (await line.boundingBox())!;
  await page.mouse.move(x + width * 0.2, y + height / 2);
  await page.mouse.down();
  // Pressing at 20% and letting go at 60% with moves in between makes this a drag and not a tap.
  // The end point explains the later check for more than 50% watched.
  await page.mouse.move(x + width * 0.6, y + height / 2, { steps: 4 });
  await page.mouse.up();
  await expect.poll(seconds).toBeGreaterThan(15);
  // The film is paused before its position is read, so the number still holds when the player
  // closes.
  await player.getByRole('button', { name: '暂停' }).click();
  const left = await seconds();

  await page.goBack();
  // The old player must be gone first, or the next position could be read from its video and pass
  // without any resuming.
  await expect.poll(() => player.count()).toBe(0);
  await picture('player-left');
  await detail.getByRole('button', { name: '续播' }).click();
  // A tenth of a second is allowed for rounding between the stored position and the one sought.
  await expect.poll(seconds).toBeGreaterThanOrEqual(left - 0.1);
  // Keys belong to the player, not to the button that started it.
  await page.keyboard.press('Space');
  // A button that offers to play means that the film is paused, so the key has reached the player.
  await player.getByRole('button', { name: '播放' }).waitFor();
  const isMoving = () =>
    page.locator('[data-player] video').evaluate((it: HTMLVideoElement) => it.seeking);
  // During a seek the video already gives the target as its time. The position is therefore
  // compared again once the seek has ended.
  await expect.poll(isMoving).toBe(false);
  await expect.poll(seconds).toBeGreaterThanOrEqual(left - 0.1);

  // The first step back leaves the player, the second the detail page.
  await page.goBack();
  await page.goBack();
  await page
    .locator('[data-route=MainRoute]')
    .getByText(/^已看\d\d%$/)
    .waitFor();
  await picture('played');

  // The list below the player tells how far it was watched now.
  await page
    .locator('[data-route=MainRoute] section', { hasText: '全部历史' })
    .getByRole('button', { name: /^全部/ })
    .click();
  const history = page.locator('[data-route=HistoryRoute]');
  // Takes the number from the text, 60 from "已看60%". Without a match the result is NaN, which
  // passes neither comparison, so the poll goes on until the text appears.
  const seen = async () => Number(/已看(\d+)%/.exec((await history.textContent()) ?? '')?.[1]);
  await expect.poll(seen).toBeGreaterThan(50);
  await history.getByText('远星：启程').click();
  await expect.poll(seconds).toBeGreaterThan(1);
  // The locator finds the slider of the new player. A click at 10% has to bring the film from its
  // resumed place, beyond half, to under ten seconds.
  await line.click({ position: { x: width * 0.1, y: height / 2 } });
  await expect.poll(seconds).toBeLessThan(10);
  await expect.poll(seconds).toBeGreaterThan(3);
  await page.goBack();
  // The film was moved back, so the share watched must fall too: the list shows the last position
  // and not the furthest one.
  await expect.poll(seen).toBeLessThan(50);
});

test('a downloaded film of a share plays from the phone, and the backend learns its position', async () => {
  const { page, standins } = await startJourney({ prepare: storeDownload });
  await page.locator('[data-route=MainRoute]').getByText('远星', { exact: true }).first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await expect.poll(() => positionOf(page)).toBeGreaterThan(0.3);
  // Who leaves the page may never come back to it, so the position is not kept at its usual pace.
  const left = await page.locator('[data-player] video').evaluate((video: HTMLVideoElement) => {
    // The browser's own property cannot be assigned, so one defined on the document covers it.
    // Together with the event, the page believes it was sent to the background.
    Object.defineProperty(document, 'hidden', { value: true });
    document.dispatchEvent(new Event('visibilitychange'));
    // Read in the same call as the event, so hardly any playing time lies between them; in
    // milliseconds, like the reported value.
    return video.currentTime * 1000;
  });
  const path = '/mediaplay/media/saveOrUpdateMediaHistory';
  const told = async () => {
    const reports = await standins.media.requests({ path });
    return reports.map(({ body }) => JSON.parse(body));
  };
  const report = { mediaPath, appUserId: connectionId, scraperType: 'samba' };
  await expect.poll(told).toContainEqual(expect.objectContaining(report));
  // One close report is enough, since earlier ones may hold older positions. With 1400 on screen
  // and reports of 300 and 1350, the distances are 1100 and 50, and 50 passes.
  const positions = (await told()).map(({ watchDuration }) => Math.abs(watchDuration - left));
  expect(Math.min(...positions)).toBeLessThan(500);
});

test('a series plays its first episode, then goes on with it', async () => {
  const season = '电视剧/雾港来信 (2022)/Season 1';
  const { page } = await startJourney({
    prepare: async (phone) => {
      const { storage } = await phone.files.folders();
      // The second episode is written first, so playing the files in the order they were stored
      // would start with the wrong one.
      for (const name of ['雾港来信.S01E02.720p.mp4', '雾港来信.S01E01.720p.mp4']) {
        const content = await readFile(
          new URL(`../standins/media/${season}/${name}`, import.meta.url),
        );
        await phone.files.write(`${storage}/${season}/${name}`, content);
      }
    },
  });
  await importFolder(page, '电视剧');
  await page.locator('[data-route=MainRoute]').getByText('雾港来信').last().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByText('（找到2集）').first().waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await page.locator('[data-player]').getByText('第1季 第1集').waitFor();
  await expect.poll(() => positionOf(page)).toBeGreaterThan(0.3);
  await page.goBack();
  await detail.getByText('已观看至：第1季 第1集').click();
  await page.locator('[data-player]').getByText('第1季 第1集').waitFor();
});
