/*
 * Runs whole scans over a made-up source and checks what reaches the totals and the backend. Each
 * test starts a fresh scanner, but the two scans of the first test share one, so the second meets
 * files that the library already has.
 */
import { beforeEach, expect, test } from 'vitest';
import { SourceError } from '../sources/source-driver';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { scanOf, startTestScanner, type TestScanner } from './scanner-fixture';

let at: TestScanner;
beforeEach(async () => {
  at = await startTestScanner();
});

test('a page that fails loses no film before it, and the user hears of a busy source', async () => {
  const folders = {
    Films: ['heat.mkv', 'alien.mkv', 'jaws.mkv', 'up.mkv', 'ran.mkv'],
    Other: ['b.mkv'],
  };
  const source = new MadeUpSource({ folders, pageSize: 3 });
  const list = source.list.bind(source);
  const scanned = async (failure: Error) => {
    // The first page has no mark and is listed as usual; each later page fails.
    source.list = (folder, request) =>
      request.mark === null ? list(folder, request) : Promise.reject(failure);
    await at.scanner.startScraping(scanOf(source, ['Films/', 'Other/']));
    return at.completed.at(-1);
  };
  const refused = new SourceError('refused', 'no');
  // Three films from the first page and `b.mkv` make 4; a refusal does not count as failed.
  expect(await scanned(refused)).toMatchObject({ successCount: 4, failedCount: 0 });
  folders.Films.reverse();
  const busy = new SourceError('busy', 'too fast');
  // Reversed, the first page holds ran, up and jaws. Jaws and `b.mkv` are known by now, which
  // leaves 2.
  expect(await scanned(busy)).toMatchObject({ successCount: 2, failedCount: 1 });
});

test('numbered photos are no series, also where all files count for one', async () => {
  const photos = ['Trip.E01.jpg', 'Trip.E02.jpg', 'Trip.E03.jpg'];
  const folders = { Photos: photos, Show: ['Trip.E01.mkv', ...photos] };
  const source = new MadeUpSource({
    folders,
    scan: { countsForSeries: ({ isDirectory }) => !isDirectory },
  });
  await at.scanner.startScraping(scanOf(source, ['Photos/', 'Show/']));
  // Show qualifies because it holds a video; Photos has none, so its numbered names are not
  // weighed.
  expect(at.backend.paths).toEqual(['made-up://Show']);
});
