/*
 * Checks what the video helper stores, reports and shows when the backend answers, refuses, fails
 * or does not know a file. Each test gets a new scanner, imports made-up paths through the real
 * helper and then reads the rows, the recorded calls, the toast and the number of update events.
 * The two tests of repeated questions fake `setTimeout` and push the clock on themselves, because
 * the batches are spaced by waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ScraperMediaUpdatedEvent } from '../app/events';
import { scraperMedia } from '../backend/title-lookup';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { UnansweredFiles } from '../database/scans/unanswered-files';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { startTestScanner, type TestScanner } from './scanner-fixture';

let at: TestScanner;
let updates: number;
beforeEach(async () => {
  at = await startTestScanner();
  updates = 0;
  at.events.on(ScraperMediaUpdatedEvent, () => updates++);
});
// Stands here and not at the end of a test, so that a failed one does not leave its fake clock to
// the next.
afterEach(() => vi.useRealTimers());

const items = (...paths: string[]) =>
  paths.map((path) => scraperMedia({ path, thirdPartId: path }));
/**
 * Answers in the order of the paths asked for; a path without a row gives undefined, which differs
 * from a stored "unknown".
 */
const mediaTypes = async (...paths: string[]) => {
  const types = await at.repository.getMediaTypesByPath(paths);
  return paths.map((path) => types.get(path));
};

test('paths without a source get theirs, and titles are reported under the connection', async () => {
  at.backend.identify = ({ path }) =>
    path === 'b.mkv' ? null : { media_type: 'tv', id: path === 'c.mkv' ? 0 : 9, season: 2 };
  const options = { collectionId: 3, connectionId: 'c1' };
  await at.media.scrapeAndSaveMedia(items('a.mkv', 'b.mkv', 'c.mkv'), 'samba', options);
  const paths = ['samba://a.mkv', 'samba://b.mkv', 'samba://c.mkv'];
  expect(await mediaTypes(...paths)).toEqual(['tv', 'unknown', 'tv']);
  // The lists must match in length too: one report with one record. b.mkv was not known and c.mkv
  // has the id 0, so neither is told, though both are stored.
  expect(at.backend.reports).toMatchObject([
    [
      { scraperType: 'samba', appUserId: 'c1', collectionId: 3 },
      [{ path: paths[0], mediaId: '9', connectionId: 'c1', season: 2, thirdId: '' }],
    ],
  ]);
  expect(updates).toBe(1);
});

// The two ways to have no answer: a code other than 0, where the reason is the backend's `msg`,
// and a thrown error, where it is the error's text.
test.each([
  ['refuses', { code: 200 }, '忙'],
  ['cannot be reached', { failure: new Error('gone') }, 'gone'],
])(
  'when the backend %s, new files are kept and known ones stay as they are',
  async (_, trouble, reason) => {
    await at.media.scrapeAndSaveMedia(items('known.mkv'), 'local');
    Object.assign(at.backend, trouble);
    await at.media.scrapeAndSaveMedia(items('known.mkv', 'new.mkv'), 'local');
    expect(dialogHost.toast?.text).toBe(`整理失败: ${reason}`);
    expect(at.log).toContain(`刮削失败: ${reason}`);
    expect(await mediaTypes('local://known.mkv', 'local://new.mkv')).toEqual(['movie', 'unknown']);
    // One for each import: storing the new file as unknown counts like any other storing.
    expect(updates).toBe(2);
  },
);

test('a title that the user has corrected stays when its folder is imported again', async () => {
  await at.media.scrapeAndSaveMedia(items('a.mkv', 'b.mkv'), 'local');
  const row = (await at.repository.getScraperMediaByPath('local://a.mkv'))!;
  await at.repository.correctMedia([{ ...row, name: '长夜', mediaId: 8 }]);
  // The id differs from the corrected one, so a row that was overwritten would show by its name.
  at.backend.identify = () => ({ media_type: 'movie', name: '错', id: 9 });
  await at.media.scrapeAndSaveMedia(items('a.mkv', 'b.mkv'), 'local');
  const names = ['a', 'b'].map((name) =>
    at.repository.getScraperMediaByPath(`local://${name}.mkv`),
  );
  expect((await Promise.all(names)).map((found) => found?.name)).toEqual(['长夜', '错']);
});

