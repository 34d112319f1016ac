import { LocalSource } from '../src/sources/local/local-source';
import type { Figure } from './figure';
import { onScanPage } from './scan-page';

const FILES = 50_000;
const FOLDERS = [10_000, ...Array<number>(400).fill(100)];

export function run(): Promise<Figure[]> {
  return onScanPage(FOLDERS, async ({ host, scan }) => {
    const { seconds, longestTask } = await scan(new LocalSource(host.files), '', FILES);
    return [
      { name: 'scan 50,000 films', value: seconds, unit: 's', limit: 75 },
      { name: 'longest task of the page meanwhile', value: longestTask, unit: 'ms', limit: 50 },
    ];
  });
}
