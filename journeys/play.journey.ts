import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';

const film = '电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';

async function storeFilm(phone: Host): Promise<void> {
  const { storage } = await phone.files.folders();
  const content = await readFile(new URL(`../standins/media/${film}`, import.meta.url));
  await phone.files.write(`${storage}/${film}`, content);
}

async function importFilms(page: Page): Promise<void> {
  const explorer = page.locator('[data-route=LocalFileShowRoute]');
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '本地' }).click();
  await explorer.getByRole('checkbox', { name: '电影' }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
}

test('a film plays, is moved by a finger, and goes on where it was left', async () => {
  const { page, picture } = await startJourney({ prepare: storeFilm });
  const player = page.locator('[data-player]');
  const seconds = () =>
    player.locator('video').evaluate(({ currentTime }: HTMLVideoElement) => currentTime);
  await importFilms(page);
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByText('1280x720').waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await expect.poll(seconds).toBeGreaterThan(0.3);
  await picture('player');

  const line = player.getByRole('slider');
  const { x, y, width, height } = (await line.boundingBox())!;
  await page.mouse.move(x + width * 0.2, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width * 0.6, y + height / 2, { steps: 4 });
  await page.mouse.up();
  await expect.poll(seconds).toBeGreaterThan(15);
  await player.getByRole('button', { name: '暂停' }).click();
  const left = await seconds();

  await page.goBack();
  await expect.poll(() => player.count()).toBe(0);
  await picture('player-left');
  await detail.getByRole('button', { name: '续播' }).click();
  await expect.poll(seconds).toBeGreaterThanOrEqual(left - 0.1);

  await page.goBack();
  await page.goBack();
  await page
    .locator('[data-route=MainRoute]')
    .getByText(/^已看\d\d%$/)
    .waitFor();
  await picture('played');
});