test("a series' card knows its seasons from the start, and each series is asked about once", async () => {
  const seasonsOf = async (path: string) =>
    (await at.repository.getScraperMediaByPath(`local://${path}`))?.totalSeasons;
  at.backend.identify = ({ path }) => ({ media_type: path === 'film.mkv' ? 'movie' : 'tv', id: 9 });
  await at.media.scrapeAndSaveMedia(items('e1.mkv', 'film.mkv'), 'local');
  // The series was asked about, but the answer held no number, so the question stays open for the
  // next import.
  expect(await seasonsOf('e1.mkv')).toBeNull();
  at.backend.seasons = 2;
  await at.media.scrapeAndSaveMedia(items('e2.mkv', 'e3.mkv'), 'local');
  await at.media.scrapeAndSaveMedia(items('e4.mkv'), 'local');
  // The answer for e2.mkv also reaches e1.mkv, which was stored earlier. film.mkv has the same id
  // 9 but is a film, and stays without a number.
  expect(await Promise.all(['e1.mkv', 'e2.mkv', 'e4.mkv', 'film.mkv'].map(seasonsOf))).toEqual([
    ...[2, 2, 2],
    null,
  ]);
  // One question from the first import and one from the second, whose two episodes share it. The
  // third finds the number in the library and asks nothing.
  expect(at.backend.countedSeries).toEqual([9, 9]);
});

test('a failed report changes no rows', async () => {
  at.backend.reportFailure = new Error('late');
  await at.media.scrapeAndSaveMedia(items('a.mkv'), 'nfs', { connectionId: 'c1' });
  expect(dialogHost.toast?.text).toBe('整理失败: late');
  // The row is stored before the report is sent, so the failure comes too late to touch it.
  expect(await mediaTypes('nfs://a.mkv')).toEqual(['movie']);
});

test('files without an answer are asked about until all were, also when the app is closed meanwhile', async () => {
  // `setTimeout` alone is faked: the backend's pause uses `setImmediate`, which has to go on
  // running.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  at.backend.failure = new Error('gone');
  const names = Array.from({ length: 25 }, (_, index) => `${index}.mkv`);
  await at.media.scrapeAndSaveMedia(items(...names), 'local');
  at.backend.failure = null;
  // The failed question was recorded as well; without this the counts below would be one too high.
  at.backend.batches.length = 0;
  const asking = at.media.askAgainAboutUnanswered();
  await vi.waitFor(() => expect(at.backend.batches).toHaveLength(1));
  // One batch of two is done. The note is dropped after the last one, so an app that closes now
  // asks again later.
  expect(await UnansweredFiles.areThere()).toBe(true);
  while (at.backend.batches.length < 2) await vi.advanceTimersByTimeAsync(500);
  await asking;
  expect(await at.media.getUnkownList()).toEqual([]);
  // The note is gone, so this returns before it looks for files, and the count stays at 2.
  await at.media.askAgainAboutUnanswered();
  expect(at.backend.batches).toHaveLength(2);
});

test('files that nobody knew are asked about again, each with its own source', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const unknown = (path: string, scraperType: string, connectionId: string | null) =>
    ScraperMediaEntity.create({ path, scraperType, connectionId, mediaType: 'unknown' });
  await at.repository.saveScraperMediaEntityList([
    ...Array.from({ length: 45 }, (_, i) => unknown(`nfs://c1/${i}`, 'nfs', 'c1')),
    unknown('nfs://c2/a', 'nfs', 'c2'),
    unknown('115://a', '115', null),
  ]);
  at.backend.identify = ({ path }) => (path === 'nfs://c2/a' ? null : { media_type: 'movie' });
  const rescan = at.media.rescanUnknownMedia();
  while (at.backend.batches.length < 5) await vi.advanceTimersByTimeAsync(500);
  await rescan;
  const sizes = at.backend.batches.map((batch) => batch.length);
  // 45 files of c1 make 20, 20 and 5, and the other two sources make one batch each. Sorted as
  // numbers, since the default order compares texts and would put 20 before 5.
  expect(sizes.toSorted((a, b) => a - b)).toEqual([1, 1, 5, 20, 20]);
  const left = await at.media.getUnkownList();
  expect(left.map(({ path, connectionId }) => [path, connectionId])).toEqual([
    ['nfs://c2/a', 'c2'],
  ]);
  // The new answer replaces the row, and must not cost it the source it was found in.
  expect(await at.repository.getScraperMediaByPath('nfs://c1/7')).toMatchObject({
    connectionId: 'c1',
    scraperType: 'nfs',
  });
});
