/*
 * Words the log lines of a Guangya scan: fixed beginnings for the general scan log, and `logPage`
 * for the progress of a folder that is listed page by page.
 */
import { logcatd } from '../../host/log';
import type { ScanLog } from '../scan-log';
import type { ListRequest } from '../source-driver';

const FAILED = 'Guangya scraping failed: ';

export const guangyaScanLog: ScanLog = {
  name: 'Guangya',
  // Only a folder has such a line; for anything else null is returned.
  known: (what) => (what === 'folder' ? 'Guangya tv folder already scraped: ' : null),
  failedFolder: (contentType, { id, path }) =>
    `Error in _recursivelyGuangyaStream${contentType === 'music' ? 'Music' : 'Video'}Files: ` +
    `folderId=${id}, path=${path}, error=`,
  failedWalk: FAILED,
  failedScan: FAILED,
};

interface ScannedPage {
  readonly folderId: string | null;
  readonly page: number;
  /** Entries of this page, and of all pages up to it. */
  readonly fetched: number;
  readonly total: number;
  /** Why there is no such page. */
  readonly failure?: string;
}

/** Tells how far the listing of a scanned folder is. */
export function logPage(
  { path, contentType }: NonNullable<ListRequest['scanned']>,
  { folderId, page, fetched, total, failure }: ScannedPage,
): void {
  const say = (line: string) => logcatd(`Guangya ${contentType} collect ${line}`);
  const place = `folderId=${folderId}, page=${page}`;
  // Pages count from 0, so the start line comes before the first page's own line, even when that
  // page fails.
  if (page === 0) say(`start: folderId=${folderId}, path=${path}`);
  if (failure !== undefined) say(`stop: request failed, ${place}, ${failure}`);
  else say(`page: ${place}, requestedPageSize=100, fetched=${fetched}, totalFetched=${total}`);
  // Only an empty page finishes a folder, not a short one. With 130 entries the pages may bring
  // 100, 30 and 0; the finish line then comes with page 2 and a total of 130.
  if (fetched > 0 || failure !== undefined) return;
  say(`stop: empty page, ${place}`);
  say(`finish: folderId=${folderId}, path=${path}, totalEntries=${total}`);
}
