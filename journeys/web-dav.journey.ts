/*
 * Takes a WebDAV server through its life in the app: added, browsed, played from, scanned into the
 * library, edited and removed. Both tests run once for each kind of server, over a temporary
 * folder filled with awkwardly named media. The server is started first because its port has to be
 * typed into the form. The steps depend on each other: a page must be left before the next one is
 * opened, since the locators would otherwise find the old one.
 */
import { cp, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openTab, startJourney } from './harness';
import { login, webDavServers } from './web-dav-servers';

/**
 * Nearly every character here means something in an address. An unescaped `#` would cut the path
 * off, and a bare `%` would spoil its decoding.
 */
const FOLDER = '老片 #1 100%;@家 + B&C';
/**
 * The credentials in the form a Basic `Authorization` header carries them, to be looked for in the
 * log.
 */
const basicCode = Buffer.from(`${login.username}:${login.password}`).toString('base64');
const FILM = '远星：启程 (2019) #2 50%;@.webm';

/**
 * Builds one top folder that holds an empty folder, a film with its subtitles, and a season of a
 * series.
 */
async function filledFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'web-dav-'));
  // Registered right after the folder is made, so it is removed even when a later copy fails.
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const media = fileURLToPath(new URL('../standins/media', import.meta.url));
  await mkdir(join(folder, FOLDER, '空'), { recursive: true });
  const film = '电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';
  await cp(join(media, film), join(folder, FOLDER, FILM));
  const subtitle = '1\n00:00:00,000 --> 00:00:20,000\n服务器上的字幕\n';
  // The subtitles share the film's name up to the ending. Their only line lasts from 0 to 20
  // seconds, so it is on screen as soon as the film starts.
  await writeFile(join(folder, FOLDER, FILM.replace('.webm', '.srt')), subtitle);
  const series = '雾港来信 (2022)/Season 1';
  await cp(join(media, '电视剧', series), join(folder, FOLDER, series), { recursive: true });
  return folder;
}

async function fill(page: Page, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) {
    await page.getByLabel(label, { exact: false }).fill(value);
  }
}

/**
 * Needs exactly one player in the page. A position beyond 0.3 seconds proves that the film really
 * runs; waiting for the player to vanish keeps the next search from finding this one.
 */
async function plays(page: Page): Promise<void> {
  const position = () =>
    page.locator('[data-player] video').evaluate((it: HTMLVideoElement) => it.currentTime);
  await expect.poll(position).toBeGreaterThan(0.3);
  await page.goBack();
  await expect.poll(() => page.locator('[data-player]').count()).toBe(0);
}

/** Adds the server from the first page on. */
async function addServer(page: Page, port: string, wrongPassword?: string): Promise<void> {
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: 'WebDAV网络存储' }).click();
  await fill(page, { 服务器IP: '127.0.0.1', 端口: port, 用户名: login.username });
  const add = page.getByRole('button', { name: '添加', exact: true });
  // A failed attempt leaves the form open with its other values, so afterwards only the password
  // is typed anew.
  if (wrongPassword) {
    await fill(page, { 密码: wrongPassword });
    await add.click();
    await page.getByText(/^连接失败/).waitFor();
  }
  await fill(page, { 密码: login.password });
  await add.click();
}

test.each(webDavServers)('films on a server %s are added, played and scanned', async (_, start) => {
  const port = await start(await filledFolder());
  const { page, host, picture } = await startJourney();
  await addServer(page, port, 'wrong');
  const explorer = page.locator('[data-route=WebDavShowRoute]');
  await explorer.getByText(FOLDER).click();
  await explorer.getByText(FILM).click();
  await plays(page);
  // Leads from the folder up to its parent, where the folder itself can be ticked for the import.
  await explorer.getByRole('button', { name: '返回' }).click();
  await explorer.getByRole('checkbox', { name: FOLDER }).click();
  await picture('web-dav-explorer');
  await explorer.getByRole('button', { name: '导入影视库' }).click();

  const main = page.locator('[data-route=MainRoute]');
  await main.getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  // The film's name on the server says nothing of its resolution, so this cannot have been read
  // from the name.
  await detail.getByText('1280x720').waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await page.locator('[data-player]').getByText('服务器上的字幕').waitFor();
  await plays(page);
  await detail.getByRole('button', { name: '返回' }).click();
  // The series opens the same route. Its checks could otherwise look at the film's page on its way
  // out.
  await detail.waitFor({ state: 'detached' });
  await main.getByText('雾港来信').last().click();
  await detail.getByText('（找到3集）').first().waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await page.locator('[data-player]').getByText('第1季 第1集').waitFor();
  await plays(page);
  await detail.getByRole('button', { name: '返回' }).click();
  await detail.waitFor({ state: 'detached' });

  await openTab(page, '文件夹');
  await main.getByRole('button', { name: '我的WebDAV' }).first().click();
  await explorer.getByRole('button', { name: FOLDER }).getByText('已整理').waitFor();
  const log = await readFile(join(host.server.dataFolder, 'logs/app.log'), 'utf8');
  // Shows that the log did record the scan; in an empty log the absence of secrets would prove
  // nothing.
  expect(log).toContain('startScraping');
  // The password is looked for as typed, as escaped in an address, and as part of the Basic
  // credentials.
  for (const secret of [login.password, encodeURIComponent(login.password), basicCode]) {
    expect(log).not.toContain(secret);
  }
});

test.each(webDavServers)('a server %s is changed and removed', async (_, start) => {
  const port = await start(await filledFolder());
  const { page, standins, picture } = await startJourney();
  await addServer(page, port);
  const explorer = page.locator('[data-route=WebDavShowRoute]');
  await explorer.getByText(FOLDER).waitFor();
  await page.goBack();
  const main = page.locator('[data-route=MainRoute]');
  await openTab(page, '文件夹');
  const choose = async (name: string, action: string) => {
    await main.getByRole('button', { name: `${name}的更多操作` }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };

  await choose('我的WebDAV', '编辑设备');
  const save = page.getByRole('button', { name: '保存', exact: true });
  // Waits until the form shows the stored values, so that they cannot arrive late and overwrite
  // what is typed next.
  await expect.poll(() => page.getByLabel('端口').inputValue()).toBe(port);
  await fill(page, { 名称: '书房', 密码: 'wrong' });
  await save.click();
  await page.getByText(/^连接失败/).waitFor();
  await picture('web-dav-edit');
  await page.goBack();
  // The failed edit must have changed nothing: the server keeps its old name and still opens with
  // the old password.
  await main.getByRole('button', { name: '我的WebDAV' }).first().click();
  await explorer.getByText(FOLDER).waitFor();
  await page.goBack();

  await choose('我的WebDAV', '编辑设备');
  await expect.poll(() => page.getByLabel('端口').inputValue()).toBe(port);
  // The password is left alone this time, and the folder must still open after saving.
  await fill(page, { 名称: '书房' });
  await save.click();
  await explorer.getByText(FOLDER).waitFor();
  await page.goBack();
  const path = '/mediaplay/user/addResourceLibraryAccount';
  const copies = (await standins.media.requests({ path })).map(({ body }) => JSON.parse(body));
  // Two copies in all, one for adding and one for the good edit; the edit with the wrong password
  // sent none.
  expect(copies.map(({ accountName }) => accountName)).toEqual(['我的WebDAV', '书房']);
  expect(copies[0].appUserId).toBe(copies[1].appUserId);

  await choose('书房', '移除设备');
  await page.getByRole('button', { name: '删除' }).click();
  await main.getByRole('button', { name: '书房' }).first().waitFor({ state: 'detached' });
});
