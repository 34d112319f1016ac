import { test } from 'vitest';
import type { Host } from '../src/host/host';
import { startJourney } from './harness';

const films = ['大都会 (1927).mkv', '诺斯费拉图 (1922).mkv'];

async function storeFilms(phone: Host): Promise<void> {
  const { storage } = await phone.files.folders();
  for (const film of films) await phone.files.write(`${storage}/电影/老片/${film}`, 'film');
  await phone.files.write(`${storage}/说明.txt`, 'text');
}

test('a chosen folder becomes a part of the library', async () => {
  const { page, picture } = await startJourney({ prepare: storeFilms });
  const explorer = page.locator('[data-route=LocalFileShowRoute]');
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '本地' }).click();
  await picture('explorer');
  await explorer.getByText('电影', { exact: true }).click();
  await explorer.getByRole('checkbox', { name: '老片' }).click();
  await picture('explorer-chosen');
  await explorer.getByRole('button', { name: '导入影视库' }).click();
  await page.locator('[data-route=MainRoute]').getByText('大都会').first().waitFor();
  await picture('scanned');
});
