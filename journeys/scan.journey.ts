/*
 * Two journeys over files in the phone's own storage, both prepared by the same function. One taps
 * a file in the explorer, watches it play and goes back to the list. The other ticks a folder and
 * expects one of its films on the main page.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';

const films = ['大都会 (1927).mkv', '诺斯费拉图 (1922).mkv'];

async function storeFilms(phone: Host): Promise<void> {
  const { storage } = await phone.files.folders();
  // These files hold a few letters and no video. That suffices, because the journey that imports
  // them looks for a title and plays nothing.
  for (const film of films) await phone.files.write(`${storage}/电影/老片/${film}`, 'film');
  const film = new URL(
    '../standins/media/电影/远星：回声 (2021)/Far.Star.Echo.2021.720p.WEB-DL.VP9.mp4',
    import.meta.url,
  );
  // This one gets real content since it is played, and it lies at the top of the storage, where
  // the explorer opens.
  await phone.files.write(`${storage}/远星回响.mp4`, await readFile(film));
}

test('a tapped film plays over the list; the back key returns to it', async () => {
  const { page, picture } = await startJourney({ prepare: storeFilms });
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '本地' }).click();
  await page.getByText('远星回响.mp4').click();
  const position = () =>
    page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime);
  await expect.poll(position, { timeout: 10_000 }).toBeGreaterThan(0.5);
  await picture('playing');
  await page.goBack();
  // Waiting for the video to leave shows that the player was closed and not merely covered by the
  // list.
  await expect.poll(() => page.locator('video').count()).toBe(0);
  await page.locator('[data-route=LocalFileShowRoute]').getByText('远星回响.mp4').waitFor();
});

test('a chosen folder becomes a part of the library', async () => {
  const { page, picture } = await startJourney({ prepare: storeFilms });
  const explorer = page.locator('[data-route=LocalFileShowRoute]');
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '本地' }).click();
  await picture('explorer');
  // A tap on the name opens the folder, while the checkbox in the next step chooses one without
  // opening it.
  await explorer.getByText('电影', { exact: true }).click();
  await explorer.getByRole('checkbox', { name: '老片' }).click();
  await picture('explorer-chosen');
  await explorer.getByRole('button', { name: '导入影视库' }).click();
  await page.locator('[data-route=MainRoute]').getByText('大都会').first().waitFor();
  await picture('scanned');
});
