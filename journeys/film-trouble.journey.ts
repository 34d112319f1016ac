/*
 * Plays a film from a server that the test stops and starts again, and then with the file gone, to
 * see what the player says and whether it goes on. The server hands out a copy of the film in a
 * temporary folder, so that renaming it leaves the shared media alone. Both troubles hit the same
 * film, and the second part resumes what the first has begun.
 */
import { cp, mkdtemp, rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { makeFileListServer } from '../standins/file-list/file-list-server';
import { StandinControl } from '../standins/frame/control';
import { startJourney } from './harness';

const login = { username: 'anna', password: 'geheim' };
const media = fileURLToPath(new URL('../standins/media/电影', import.meta.url));
const FILM = '远星：启程 (2019)/远星：启程 (2019) 720p.webm';

async function addServer(page: Page, port: string): Promise<void> {
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: 'WebDAV网络存储' }).click();
  const { username, password } = login;
  // The keys are the labels of the form's fields, and the loop below finds each field by its
  // label.
  const fields = { 服务器IP: '127.0.0.1', 端口: port, 用户名: username, 密码: password };
  for (const [label, value] of Object.entries(fields)) {
    await page.getByLabel(label, { exact: false }).fill(value);
  }
  await page.getByRole('button', { name: '添加', exact: true }).click();
  const explorer = page.locator('[data-route=WebDavShowRoute]');
  await explorer.getByRole('checkbox', { name: '电影' }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
}

test('a film goes on when its server is back, and the user reads why one does not play', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'server-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const file = join(folder, '电影', FILM);
  await cp(join(media, FILM), file);
  const server = makeFileListServer({ ...login, folder });
  const address = await server.listen();
  const { port } = new URL(address);
  const control = new StandinControl(address);
  const { page, picture } = await startJourney();
  onTestFinished(() => server.close());
  await addServer(page, port);
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().click();
  const detail = page.locator('[data-route=MediaDetailRoute]');
  await detail.getByText('1280x720').waitFor();

  const player = page.locator('[data-player]');
  const position = () =>
    player.locator('video').evaluate(({ currentTime }: HTMLVideoElement) => currentTime);
  // Otherwise the whole film would be in the browser before the server ends.
  await control.setFault({ path: '/p/*', pace: 15_000 });
  await detail.getByRole('button', { name: '播放', exact: true }).click();
  await expect.poll(position).toBeGreaterThan(0.3);
  await server.close();
  await player.getByText('连接已断开，正在重试').waitFor();
  await picture('film-lost');
  const lost = await position();
  // Cleared on the server object, since `control` speaks to an address where nobody answers now.
  // Otherwise the slow pace would still hold after the restart.
  server.faults.clear();
  // The app has kept the address with its old port, so on another port it would not find the
  // server again.
  await server.listen(Number(port));
  // Beyond the place of the break: the film must really run on, not just show its last picture.
  await expect.poll(position).toBeGreaterThan(lost + 0.3);
  expect(await player.getByText('连接已断开，正在重试').isVisible()).toBe(false);
  await page.goBack();

  // The server answers now but no longer has the file, which is another trouble with a message of
  // its own.
  await rename(file, `${file}.away`);
  await detail.getByRole('button', { name: '续播' }).click();
  await player.getByText('文件不存在').first().waitFor();
  await picture('film-missing');
  await rename(`${file}.away`, file);
  await player.getByRole('button', { name: '重试' }).click();
  await expect.poll(position).toBeGreaterThan(lost);
});
