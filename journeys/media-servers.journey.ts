import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { StandinControl } from '../standins/frame/control';
import { Store } from '../standins/frame/store';
import { makeMediaServer } from '../standins/media-servers/media-server';
import type { ServerKind } from '../standins/media-servers/server-kinds';
import { openTab, startJourney } from './harness';

const login = { username: 'anna', password: 'geheim' };
const buttons: Record<ServerKind, string> = {
  emby: 'Emby媒体服务器',
  jellyfin: 'Jellyfin媒体服务器',
  flybull: '飞牛影视服务器',
};

/**
 * Each call has its own store, so what one test watches or deletes does not show in another. The
 * closing is registered with the test, which runs it after a failure too, and the server goes
 * before the store it was given.
 */
async function startServer(kind: ServerKind) {
  const store = new Store();
  const server = makeMediaServer({ kind, store, ...login });
  const address = await server.listen();
  onTestFinished(async () => {
    await server.close();
    store.close();
  });
  return { port: new URL(address).port, control: new StandinControl(address) };
}

async function addServer(page: Page, kind: ServerKind, port: string): Promise<void> {
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: buttons[kind] }).click();
  // The keys are the labels of the form, which is how the loop below finds each field.
  const fields = { 地址: '127.0.0.1', 端口: port, 用户名: login.username, 密码: login.password };
  for (const [label, value] of Object.entries(fields)) await page.getByLabel(label).fill(value);
  await page.getByRole('button', { name: '添加', exact: true }).click();
}

/**
 * In seconds, asked of the video element itself and not read from the player's controls.
 */
const positionOf = (page: Page) =>
  page.locator('[data-player] video').evaluate((it: HTMLVideoElement) => it.currentTime);

test.each(['jellyfin', 'emby', 'flybull'] as const)(
  'a film of a new %s server plays, and its position shows again',
  async (kind) => {
    const { port, control } = await startServer(kind);
    const { page, picture, host } = await startJourney();
    await addServer(page, kind, port);
    const home = page.locator('[data-route=EmbyShowRoute]');
    await home.getByText('最新电影').waitFor();
    await picture(`server-home-${kind}`);
    await home.getByRole('button', { name: '搜索' }).click();
    const search = page.locator('[data-route=EmbySearchRoute]');
    await search.getByRole('searchbox').fill('远星');
    await search.getByRole('button', { name: '搜索', exact: true }).click();
    await search.getByText('远星：启程').waitFor();
    await picture(`server-search-${kind}`);
    await search.getByText('远星：启程').click();

    const detail = page.locator('[data-route=EmbyDetailRoute]');
    await detail.getByText('共2个版本').waitFor();
    await detail.getByText('更多精彩').waitFor();
    await picture(`server-film-${kind}`);
    await detail.getByRole('button', { name: '播放', exact: true }).click();
    await expect.poll(() => positionOf(page)).toBeGreaterThan(0.3);
    const player = page.locator('[data-player]');
    await player.getByRole('button', { name: '字幕' }).waitFor();
    // It would play on while a slow machine looks, and be somewhere else.
    await player.getByRole('button', { name: '暂停' }).click();
    await player.getByRole('button', { name: '快进10秒' }).click();
    // It was past 0.3 when paused, so ten seconds forward has to end above 10.
    await expect.poll(() => positionOf(page)).toBeGreaterThan(10);
    // Rounded down as the button shows it: 10.4 seconds becomes 0:10. This pattern fits 10 to 59
    // seconds; below that the text would need a leading zero, and above it a minute.
    const left = Math.floor(await positionOf(page));
    await picture(`server-player-${kind}`);
    await page.goBack();
    await detail.getByRole('button', { name: new RegExp(`续播\\s*已观看至：0:${left}`) }).waitFor();
    await picture(`server-watched-${kind}`);
    const reports = await control.requests({ method: 'POST' });
    // This request carries nothing, but still has to state its length as 0.
    const question = reports.find(({ path }) => path.endsWith('PlaybackInfo'));
    expect(question?.headers['content-length']).toBe('0');
    // Only the first and the last report are fixed. The pattern ends at Playing, so a path that
    // goes on after that word would not do as the first one.
    const paths = reports.map(({ path }) => path).filter((path) => path.includes('/Sessions/'));
    expect(paths[0]).toMatch(/Playing$/);
    expect(paths.at(-1)).toMatch(/Stopped$/);
    // The token is taken from what the app really sent, so the log is searched for the one in use.
    const token = /Token="(\w+)"/.exec(question!.headers.authorization!)![1]!;
    const log = await readFile(join(host.server.dataFolder, 'logs/app.log'), 'utf8');
    // Shows that the log covers these requests; without this, an empty log would pass the search
    // for secrets.
    expect(log).toContain('/PlaybackInfo');
    for (const secret of [login.password, token]) expect(log).not.toContain(secret);
  },
);

