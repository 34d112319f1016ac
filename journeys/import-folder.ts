import type { Page } from 'playwright-core';

/** Takes a folder of the phone's storage into the library, as a user does who has none yet. */
export async function importFolder(page: Page, name: string): Promise<void> {
  const explorer = page.locator('[data-route=LocalFileShowRoute]');
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '本地' }).click();
  await explorer.getByRole('checkbox', { name }).click();
  await explorer.getByRole('button', { name: '导入影视库' }).click();
}
