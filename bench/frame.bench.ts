import { openBenchApp } from './browser';
import type { Figure } from './figure';

/** The start of the app and the movement of its pages. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp();
  try {
    return [await firstView(app), await scriptsBeforeFirstPage(app), await pushAndPop(app)];
  } finally {
    await app.close();
  }
}

type App = Awaited<ReturnType<typeof openBenchApp>>;

async function firstView({ page }: App): Promise<Figure> {
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    const began = Date.now();
    await page.reload({ waitUntil: 'commit' });
    await page.locator('[data-route]').first().waitFor();
    times.push(Date.now() - began);
  }
  const median = times.sort((one, other) => one - other)[2]!;
  return { name: 'first view after a warm load', value: median / 1000, unit: 's', limit: 1 };
}

/** Counts as the host sends it; pages that the app fetches while idle come later. */
async function scriptsBeforeFirstPage({ page }: App): Promise<Figure> {
  const client = await page.context().newCDPSession(page);
  await client.send('Network.enable');
  await client.send('Network.setCacheDisabled', { cacheDisabled: true });
  const scripts = new Set<string>();
  let bytes = 0;
  client.on('Network.responseReceived', ({ requestId, type }) => {
    if (type === 'Script') scripts.add(requestId);
  });
  client.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (scripts.has(requestId)) bytes += encodedDataLength;
  });
  await page.reload({ waitUntil: 'commit' });
  await page.locator('[data-route] > *').first().waitFor();
  const value = bytes / 1024;
  await client.detach();
  return { name: 'scripts loaded before the first page, zipped', value, unit: 'KB', limit: 250 };
}

async function pushAndPop({ page, watch }: App): Promise<Figure> {
  await page.locator('[data-route=MainRoute]').waitFor();
  await page.waitForTimeout(1500);
  const { longestTask } = await watch(async () => {
    for (let round = 0; round < 3; round++) {
      await page.getByText('添加资源').click();
      await page.locator('[data-route=AddDeviceRoute] > *').first().waitFor();
      await page.waitForTimeout(500);
      await page.goBack();
      await page.locator('[data-route=AddDeviceRoute]').waitFor({ state: 'detached' });
    }
  });
  return {
    name: 'push and pop of a page: longest task',
    value: longestTask,
    unit: 'ms',
    limit: 50,
  };
}
