import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { FileUtils } from '../src/base/file-utils';
import { TestPhone } from '../standins/backend/test-phone';
import { type Journey, openTab, startJourney } from './harness';

/**
 * Holds CODE as a picture that can be scanned; the feedback and background tests use it as an
 * ordinary picture.
 */
const codePicture = fileURLToPath(new URL('tv-code.png', import.meta.url));
const CODE = 'tv-login:8c1f27d0-living-room';

const said = (page: Page, text: string) =>
  page.getByRole('status').getByText(text, { exact: true }).waitFor();
/**
 * Pages below the current one can still be in the document, so the last match is taken as the one
 * on top. A string has to be the whole name; a pattern may fit a part of it.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).last();
/**
 * In document order, including pages that lie below the current one; a list of one means nothing
 * is left to go back to.
 */
const routes = (page: Page) =>
  page.locator('[data-route]').evaluateAll((all) => all.map((one) => one.dataset.route));

async function openMine(journey: Journey): Promise<Page> {
  const { page } = journey;
  await openTab(page, '我的');
  // The tab's own content has to be there before a caller looks for its buttons.
  await button(page, '关于我们').waitFor();
  return page;
}

async function choosePicture(page: Page, open: () => Promise<void>, file: string): Promise<void> {
  // Not awaited yet: the listening has to begin before the click that opens the chooser, and
  // awaiting it here would wait for a click that never comes.
  const chooser = page.waitForEvent('filechooser');
  await open();
  await (await chooser).setFiles(file);
}

test('settings say what was chosen, and still do when the app has started again', async () => {
  const journey = await startJourney();
  const page = await openMine(journey);
  await button(page, '通用设置').click();
  await button(page, /^115请求间隔/).click();
  await button(page, '500ms').click();
  await button(page, /^115请求间隔\s*500ms/).waitFor();
  await page.goBack();
  await button(page, '偏好设置').click();
  await page.getByRole('switch', { name: '动漫' }).click();
  await page.getByRole('switch', { name: '动漫', checked: false }).waitFor();
  // Drops what the page holds in memory, so the values below have to come from storage.
  await page.reload();
  await openMine(journey);
  await button(page, '通用设置').click();
  await button(page, /^115请求间隔\s*500ms/).waitFor();
  await page.goBack();
  await button(page, '偏好设置').click();
  await page.getByRole('switch', { name: '动漫', checked: false }).waitFor();
});

test("the children's mode keeps what was not turned, and writes nothing that it has not read", async () => {
  const journey = await startJourney();
  const { standins, settings, picture } = journey;
  // The window is in minutes from midnight: 1095 is 18 * 60 + 15, shown as 18:15, and 1200 is
  // 20:00.
  const config = { onOff: 1, dayLimitTime: 120, dayLimit1Begin: 1095, dayLimit1End: 1200 };
  // A second phone writes the settings, so the app under test has to read them from the backend.
  const tv = new TestPhone(settings);
  await tv.loginByOneClick('13800138000');
  const value = JSON.stringify({ ...config, dayLimit2Begin: 0, dayLimit2End: 0 });
  const query = new URLSearchParams({ configType: 'child', configValue: value });
  await tv.media('POST', `userSettingConfig/addOrUpdate?${query}`);
  const path = '/mediaplay/userSettingConfig/get';
  // Only the first reading fails, so the button 重试 gets the real settings.
  await standins.media.setFault({ path, status: 500, times: 1 });
  // Seconds for seven days, oldest first: index 0 is six days ago and index 6 is today. 5400 /
  // 3600 gives the 1.5h expected below.
  const days = [9000, 5400, 0, 12_600, 3600, 7200, 5400].map((time, index) => ({
    time,
    date: FileUtils.formatDateTimeSimple(new Date(Date.now() - (6 - index) * 86_400_000)),
  }));
  const body = { code: 200, success: true, data: days };
  await standins.media.setFault({ path: '/mediaplay/api/play/sevenDayRecords', body });

  const page = await openMine(journey);
  await button(page, '观看模式').click();
  await page.getByText('设置加载失败').waitFor();
  // Without settings there is no switch to turn, so no default can be written over the stored
  // ones.
  expect(await page.getByRole('switch').count()).toBe(0);
  await picture('watch-mode-failed');
  await button(page, '重试').click();

  await button(page, /^每日限制观看时段1\s*18:15-20:00/).click();
  const wheel = (name: string) => page.getByRole('listbox', { name });
  const chosen = (name: string) => wheel(name).getByRole('option', { selected: true }).innerText();
  // 17:30 lies before the beginning at 18:15, so the wheel must not stay there.
  await wheel('结束时间').getByRole('option', { name: '17:30' }).click();
  // A window cannot end before it begins.
  await expect.poll(() => chosen('结束时间')).toBe('18:30');
  await picture('watch-mode-wheels');
  await page.goBack();
  await button(page, /^每日限制观看时段1\s*18:15-18:30/).waitFor();
  // The daily limit was not touched, and has to survive the saving of the new window.
  await button(page, /^每日限制使用时长\s*120分钟/).waitFor();
  await page.getByText('1.5h').waitFor();
  await picture('watch-mode');
});

