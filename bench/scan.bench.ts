/*
 * Fills the phone's storage with 50,000 films, scans it through openScanPage and reports the
 * duration and the longest task of the page's thread.
 */
import type { Figure } from './figure';
import { makeFilms } from './films';
import { openScanPage } from './scan-page';

const FILES = 50_000;
/**
 * 10,000 and 400 times 100 make the 50,000 of FILES, which scan demands exactly.
 */
const FOLDERS = [10_000, ...Array<number>(400).fill(100)];

/** A scan of the phone's own folders. */
export async function run(): Promise<Figure[]> {
  const page = await openScanPage((storage) => makeFilms(storage, FOLDERS));
  try {
    const { seconds, longestTask } = await page.scan(page.sources.of('local'), FILES);
    return [
      { name: 'scan 50,000 films', value: seconds, unit: 's', limit: 75 },
      { name: 'longest task of the page meanwhile', value: longestTask, unit: 'ms', limit: 50 },
    ];
  } finally {
    await page.close();
  }
}
