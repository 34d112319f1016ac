/*
 * Tests correctMatch against a database in memory, with the backend's updateScraperResults as a
 * mock. They check that a correction covers a whole series but nothing else, keeps what belongs to
 * each file, and outlasts a refusing backend, a stale list and a late answer. Each test gets a new
 * host, database and event list from beforeEach.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AppUserIdManager } from '../../app/app-user-id-manager';
import { ScraperMediaUpdatedEvent } from '../../app/events';
import { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { openMemoryDatabase, silentMirror } from '../../database/testing/open-memory-database';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { correctMatch } from './correct-match';

/**
 * Derived from the helper, so the two variables below follow whatever it returns.
 */
type Database = Awaited<ReturnType<typeof openMemoryDatabase>>;
let repository: Database['repository'];
let events: Database['events'];

beforeEach(async () => {
  setHost(new MemoryHost());
  // Drops the calls and the queued answers of earlier tests, without which toHaveBeenCalledOnce
  // would count those, too. Unless a test queues something else, the backend answers null.
  updateScraperResults.mockReset().mockResolvedValue(null);
  const mirror = { ...silentMirror, updateScraperResults };
  // The parentheses are needed, since a statement that starts with a brace would be read as a
  // block.
  ({ repository, events } = await openMemoryDatabase({ mirror }));
});

const row = (path: string, values: Partial<ScraperMediaEntity> = {}) =>
  ScraperMediaEntity.create({ path, scraperType: '115', ...values });
const series = (id: number, name: string) => ({ mediaId: id, mediaType: 'tv', name });
const updateScraperResults = vi.fn();
/**
 * hearRemovalsOf does nothing here, so no file disappears between the user's choice and the
 * saving.
 */
const correct = (file: ScraperMediaEntity, title: ScraperMediaEntity) =>
  correctMatch(file, title, { repository, news: { hearRemovalsOf: async () => {} } });

test('all files of a series follow, each with its own place, in one step', async () => {
  const files = [1, 2, 3].map((season) =>
    row(`115://山河/${season}`, { ...series(7, '山河'), season, tag: `${season}` }),
  );
  // Shares the id 7 with the series but is a film: the same id counts as the same title only
  // together with the same type.
  const film = row('115://film', { mediaId: 7, mediaType: 'movie', title: '另一部' });
  await repository.saveScraperMediaEntityList([...files, film]);
  const rows = await correct(files[1]!, row('115://山河/2', series(9, '长夜')));
  expect(rows).toHaveLength(3);
  // A single event for three rows shows that they were saved together and not one by one.
  expect(events.filter((event) => event instanceof ScraperMediaUpdatedEvent)).toHaveLength(1);
  const stored = await repository.getScraperMediaByMediaId(9, 'tv');
  // Sorted because the order of the stored rows is not what is tested. Seasons and tags are still
  // those of the files, though the picked title was built for season 2's path alone.
  expect(stored.map(({ path, season, tag }) => [path, season, tag]).sort()).toEqual([
    ['115://山河/1', 1, '1'],
    ['115://山河/2', 2, '2'],
    ['115://山河/3', 3, '3'],
  ]);
  expect((await repository.getScraperMediaByPath('115://film'))?.title).toBe('另一部');
});

test('a file that nobody knew becomes a series, and is found again where it was left', async () => {
  const file = row('115://clip.mkv', { mediaType: 'unknown', name: 'clip.mkv' });
  await repository.saveScraperMediaEntityList([file]);
  // The history is tied to the path, which the correction keeps, so it can afterwards be found
  // under the new title's id 9.
  await repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: file.path, watchedAt: 5, watchDuration: 60 }),
  );
  await correct(file, row(file.path, series(9, '长夜')));
  const entry = await repository.getScraperMediaHistoryWithMediaId(9, 'tv');
  expect(entry).toMatchObject({ history: { watchDuration: 60 }, media: { name: '长夜' } });
});

test('the title holds while the backend refuses, whatever it lists, and it is told in the end', async () => {
  await AppUserIdManager.setAppUserIdByType('115', 'u1');
  const file = row('115://a', { mediaId: 1, mediaType: 'movie', title: '旧', version: 4 });
  await repository.saveScraperMediaEntityList([file]);
  const title = row('115://a', { mediaId: 2, mediaType: 'movie', title: '新' });
  // Rejects the first call only. correct must still resolve, as the backend is told apart from the
  // saving.
  updateScraperResults.mockRejectedValueOnce(new Error('offline'));
  await correct(file, title);
  // The call may come after correct has returned, hence the waiting.
  await vi.waitFor(() => expect(updateScraperResults).toHaveBeenCalledOnce());
  // The list still has the old title, under version 5, which is higher than the row's 4. The
  // correction must win all the same while the backend has not accepted it.
  await repository.takeOverScraperMedia([{ ...file, version: 5 }]);
  expect((await repository.getScraperMediaByPath(file.path))?.title).toBe('新');
  // The backend may know more of the title than the search has told.
  const data = { ...title, overview: '故事' };
  // Queued before the outbox is opened, so that the repeated call gets this answer and not the
  // default null.
  updateScraperResults.mockResolvedValueOnce({ data: { code: 200, data } });
  await repository.outbox.open();
  await repository.outbox.hearRemovalsBy(async () => true);
  expect(await repository.getScraperMediaByPath(file.path)).toMatchObject({ overview: '故事' });
});

test("the backend's answer brings back no file that was removed while it was on its way", async () => {
  await AppUserIdManager.setAppUserIdByType('115', 'u1');
  const file = row('115://a', { mediaId: 1, mediaType: 'movie' });
  await repository.saveScraperMediaEntityList([file]);
  // Removes the title inside the mock, which places the removal exactly between the request and
  // its answer.
  updateScraperResults.mockImplementationOnce(async (data: ScraperMediaEntity) => {
    await repository.removeTitle(data);
    return { data: { code: 200, data } };
  });
  await correct(file, { ...file, mediaId: 2 });
  // The correction, the removal and the answer.
  await expect.poll(() => events).toHaveLength(3);
  // Read only after the third event; earlier, the row could be absent simply because the answer
  // had not been handled yet.
  expect(await repository.getScraperMediaByPath(file.path)).toBeNull();
});
