/*
 * Measures the scan of 10,000 films on each of two simulated drives, and the scrolling through a
 * folder of 20,000 files. A scan is judged by a ratio, not by its seconds: its time is divided by
 * what its slower half, listing folders or looking up titles, would take alone. The parts run one
 * after the other through `eachOf`, and each opens and closes an app or page of its own, so a part
 * that fails leaves the figures of the others.
 */
import type { Page } from 'playwright-core';
import { scraperMedia } from '../src/backend/title-lookup';
import { readWholeFolder } from '../src/sources/whole-folder';
import { StandinControl } from '../standins/frame/control';
import { openBenchApp } from './browser';
import { eachOf, type Failure, type Figure } from './figure';
import { filmNames } from './films';
import { openScanPage } from './scan-page';

/** Two pages each at the one drive, one at the other. */
const FOLDERS = Array<number>(40).fill(250);
/**
 * Has to stay the sum of `FOLDERS`: 40 × 250.
 */
const FILES = 10_000;
/** In milliseconds. */
const PAGE_TIME = 50;

/**
 * `api` names the setting with the address of the drive, `listing` the request that is slowed
 * down.
 */
const drives = [
  { type: '115', api: 'pan115ApiAddress', listing: '/open/ufile/files' },
  { type: 'baidu', api: 'baiduApiAddress', listing: '/rest/2.0/xpan/file' },
] as const;

export async function run(): Promise<(Figure | Failure)[]> {
  const scans = drives.map((drive) => [`scan of ${drive.type}`, () => scan(drive)]);
  return eachOf({ ...Object.fromEntries(scans), scrolling: scroll });
}

async function scan({ type, api, listing }: (typeof drives)[number]): Promise<Figure[]> {
  const page = await openScanPage();
  try {
    const source = await page.signIn(type);
    const drive = new StandinControl(page.host.settings[api]!);
    // These folders have to go, or they would be among the entries that are picked by index below.
    for (const own of ['电影', '电视剧', '音乐']) {
      await fetch(`${drive.address}/standin/files?path=${own}`, { method: 'DELETE' });
    }
    await putFiles(drive.address, filmNames(FOLDERS));
    // Set once the files are there, and kept for the single measurements and the scan alike, so
    // that both pay the same delay.
    await drive.setFault({ path: listing, delay: PAGE_TIME });

    const folders = (await source.list(top, { purpose: 'browse', sort: null, mark: null })).entries;
    const listFolder = (index: number) =>
      readWholeFolder(source, { ...top, thirdPartId: folders[index]!.thirdPartId });
    const files = Array.from({ length: 20 }, (_, index) => scraperMedia({ path: `${index}.mkv` }));
    // Both halves can run side by side, so the slower one sets the least time. If a folder takes
    // 0.2 s and a request for 20 files 10 ms, that is 0.2 × 40 = 8 s against 0.01 × 500 = 5 s, so
    // 8 s count. A scan of 9 s then gives 1.125, within the limit of 1.2.
    const alone = Math.max(
      (await meanTime(10, listFolder)) * FOLDERS.length,
      (await meanTime(50, () => page.backend.scraperMedia(files))) * (FILES / 20),
    );
    const { seconds, longestTask } = await page.scan(source, FILES);
    return [
      {
        name: `scan 10,000 files of the ${type} drive: ${seconds.toFixed(1)} s, by its pages or the answers`,
        value: seconds / alone,
        unit: '×',
        limit: 1.2,
      },
      { name: 'longest task of the page meanwhile', value: longestTask, unit: 'ms', limit: 50 },
    ];
  } finally {
    await page.close();
  }
}

/**
 * The root of a drive. A folder is addressed by the same object with its own id put in.
 */
const top = { connectionId: '', thirdPartId: null };

/** In seconds, one after the other. */
async function meanTime(times: number, work: (index: number) => Promise<unknown>): Promise<number> {
  // Ten calls in 3,000 ms give 0.3.
  const began = performance.now();
  for (let index = 0; index < times; index++) await work(index);
  return (performance.now() - began) / times / 1000;
}

const MANY = 20_000;
/**
 * A positive distance scrolls up: the list stands at its end when this begins. 60,000 pixels at
 * 8,000 a second last 7.5 seconds.
 */
const FLING = {
  x: 200,
  y: 300,
  yDistance: 60_000,
  speed: 8000,
  gestureSourceType: 'mouse',
} as const;

/** A folder of a drive, in pages of 100 files. */
async function scroll(): Promise<Figure[]> {
  // The settings are seen only in the callback, while the files are put later, before the folder
  // is opened.
  let address = '';
  const app = await openBenchApp({}, (_, phone) => {
    address = phone.settings.pan115ApiAddress ?? '';
  });
  try {
    const names = Array.from({ length: MANY }, (_, index) => `很多/长夜守望者 ${index}.2024.mkv`);
    await putFiles(address, names);
    const { page } = app;
    await openFolder(page);
    // Only the source of the function reaches the page, without the constants of this module, so
    // the count goes along as an argument.
    const loading = await app.watch(() => page.evaluate(scrollToEnd, MANY));
    const session = await page.context().newCDPSession(page);
    const fling = () => session.send('Input.synthesizeScrollGesture', FLING);
    const { meanFrame, longestTask } = await app.watch(fling);
    return [
      {
        name: 'longest task while 20,000 files of a folder arrive',
        value: loading.longestTask,
        unit: 'ms',
        limit: 50,
      },
      { name: 'a frame while flinging through them', value: meanFrame, unit: 'ms', limit: 17 },
      { name: 'longest task meanwhile', value: longestTask, unit: 'ms', limit: 50 },
    ];
  } finally {
    await app.close();
  }
}

/**
 * Returns once the first file is shown, so that `scrollToEnd` finds a list that already overflows.
 */
async function openFolder(page: Page): Promise<void> {
  await page.getByText('添加资源', { exact: true }).first().click();
  await page.getByRole('button', { name: '115网盘' }).click();
  await page.frameLocator('iframe').getByText('授权登录').click();
  await page.locator('[data-route=Pan115ShowRoute]').getByText('很多').click();
  await page.getByText('长夜守望者 0.2024.mkv').waitFor();
}

/** Runs in the page: each end of the list asks for more, until the last file has come. */
async function scrollToEnd(count: number): Promise<void> {
  const route = document.querySelector('[data-route=Pan115ShowRoute]')!;
  // The list is known by its behaviour: more than 1,000 pixels are hidden, and its overflow is not
  // just visible, as an element that cannot be scrolled may have a large `scrollHeight` too.
  const list = [...route.querySelectorAll('div')].find(
    (each) =>
      each.scrollHeight > each.clientHeight + 1000 &&
      getComputedStyle(each).overflowY !== 'visible',
  )!;
  // The height grows with each page that arrives, so the end is set anew in every frame.
  while (!route.textContent?.includes(`长夜守望者 ${count - 1}.2024.mkv`)) {
    list.scrollTop = list.scrollHeight;
    await new Promise(requestAnimationFrame);
  }
}

async function putFiles(address: string, paths: readonly string[]): Promise<void> {
  const body = JSON.stringify({ paths });
  await fetch(`${address}/standin/files`, { method: 'POST', body });
}
