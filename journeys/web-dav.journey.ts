import { cp, mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startJourney } from './harness';
import { login, webDavServers } from './web-dav-servers';

const FOLDER = '老片 #1 100%;@家 + B&C';
const FILM = '远星：启程 (2019) #2 50%;@.webm';

async function filledFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'web-dav-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const film = '../standins/media/电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';
  await mkdir(join(folder, FOLDER, '空'), { recursive: true });
  await cp(fileURLToPath(new URL(film, import.meta.url)), join(folder, FOLDER, FILM));
  return folder;
}

async function fill(page: Page, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) {
    await page.getByLabel(label, { exact: false }).fill(value);
  }
}

async function plays(page: Page): Promise<void> {
  const position = () =>
    page.locator('[data-player] video').evaluate((it: HTMLVideoElement) => it.currentTime);
  await expect.poll(position).toBeGreaterThan(0.3);
  await page.goBack();
  await expect.poll(() => page.locator('[data-player]').count()).toBe(0);
}

test.each(webDavServers)('films on a server %s', async (_, startServer) => {
  const port = await startServer(await filledFolder());
  const { page, picture, standins } = await startJourney();
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: 'WebDAV网络存储' }).click();
  const form = page.locator('[data-route=AddWebDavRoute]');
  await picture('web-dav-form');
  await fill(page, { 服务器IP: '127.0.0.1', 端口: port, 用户名: login.username, 密码: 'wrong' });
  await form.getByRole('button', { name: '添加', exact: true }).click();
  await page.getByText(/^连接失败/).waitFor();
  await picture('web-dav-refused');
  await fill(page, { 密码: login.password });
  await form.getByRole('button', { name: '添加', exact: true }).click();

  const explorer = page.locator('[data-route=WebDavShowRoute]');
  await explorer.getByText(FOLDER).click();
  await explorer.getByText(FILM).click();
  await plays(page);
  await picture('web-dav-explorer');
  await explorer.getByRole('button', { name: '返回' }).click();
  await explorer.getByRole('checkbox', { name: FOLDER }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
  const main = page.locator('[data-route=MainRoute]');
  await main.getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByText('1280x720').waitFor();
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await plays(page);
  await page.goBack();
  expect(standins).toBeTruthy();
});
