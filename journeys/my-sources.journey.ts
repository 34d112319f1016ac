/*
 * Checks the list of connected sources on the tab 文件夹, with a made-up library that brings its
 * sources along. The first test opens a source and removes it, once against a cut connection and
 * once with success. The second makes the page small and takes away what stands below the list, so
 * that the menu of the last source has little room. Both work through the menu with more actions
 * that each source has.
 */
import { expect, test } from 'vitest';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary, storeLibrary } from '../src/database/testing/made-up-library';
import type { Host } from '../src/host/host';
import { openTab, startJourney } from './harness';

async function connectShares(phone: Host): Promise<void> {
  await storeLibrary(await openAppDatabase(phone), madeUpLibrary({ videos: 60, songs: 0 }));
}

test('the folder tab shows what is connected, opens it, and takes it off the phone', async () => {
  const { page, standins, picture } = await startJourney({ prepare: connectShares });
  const main = page.locator('[data-route=MainRoute]');
  await openTab(page, '文件夹');
  // Nobody takes connections for SMB on this computer.
  const share = main.getByRole('button', { name: '客厅的硬盘 离线' });
  await share.waitFor();
  await picture('my-sources');

  const menu = (item: string) => page.getByRole('menuitem', { name: item }).click();
  const openMenu = () => main.getByRole('button', { name: '客厅的硬盘的更多操作' }).click();
  await openMenu();
  await menu('已整理文件');
  const list = page.locator('[data-route=ListContentRoute]');
  await list.getByRole('heading', { name: '客厅的硬盘' }).waitFor();
  await list.getByRole('button', { name: '返回' }).click();

  // Cuts one request only, so the first removal fails and the second gets through.
  await standins.media.setFault({ path: '/mediaplay/user/delete*', cut: true, times: 1 });
  // The same steps twice: after the failure the source has to be there still, or its menu could
  // not be opened again.
  for (const isReached of [false, true]) {
    await openMenu();
    await menu('移除设备');
    await page.getByText('确定要删除连接"客厅的硬盘"吗？').waitFor();
    await page.getByRole('button', { name: '删除' }).click();
    if (isReached) await share.waitFor({ state: 'detached' });
    else await page.getByText(/^删除失败/).waitFor();
  }
  await page.reload();
  await openTab(page, '文件夹');
  // Waiting for another source shows that the list has loaded; before that, a count of 0 would
  // prove nothing.
  await main.getByRole('button', { name: '书房', exact: false }).first().waitFor();
  expect(await share.count()).toBe(0);
});

test('the menu of the last source opens where there is room for all of it', async () => {
  const { page, standins } = await startJourney({ prepare: connectShares });
  const main = page.locator('[data-route=MainRoute]');
  await main.waitFor();
  // Nothing is advertised below the sources: the last one is at the end of the page.
  await standins.media.setFault({
    path: '/mediaplay/recommend/*',
    body: { code: 200, data: [] },
  });
  // Much lower than the usual 844, so the last source ends up close to the lower edge.
  await page.setViewportSize({ width: 360, height: 480 });
  // Makes the app ask for the recommendations again, now that the answer is an empty list.
  await page.reload();
  await openTab(page, '文件夹');
  const lastMenu = main.getByRole('button', { name: /的更多操作$/ }).last();
  await lastMenu.waitFor();
  await page.mouse.wheel(0, 2000);
  await lastMenu.click();
  const entry = page.getByRole('menuitem').last();
  // The lowest entry is the one that would be cut off first, so it is the one to be clicked.
  expect(await entry.innerText()).toBe('移除设备');
  await entry.click();
  await page.getByText(/^确定要删除连接/).waitFor();
});
