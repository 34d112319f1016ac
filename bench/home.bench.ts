import { join } from 'node:path';
import { openAppDatabase } from '../src/database/open-app-database';
import { ScraperTaskEntity } from '../src/database/scans/scraper-task-entity';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import type { Host } from '../src/host/host';
import { type BenchApp, openBenchApp } from './browser';
import { eachOf, type Failure, type Figure } from './figure';
import { untilFilled, watchFilling } from './filling';
import { makeFilms } from './films';

const VIDEOS = 50_000;
const STARTS = 3;
/** The pages prepare what they need for later while nobody touches them. */
const CALM = 6000;
const READS_LIBRARY = /"do":"query".*FROM scraper_media\b.*"params":\[-1\]/;

/** These join the library while the home tab is open. */
const NEW_FOLDERS = Array<number>(50).fill(100);

/** The home tab of a large library. */
export async function run(): Promise<(Figure | Failure)[]> {
  const app = await openBenchApp({ videos: VIDEOS }, storeNewFilms);
  try {
    return await eachOf({
      filling: async () => [await measureFilling(app)],
      scan: () => measureScan(app),
    });
  } finally {
    await app.close();
  }
}

async function measureFilling({ page }: BenchApp): Promise<Figure> {
  await page.addInitScript(watchFilling, ['全部历史', '电影', '剧集', '类别']);
  const times: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    await page.reload();
    times.push(await untilFilled(page));
  }
  const value = times.sort((one, other) => one - other)[1]!;
  return { name: 'from login answer to the filled home tab', value, unit: 'ms', limit: 1500 };
}

/** Films on the phone, in a folder that the user once chose for a scan. */
async function storeNewFilms(storageFolder: string, phone: Host): Promise<void> {
  makeFilms(join(storageFolder, 'New'), NEW_FOLDERS);
  const { storage } = await phone.files.folders();
  const { repository } = repositoryOver(await openAppDatabase(phone));
  await repository.saveScraperTasks([
    ScraperTaskEntity.create({
      ...{ taskId: 'new', sourceType: 'local', status: 'pending', createdAt: 1 },
      ...{ basePath: '/', fileName: 'New', filePath: `${storage}/New`, fileId: `${storage}/New` },
      ...{ isDirectory: true, isVideo: false },
    }),
  ]);
}

/** Its refresh button looks for new films; the tab shows them while they come. */
async function measureScan({ page, watch }: BenchApp): Promise<Figure[]> {
  await page.addInitScript(watchReads, READS_LIBRARY.source);
  await page.reload();
  await page.waitForTimeout(CALM);
  // Looking for a button takes time on the page's thread, too.
  const button = await page.getByRole('button', { name: '重新整理' }).boundingBox();
  await page.evaluate(() => (globalThis as unknown as Reading).reads.splice(0));
  const { longestTask } = await watch(async () => {
    await page.touchscreen.tap(button!.x + 20, button!.y + 20);
    await page.getByText('整理完成').waitFor({ timeout: 120_000 });
    await page.waitForTimeout(1000); // the library is read once more
  });
  const reads = await page.evaluate(() => (globalThis as unknown as Reading).reads);
  const pauses = reads.slice(1).map((time, index) => time - reads[index]!);
  if (pauses.length === 0) throw new Error('The tab did not follow the scan');
  return [
    { name: 'longest task during a scan', value: longestTask, unit: 'ms', limit: 50 },
    {
      name: 'times in a second that the library is read meanwhile',
      value: 1000 / Math.min(...pauses),
      unit: '',
      limit: 1,
    },
  ];
}

interface Reading {
  reads: number[];
}

/** Runs in the page before all else: notes when it asks the host for the whole library. */
function watchReads(pattern: string): void {
  const readsLibrary = new RegExp(pattern);
  const reads: number[] = [];
  (globalThis as unknown as Reading).reads = reads;
  const { send } = WebSocket.prototype;
  WebSocket.prototype.send = function (message) {
    if (readsLibrary.test(String(message))) reads.push(performance.now());
    send.call(this, message);
  };
}
