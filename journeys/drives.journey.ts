/*
 * Signs in to cloud drives, either on a page in an iframe or through the drive's own app, and
 * plays films from them. `chooseDrive` starts the sign-in; `playFilm` then browses from the
 * drive's top folder to the file and ends in `untilPlaying`, which also serves alone when the film
 * is started from the library. Each test has its own `startJourney`, so no sign-in or import
 * carries over to the next.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type Journey, openTab, startJourney } from './harness';

const chooseDrive = async (page: Page, name: string) => {
  await page.getByRole('button', { name: '添加资源' }).click();
  await page.getByRole('button', { name }).click();
};

/** A film from a folder of the drive that has just been connected. */
async function playFilm({ page, picture, standins }: Journey, route: string): Promise<void> {
  const drive = page.locator(`[data-route=${route}]`);
  await drive.getByText('电影').click();
  await drive.getByText('远星：启程 (2019)').click();
  await picture(`browsed ${route}`);
  await drive.getByText('远星：启程 (2019) 720p.webm').click();
  // A film that played without this call to the media server would not get past here.
  await standins.media.waitFor({ path: '/mediaplay/user/addResourceLibraryAccount' });
  await untilPlaying(page);
}

/**
 * A player that has appeared but stands still keeps `currentTime` at 0, so the film has to run to
 * get through.
 */
async function untilPlaying(page: Page): Promise<void> {
  const video = page.locator('[data-player] video');
  await expect
    .poll(() => video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime))
    .toBeGreaterThan(0.5);
}

// One test for each row, with the drive's name in place of `%s`; the route tells `playFilm` on
// which page to look.
test.each([
  ['115网盘', 'Pan115ShowRoute'],
  ['123网盘', 'Pan123ShowRoute'],
  ['百度网盘', 'BaiduShowRoute'],
])('%s is signed in to on its own page, browsed, and its films play', async (name, route) => {
  const journey = await startJourney();
  await chooseDrive(journey.page, name);
  await journey.page.frameLocator('iframe').getByText('授权登录').click();
  await playFilm(journey, route);
});

test('the Guangya drive is signed in to by its app, scanned, and remembers where a film was left', async () => {
  const journey = await startJourney();
  const { page, host, settings, picture } = journey;
  // Set before the drive is chosen, since that choice already tries to open the app.
  host.window.hasDriveApp = true;
  await chooseDrive(page, '光鸭网盘');
  await page.getByText('请在光鸭应用中确认登录').waitFor();
  await picture('waiting for the app');
  // `%3A` is an encoded colon: a whole http address travels as one query value inside the link.
  expect(host.window.opened.at(-1)).toMatch(/^gyp:\/\/auth\?url=http%3A/);
  // Takes the part of the drive's app, in which the user agrees; the waiting page then goes on
  // without a tap.
  await fetch(`${settings.guangyaAccountAddress}/standin/app`, {
    method: 'POST',
    body: JSON.stringify({ answer: 'confirmed' }),
  });

  await page.getByRole('checkbox', { name: '电影' }).click();
  await page.getByRole('button', { name: '导入影视库' }).click();
  const main = page.locator('[data-route=MainRoute]');
  await main.getByText('远星：启程').first().waitFor();
  await openTab(page, '文件夹');
  await main.getByRole('button', { name: '光鸭网盘' }).first().click();
  await playFilm(journey, 'PanGuangyaShowRoute');
  await page.goBack();
  await page.getByText(/已看 \d+%/).waitFor();
  await picture('watched on a drive');
});

test('the Guangya drive is signed in to on its page when the phone lacks its app', async () => {
  const journey = await startJourney();
  const { page, picture } = journey;
  await chooseDrive(page, '光鸭网盘');
  await picture('asked for the app');
  await page.getByRole('button', { name: '未安装' }).click();
  const allow = page.frameLocator('iframe').getByText('授权登录');
  // Without this wait the picture could be taken before the page in the iframe has loaded.
  await allow.waitFor();
  await picture('page instead of the app');
  await allow.click();
  await playFilm(journey, 'PanGuangyaShowRoute');
});

test('a folder of a drive becomes a part of the library, and plays from there', async () => {
  const { page, picture } = await startJourney();
  await chooseDrive(page, '阿里云盘');
  await page.frameLocator('iframe').getByText('授权登录').click();
  await page.getByText('阿里云盘登录成功').waitFor();
  await picture('signed in');
  await page.getByRole('checkbox', { name: '电影' }).click();
  await page.getByRole('button', { name: '导入影视库' }).click();
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().click();
  const title = page.locator('[data-route=MediaDetailRoute]');
  await title.getByRole('button', { name: '播放' }).first().click();
  await untilPlaying(page);
});

test('a long folder shows a new order from its top, the newest file first', async () => {
  const { page, settings, picture } = await startJourney();
  const names = Array.from({ length: 250 }, (_, index) => `很多/第${index + 1}部.mkv`);
  // The files are added before the drive is opened, so its first listing already has them: 第1部.mkv
  // up to 第250部.mkv.
  await fetch(`${settings.pan115ApiAddress}/standin/files`, {
    method: 'POST',
    body: JSON.stringify({ paths: names }),
  });
  await chooseDrive(page, '115网盘');
  await page.frameLocator('iframe').getByText('授权登录').click();
  const drive = page.locator('[data-route=Pan115ShowRoute]');
  await drive.getByText('很多').click();
  await drive.getByText('第1部.mkv').waitFor();
  // The wheel turns what lies under the mouse, so the mouse goes over the list first.
  await drive.getByText('第1部.mkv').hover();
  await page.mouse.wheel(0, 4000);
  await drive.getByText('第70部.mkv').waitFor();
  await drive.getByRole('button', { name: '排序' }).click();
  await page.getByText('按时间 (新-旧)').click();
  const newest = drive.getByText('第250部.mkv');
  // A row that is not drawn has no box, counts as 999 and is asked for again; as the first row of
  // a list shown from its top it lies above 140.
  await expect.poll(async () => (await newest.boundingBox())?.y ?? 999).toBeLessThan(140);
  await picture('newest-first');
});