test('a TV is logged in with its code, from a picture or before the camera, once the user agrees', async () => {
  const journey = await startJourney();
  const { host, standins, picture } = journey;
  const page = await openMine(journey);
  const path = '/tarnwickNorthbound/v1/zelMovie/scanningCodeLogin';
  await button(page, '扫一扫').click();
  await choosePicture(page, () => button(page, '相册').click(), codePicture);
  await page.getByText(CODE).waitFor();
  await picture('tv-question');
  await button(page, '取消').click();
  // Reading the code is not enough: before the user agrees, nothing has been sent.
  expect(await standins.account.requests({ path })).toEqual([]);

  // The function is sent to the page as text and sees none of this file's variables, so the
  // picture goes along as base64. It has to be in place before the scanner asks for the camera.
  await page.evaluate(showToCamera, (await readFile(codePicture)).toString('base64'));
  await button(page, '扫一扫').click();
  await page.getByText(CODE).waitFor();
  await button(page, '登录').click();
  await page.getByText('正在请求登录服务器...').waitFor();
  await said(page, '维莫拉TV端登录成功');
  const [request] = await standins.account.requests({ path });
  expect(JSON.parse(String(request?.body))).toMatchObject({ requestCode: CODE });
  const log = await readFile(join(host.server.dataFolder, 'logs/app.log'), 'utf8');
  expect(log).toContain('scanningCodeLogin');
  expect(log).not.toContain(CODE);
});

/** Runs in the page: this picture is what its camera sees. */
async function showToCamera(picture: string): Promise<void> {
  const image = new Image();
  image.src = `data:image/png;base64,${picture}`;
  // Drawing can only show the picture once it is decoded.
  await image.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
  // Drawn again for each frame, because a captured canvas gives new frames only when something is
  // painted on it. The code is in the middle: 500 + 140 is half of 1280, and 220 + 140 half of
  // 720.
  const draw = () => {
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#678';
    context.fillRect(0, 0, 1280, 720);
    context.drawImage(image, 500, 220, 280, 280);
    requestAnimationFrame(draw);
  };
  draw();
  navigator.mediaDevices.getUserMedia = async () => canvas.captureStream();
}

