/*
 * Two journeys take network shares from the form to the player, against real server programs and a
 * fresh temporary folder. The SMB one covers a refused login, playing and jumping in the explorer,
 * the import, and what the backend is told of the connection. The NFS one covers a nested share, a
 * series, and renaming and removing the device. Names and login are full of special characters, so
 * a step that fails to escape them shows up as a missing file or a refused connection.
 */
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import type { ServerProgram } from '../standins/shares/server-program';
import { startNfsServer, startSmbServer } from '../standins/shares/share-servers';
import { openTab, startJourney } from './harness';

const media = fileURLToPath(new URL('../standins/media', import.meta.url));
const film = '远星：启程 (2019)';
const season = '雾港来信 (2022)/Season 1';
/** Signs that mean something in shells, addresses and the commands of clients. */
const odd = '老片; #1 @家 100% & “好”';
const share = '影视 #1 @家';
/**
 * One sentence that stands from the start of the film to its twentieth second.
 */
const subtitle = '1\n00:00:00,000 --> 00:00:20,000\n共享里的字幕\n';
const login = { username: '影迷 1', password: 'p@ss; #1/ 100%' };

/** Films, a series, and a film in a folder with a name that leads astray. */
function sharedFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'shared-'));
  // Registered before the folder is filled, so it is removed even if a copy below fails.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  cpSync(join(media, '电视剧', season), join(folder, '剧集', season), { recursive: true });
  mkdirSync(join(folder, odd));
  // The copy gets the same kind of signs in its name as its folder: "远星：启程 (2019) 720p.webm" is
  // stored as "远星：启程 (2019) #2; 100%.webm".
  const [name, copy] = [`${film} 720p.webm`, `${film} #2; 100%.webm`];
  cpSync(join(media, '电影', film, name), join(folder, odd, copy));
  // The subtitle has the film's name up to the ending, which is what links the two when the film
  // plays.
  writeFileSync(join(folder, odd, `${film} #2; 100%.srt`), subtitle);
  return folder;
}

async function running(server: Promise<ServerProgram>): Promise<ServerProgram> {
  const started = await server;
  // The closing is registered once the server is up. A failed start throws in the line before,
  // when there is nothing to close.
  onTestFinished(started.close);
  return started;
}

/** In seconds. */
function positionOf(page: Page): Promise<number> {
  const video = page.locator('[data-player] video');
  return video.evaluate(({ currentTime }: HTMLVideoElement) => currentTime);
}

test('an SMB share is added with its login; its films play, jump and become a part of the library', async () => {
  const folder = sharedFolder();
  const server = await running(startSmbServer({ folder, share, ...login }));
  const { page, standins, picture } = await startJourney();
  const main = page.locator('[data-route=MainRoute]');
  const form = page.locator('[data-route=AddSmbRoute]');
  const explorer = page.locator('[data-route=SambaShowRoute]');

  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: 'SMB' }).click();
  await form.getByLabel('地址').fill(server.address);
  await form.getByLabel('用户名').fill(login.username);
  // A wrong password comes first. The message must name the login as the cause, and the same form
  // must then work with the right one.
  await form.getByLabel('密码', { exact: true }).fill('wrong');
  await form.getByText('点击选择共享路径').click();
  await page.getByText(/用户名或密码不正确/).waitFor();
  await form.getByLabel('密码', { exact: true }).fill(login.password);
  await form.getByText('点击选择共享路径').click();
  await page.getByRole('button', { name: share }).click();

  await explorer.getByText(odd).click();
  await picture('share-explorer');
  // Played straight from the explorer, before the film is part of the library.
  await explorer.getByText(`${film} #2; 100%.webm`).click();
  await expect.poll(() => positionOf(page)).toBeGreaterThan(0.3);
  await page.locator('[data-player] video').evaluate((video: HTMLVideoElement) => {
    video.currentTime = 20;
  });
  // The jump itself sets 20, so just a later position proves that the film goes on from there.
  await expect.poll(() => positionOf(page)).toBeGreaterThan(20.2);
  await page.goBack();

  // Back to the top of the share, because a folder is ticked in the list of its parent.
  await explorer.getByRole('button', { name: '返回' }).click();
  await explorer.getByRole('checkbox', { name: odd }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
  await main.getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  // The host has looked into the file where it lies.
  await detail.getByText('1280x720').waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await expect.poll(() => positionOf(page)).toBeGreaterThan(0.3);
  await page.locator('[data-player]').getByText('共享里的字幕').waitFor();

  const [copy] = await standins.media.waitFor({
    path: '/mediaplay/user/addResourceLibraryAccount',
  });
  // The settings of the connection are JSON inside the JSON of the body, so they are parsed a
  // second time below.
  const { type, configInfo } = JSON.parse(copy?.body ?? 'null');
  const kept = { ip: server.address, username: login.username, sharePath: `/${share}` };
  // Further fields in the settings are allowed; the type and these three values must match.
  expect([type, JSON.parse(configInfo)]).toMatchObject(['samba', kept]);
});

test('an NFS share is added, renamed and removed; its series opens with its episodes', async () => {
  const nested = `volume1/${share}`;
  const server = await running(startNfsServer({ folder: sharedFolder(), share: nested }));
  const { page, picture } = await startJourney();
  const main = page.locator('[data-route=MainRoute]');
  const form = page.locator('[data-route=AddNfsRoute]');
  const explorer = page.locator('[data-route=NfsShowRoute]');

  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: 'NFS' }).click();
  await form.getByLabel('地址').fill(server.address);
  await form.getByText('点击选择共享路径').click();
  await picture('share-sheet');
  await page.getByRole('button', { name: `/${nested}` }).click();
  await explorer.getByRole('checkbox', { name: '剧集' }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
  await main.getByText('雾港来信').last().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  // The three episodes lie two folders below the one that was ticked, so the scan has to go down
  // into them.
  await detail.getByText('（找到3集）').first().waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await page.locator('[data-player]').getByText('第1季 第1集').waitFor();
  await expect.poll(() => positionOf(page)).toBeGreaterThan(0.3);
  await page.goBack();
  await page.goBack();
  await detail.waitFor({ state: 'detached' }); // a page that slides away takes no taps

  await openTab(page, '文件夹');
  // Opens the menu of a source by the name it has at that moment: "我的NFS" before the renaming,
  // "客厅的硬盘" after it.
  const menu = async (source: string, item: string) => {
    await main.getByRole('button', { name: `${source}的更多操作` }).click();
    await page.getByRole('menuitem', { name: item }).click();
  };
  await menu('我的NFS', '编辑设备');
  // The form that added the share serves for editing too, so the same locator finds it.
  await form.getByLabel('名称').fill('客厅的硬盘');
  await picture('share-edit');
  await form.getByRole('button', { name: '保存' }).click();
  // Finding the menu under the new name also proves that the renaming was saved.
  await menu('客厅的硬盘', '移除设备');
  await page.getByRole('button', { name: '删除' }).click();
  // The row has to disappear from the page; closing the question alone would not show that the
  // device was removed.
  await main
    .getByRole('button', { name: /^客厅的硬盘/ })
    .first()
    .waitFor({ state: 'detached' });
});