test('a server is browsed to the end of its films, forgets one, moves and leaves', async () => {
  const { port, control } = await startServer('emby');
  const { page, picture } = await startJourney();
  await addServer(page, 'emby', port);
  const home = page.locator('[data-route=EmbyShowRoute]');
  await home.getByText('电影', { exact: true }).click();
  const list = page.locator('[data-route=EmbyListRoute]');
  await list.getByRole('button', { name: '排序' }).click();
  await page.getByText('入库顺序(旧-新)').click();
  await list.getByText('远星：归航').waitFor();
  // Each poll scrolls further and then lists the start of every page asked for so far. Requests
  // without a StartIndex are left out by the empty array.
  const askedPages = async () => {
    await page.mouse.move(195, 500);
    await page.mouse.wheel(0, 20_000);
    const requests = await control.requests({ path: '/emby/Users/*' });
    return requests.flatMap(({ query }) => new Map(query).get('StartIndex') ?? []);
  };
  // The list begins at 0 when it opens and again when its order changes, then goes on in steps of
  // 100. A page asked for twice would break the equality.
  await expect.poll(askedPages).toEqual(['0', '0', '100', '200']);
  await page.goBack();
  // The next list has the same route, so the old one has to be gone before the locator can mean
  // the new one.
  await list.waitFor({ state: 'detached' });

  // What a library holds does not depend on the language of its name.
  await home.locator('section', { hasText: '最新Classics' }).getByText('全部').click();
  await list
    .getByText(/^19\d\d$/)
    .first()
    .waitFor();
  await page.goBack();
  await list.waitFor({ state: 'detached' });

  await home.locator('section', { hasText: '继续观看' }).getByText('全部').click();
  const history = page.locator('[data-route=EmbyHistoryRoute]');
  const entry = history.getByRole('button', { name: /前$/ }).first();
  // The first line of the entry is its title. It is kept as text because the locator means
  // whichever entry is first, and after the deletion that is another one.
  const name = (await entry.innerText()).split('\n')[0]!;
  // Held for 700 ms, it is a long press, which asks about deletion where a short one would open
  // the entry.
  await entry.click({ delay: 700 });
  await page.getByText('删除播放记录').waitFor();
  await page.getByRole('button', { name: '删除', exact: true }).click();
  await history.getByText(name).waitFor({ state: 'detached' });
  await page.goBack();
  await history.waitFor({ state: 'detached' });
  await page.goBack();
  await home.waitFor({ state: 'detached' });

  const main = page.locator('[data-route=MainRoute]');
  await main.getByText('Classics').waitFor(); // its libraries stand on the first tab
  await picture('server-rows');
  await openTab(page, '文件夹');
  const choose = async (action: string) => {
    await main.getByRole('button', { name: '书房影院的更多操作' }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  await choose('编辑设备');
  // The stored values have to be in the form before one is changed, or they could still overwrite
  // it.
  await expect.poll(() => page.getByLabel('端口').inputValue()).toBe(port);
  // Another name for the same computer, so the moved server answers there. The password is not
  // typed again.
  await page.getByLabel('地址').fill('localhost');
  await page.getByRole('button', { name: '保存', exact: true }).click();
  await home.getByText('最新电影').waitFor();
  await page.goBack();
  await home.waitFor({ state: 'detached' });
  await choose('移除设备');
  await page.getByRole('button', { name: '删除' }).click();
  await expect.poll(() => main.getByText('书房影院').count()).toBe(0);
});
