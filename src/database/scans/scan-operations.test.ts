/*
 * Runs the scan, folder tracker and episode operations through the whole repository against real
 * SQLite in memory, so that SQL, unique indexes and column conversion are tested together. Each
 * test opens a database of its own and shares no rows with the others. Where a time is expected
 * back, the clock is replaced by a fixed number that differs from the times in the rows, which
 * shows who wrote the value.
 */
import { expect, it } from 'vitest';
import { EpisodeCacheEntity } from '../episodes/episode-cache-entity';
import { EpisodeItemEntity } from '../episodes/episode-item-entity';
import { openMemoryDatabase } from '../testing/open-memory-database';
import { FolderSyncTrackerEntity } from './folder-sync-tracker-entity';
import { ScraperTaskEntity } from './scraper-task-entity';

it('keeps the files of a scan together under its id', async () => {
  // The rows are made with createdAt 1 and no updatedAt, so a 7 found later can only come from
  // this clock.
  const { repository } = await openMemoryDatabase({ now: () => 7 });
  const file = (taskId: string, fileId: string) =>
    ScraperTaskEntity.create({
      taskId,
      sourceType: 'local',
      basePath: '/',
      filePath: fileId,
      fileName: fileId,
      fileId,
      isDirectory: false,
      isVideo: true,
      createdAt: 1,
      status: 'pending',
    });
  // An empty choice must pass without an error and store nothing.
  await repository.saveScraperTasks([]);
  await repository.saveScraperTasks([file('t1', 'a'), file('t1', 'b'), file('t2', 'c')]);
  // One call changes both rows of t1, which leaves only c of t2 pending.
  await repository.updateScraperTaskStatus('t1', 'failed');
  expect((await repository.getUnfinishedScraperTasks()).map((row) => row.fileId)).toEqual(['c']);
  const failed = await repository.getFailedScraperTasks();
  expect(failed.map((row) => row.updatedAt)).toEqual([7, 7]);
  expect(failed[0]).toMatchObject({ isDirectory: false, isVideo: true });
});

it('tells folder trackers apart by their connection: none is not the empty text', async () => {
  const { repository } = await openMemoryDatabase({ now: () => 9 });
  const tracker = (connectionId: string | null, folderName: string) =>
    FolderSyncTrackerEntity.create({
      scraperType: '115',
      connectionId,
      folderId: 'f',
      folderName,
      lastSyncTime: 1,
      createdAt: 1,
      updatedAt: 1,
    });
  await repository.insertFolderSyncTracker(tracker('', 'old'));
  await repository.insertFolderSyncTracker(tracker('', 'new'));
  // SQLite treats nulls in a unique index as distinct, so this row stands beside the one for the
  // empty text. The second insert above has the same three key values as the first and takes its
  // place.
  await repository.insertFolderSyncTracker(tracker(null, 'restored'));
  // The 5 is stored as given, while updatedAt becomes 9 from the clock.
  await repository.updateFolderSyncTime('115', '', 'f', 5);
  const found = await repository.getFolderSyncTrackersByType('115', '');
  expect(found).toMatchObject([{ folderName: 'new', lastSyncTime: 5, updatedAt: 9 }]);
  await repository.deleteFolderSyncTracker('115', '', 'f');
  expect(await repository.getFolderSyncTracker('115', '', 'f')).toBeNull();
  expect((await repository.getFolderSyncTracker('115', null, 'f'))?.folderName).toBe('restored');
});

it('keeps each episode once in each of a season’s two lists', async () => {
  const { repository } = await openMemoryDatabase();
  const season = EpisodeCacheEntity.create({ path: 'p', seasonNumber: 1, createdAt: 1 });
  const cacheId = await repository.saveEpisodeCache(season);
  const episode = (episodeNumber: number, isAvailable: boolean, name: string) =>
    EpisodeItemEntity.create({ cacheId, episodeNumber, isAvailable, name });
  await repository.saveEpisodeItemList([episode(2, false, 'two'), episode(1, false, 'one')]);
  // Episode 2 is there twice, but availability belongs to the key: "file" opens the second list,
  // and "new" replaces "two" in the first.
  await repository.saveEpisodeItemList([episode(2, true, 'file'), episode(2, false, 'new')]);
  const names = async (isAvailable: boolean) =>
    (await repository.getEpisodeItemsByCacheIdAndAvailable(cacheId, isAvailable)).map(
      (item) => item.name,
    );
  expect(await names(false)).toEqual(['one', 'new']);
  expect(await names(true)).toEqual(['file']);

  // Saving the same path and season again gives a new row with a higher id. The old id is gone, so
  // an update through it changes 0 rows.
  expect(await repository.saveEpisodeCache(season)).toBeGreaterThan(cacheId);
  expect(await repository.updateEpisodeCache({ ...season, id: cacheId })).toBe(0);
  expect(await repository.getEpisodeCache('p', 2)).toBeNull();
});
