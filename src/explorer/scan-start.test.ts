/*
 * Runs a scan of thirty folders against an in-memory source that fails midway, then restarts the
 * same task until each folder has been handled. The steps share one scanner and one repository, so
 * each restart builds on what the earlier ones left.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { scanOf, startTestScanner } from '../scanner/scanner-fixture';
import { ScraperTaskService } from '../scanner/scraper-task-service';
import { SourceError } from '../sources/source-driver';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { startScan } from './scan-start';

const news = { hear: async () => {} };

afterEach(() => void vi.restoreAllMocks());

test('a source that goes away is left alone, the user hears of it, and a restart finds the rest', async () => {
  const at = await startTestScanner();
  const names = Array.from({ length: 30 }, (_, index) => `Folder ${index + 1}`);
  // Folder 1 holds 1900.mkv and Folder 30 holds 1929.mkv, so no two folders share a file name.
  const folders = Object.fromEntries(names.map((name, index) => [name, [`${1900 + index}.mkv`]]));
  const source = new MadeUpSource({ folders, hasConnections: true });
  const service = new ScraperTaskService(at.repository, at.scanner, () => source);
  // Bound before the method is replaced; calling source.list from the replacement would recurse.
  const list = source.list.bind(source);
  let listings = 0;
  source.list = (folder, request) => {
    // The failure is set before the fifth listing is passed on, so four folders succeed and the
    // fifth is the one counted as failed.
    if (++listings === 5) source.failure = new SourceError('unreachable', 'no route');
    return list(folder, request);
  };
  const chosen = scanOf(
    source,
    names.map((name) => `${name}/`),
    { connectionId: 'nas' },
  );
  const services = { library: at.repository, scanner: at.scanner, trackers: {}, news };
  await startScan(services as never, chosen);
  await vi.waitFor(() => expect(at.completed).toHaveLength(1));
  expect(at.completed).toMatchObject([{ successCount: 4, failedCount: 1 }]);
  // The fifth folder, and whether the source is there.
  expect(listings).toBe(6);
  expect(dialogHost.toasts.at(-1)?.text).toContain('不再回答');

  source.failure = null;
  source.restoreEntry = undefined as never;
  const [task] = await service.getUnfinishedTasks();
  const restart = () => service.rescanTaskFiles(task!.taskId);
  // Other tasks at this source would all meet the same silence.
  await restart();
  expect(at.completed).toHaveLength(1);
  // The first restart completed nothing although the source answers again; with the clock 11
  // seconds ahead the next one goes through.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 11_000);
  await restart();
  expect(new Set(at.backend.paths).size).toBe(30);
  expect(new Set(at.backend.batches.flat().map(({ connectionId }) => connectionId))).toEqual(
    new Set(['nas']),
  );
  // Nothing is left to do, so a further restart adds no completed scan.
  await restart();
  expect(at.completed).toHaveLength(2);
});
