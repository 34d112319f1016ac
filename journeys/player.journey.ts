/*
 * Two journeys through the controls that lie over a playing film. The first plays from a drive
 * over a mobile network and follows the question about it, the subtitles, a change of quality and
 * the back key. The second changes the player's settings before anything is imported, then checks
 * their effect on a series and how long a choice made in the player lasts. Both read position and
 * speed from the video element, not from the labels alone.
 */
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Host } from '../src/host/host';
import { openTab, startJourney } from './harness';
import { importFolder } from './import-folder';

const media = fileURLToPath(new URL('../standins/media', import.meta.url));

/** In seconds. */
const positionOf = (page: Page) =>
  page.locator('[data-player] video').evaluate((it: HTMLVideoElement) => it.currentTime);

/** What the user has chosen in the player's settings. */
const set = (phone: Host, method: string, value: unknown) =>
  phone.methodChannel('global_settings').invoke(method, value);

test('a film of a drive shows the subtitle beside it, and goes on in another quality', async () => {
  const { page, host, picture } = await startJourney({
    // Switched on before the app starts; the question about the mobile network further down
    // depends on it.
    prepare: async (phone) => void (await set(phone, 'setShowNetWifiTips', true)),
  });
  await page.getByRole('button', { name: '添加资源' }).click();
  await page.getByRole('button', { name: '115网盘' }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();
  await page.getByRole('checkbox', { name: '电影' }).click();
  await page.getByRole('button', { name: '导入影视库' }).click();
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  // The network changes after the import and before playing, so that it is the player that meets
  // the mobile connection.
  host.device.setNetwork(['mobile']);
  await detail.getByRole('button', { name: '播放', exact: true }).click();

  const player = page.locator('[data-player]');
  await player.getByText('正在使用移动网络').waitFor();
  await picture('network-question');
  await player.getByRole('menuitem', { name: '继续播放' }).click();
  await player.getByText('三百光年外，有人在等一个回答。').waitFor();
  await picture('subtitle');
  // A tap brings the controls back, and they stay while the film stands.
  await page.touchscreen.tap(195, 250);
  await player.getByRole('button', { name: '暂停' }).click();
  // Taken while the film is paused, so it can be compared with the position after the change of
  // quality.
  const left = await positionOf(page);
  await player.getByRole('button', { name: '字幕' }).click();
  await picture('subtitle-menu');
  await player.getByRole('menuitem', { name: '在线字幕' }).click();
  await player.getByRole('menuitem', { name: '远星：启程.zh.srt' }).click();
  // This sentence differs from the one shown at first, which tells that the chosen subtitle has
  // replaced the one beside the film.
  await player.getByText('第 2 句字幕').waitFor();
  // Over a network that costs money a film begins in a smaller version.
  await player.getByRole('button', { name: '720P' }).click();
  await picture('definition-menu');
  await player.getByRole('menuitem', { name: '原画' }).click();
  await player.getByRole('button', { name: '原画' }).waitFor();
  // One decimal place means a difference below 0.05 seconds: with 4.20 before, 4.24 passes and
  // 4.30 does not.
  await expect.poll(() => positionOf(page)).toBeCloseTo(left, 1);
  // The new quality must keep the chosen subtitle as well, not fall back to the first one.
  await player.getByText('第 2 句字幕').waitFor();

  // The back key closes an open menu first.
  await player.getByRole('button', { name: '更多' }).click();
  await player.getByRole('menuitem', { name: '跳过片头片尾' }).waitFor();
  await page.goBack();
  // The menu has to be gone before the next step back, or that one might close the menu instead of
  // the player.
  await expect.poll(() => player.getByRole('menuitem').count()).toBe(0);
  await page.goBack();
  await expect.poll(() => player.count()).toBe(0);
});

test('the settings skip the intro, hide a button and set the speed; another episode is chosen', async () => {
  const { page, host, picture } = await startJourney();
  const series = '电视剧/雾港来信 (2022)/Season 1';
  // The files are copied into the storage of a host that is already running, but before the import
  // below looks for them.
  await cp(join(media, series), join(host.server.storageFolder, series), { recursive: true });
  await openTab(page, '我的');
  await page.getByRole('button', { name: '播放设置' }).click();
  await page.getByRole('switch', { name: '智能跳过片头片尾' }).click();
  // This switch takes the speed button out of the player's controls; the speed itself stays in
  // force and can be reached through the menu.
  await page.getByRole('switch', { name: '倍速' }).click();
  await page.getByRole('button', { name: /^默认播放速度/ }).click();
  await page.getByRole('button', { name: '1.5X' }).click();
  // The row must show the new value before the page is left, so the choice has been taken over by
  // then.
  await page.getByRole('button', { name: /^默认播放速度\s*1.5X/ }).waitFor();
  await picture('player-settings');
  await page.goBack();
  await openTab(page, '首页');
  await importFolder(page, '电视剧');
  await page.locator('[data-route=MainRoute]').getByText('雾港来信').last().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByText('（找到3集）').first().waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();

  const player = page.locator('[data-player]');
  await player.getByText('已跳过片头').waitFor();
  await picture('skipped');
  const speed = () =>
    player.locator('video').evaluate(({ playbackRate }: HTMLVideoElement) => playbackRate);
  await expect.poll(speed).toBe(1.5);
  // A count does not wait. It means something here because the speed was polled before, so the
  // player is already up.
  expect(await player.getByRole('button', { name: '1.5X' }).count()).toBe(0);
  await player.getByRole('button', { name: '更多' }).click();
  await player.getByRole('menuitem', { name: '播放速度' }).click();
  await player.getByRole('menuitem', { name: '2.0X' }).click();
  await expect.poll(speed).toBe(2);

  await player.getByRole('button', { name: '选集' }).click();
  await picture('episodes');
  await player.getByRole('menuitem', { name: '第3集' }).click();
  await player.getByText('第1季 第3集').waitFor();
  // The 2.0X chosen in the menu was for the episode then playing; the next one begins at the
  // default of 1.5 again.
  await expect.poll(speed).toBe(1.5);
});