test('a newer version is installed, and the app starts again with it', async () => {
  const journey = await startJourney();
  const { host, picture } = journey;
  const page = await openMine(journey);
  await button(page, '检查更新').click();
  await said(page, '当前已是最新版本');

  host.upgrade.offer = { versionName: '1.1.0', updateDesc: '播放更流畅' };
  // Set once and not taken back here, though the second upgrade is expected to succeed.
  host.upgrade.breaksOff = true;
  const upgrade = async () => {
    await button(page, '检查更新').click();
    await page.getByText('检查有最新版本：1.1.0').waitFor();
    await button(page, '升级').click();
  };
  await upgrade();
  await page.getByRole('progressbar').waitFor();
  await picture('upgrade');
  await page.getByRole('heading', { name: '升级失败' }).waitFor();
  await picture('upgrade-failed');
  await button(page, '确定').click();

  await upgrade();
  await page.getByRole('heading', { name: '升级完成' }).waitFor();
  await picture('upgrade-done');
  // The app loads again by itself; a tab opened before that would be lost.
  await page.waitForEvent('load');
  await openMine(journey);
  await button(page, '关于我们').click();
  await page.getByText('应用版本 1.1.0').waitFor();
});

test('a picture of his own stands behind the user, and pictures go out with his feedback', async () => {
  const journey = await startJourney();
  const { picture, settings } = journey;
  const page = await openMine(journey);
  const changePicture = (file: string) =>
    choosePicture(page, () => button(page, '更换背景').click(), file);
  // This source file is no picture, so choosing it has to end in the error message.
  await changePicture(fileURLToPath(import.meta.url));
  await page.getByText(/^选择图片失败/).waitFor();
  await changePicture(codePicture);
  await said(page, '背景图片设置成功');
  await page.locator('header img[src*=profile_bg_]').waitFor();

  await button(page, '日志反馈').click();
  await page.getByPlaceholder(/具体问题描述/).fill('播放时没有声音');
  // Three pictures are the limit: the button to add one goes away, and comes back when one is
  // removed. Two are left to be sent, numbered 0 and 1 in the list below.
  for (const _ of [1, 2, 3]) {
    await choosePicture(page, () => button(page, '添加图片').click(), codePicture);
  }
  await button(page, '添加图片').waitFor({ state: 'detached' });
  await button(page, '移除图片').click();
  await button(page, '添加图片').waitFor();
  await picture('feedback');
  await button(page, '提交反馈').click();
  await page.getByText('日志上传成功').waitFor();
  await button(page, '确定').click();
  await expect.poll(() => routes(page)).toEqual(['MainRoute']);
  const logs = await fetch(`${settings.logServerAddress}/standin/logs`);
  // Takes the first log that the server holds, and of each entry only the name counts.
  const [{ entries }] = (await logs.json()) as [{ entries: { name: string; size: number }[] }];
  expect(entries.map(({ name }) => name)).toEqual([
    'app.log',
    'feedback.txt',
    'feedback_image_0.png',
    'feedback_image_1.png',
  ]);
});

test('who logs out, or removes his account, finds the login page and nothing below it', async () => {
  const journey = await startJourney({ settings: { oneClickLoginToken: '' } });
  const { page, smsCode, standins } = journey;
  const login = async () => {
    await page.getByRole('checkbox').click();
    await page.getByPlaceholder('请输入手机号').fill('13900131234');
    await button(page, '发送验证码').click();
    await button(page, /^重新获取/).waitFor();
    // Asked for only when the button offers to send again, as there is no code to read before one
    // went out.
    await page.getByPlaceholder('请输入验证码').fill(smsCode());
    await button(page, '登录').click();
  };
  // The account is removed last, since the first pass and the login after it still need it.
  for (const [way, confirm] of [
    ['退出登录', '确认'],
    ['注销账号', '注销'],
  ] as const) {
    await login();
    await openMine(journey);
    await button(page, '关于我们').click();
    await button(page, way).click();
    await button(page, confirm).click();
    await page.getByPlaceholder('请输入手机号').waitFor();
    await expect.poll(() => routes(page)).toEqual(['LoginRoute']);
  }
  const path = '/tarnwickNorthbound/v1/user/unregister';
  // Exactly one: logging out must not remove the account as well.
  expect(await standins.account.requests({ path })).toHaveLength(1);
});
