/*
 * Checks how a completed download is found for an item, and how a task is copied with changes. The
 * table of cases runs against the same seven rows each time, in a fresh database, and compares
 * only titles.
 */
import { expect, it } from 'vitest';
import { openMemoryDatabase } from '../testing/open-memory-database';
import type { DownloadedItem } from './download-operations';
import { DownloadStatus, DownloadTaskEntity } from './download-task-entity';

/**
 * A completed film on the share "nas" unless the further values, spread last, say otherwise.
 */
const task = (mediaTitle: string, more: Partial<DownloadTaskEntity>) =>
  DownloadTaskEntity.create({
    mediaPath: '/a',
    mediaTitle,
    scraperType: 'samba',
    connectionId: 'nas',
    fileName: 'a.mkv',
    localPath: '/downloads/a.mkv',
    status: DownloadStatus.completed,
    downloadedBytes: 1,
    totalBytes: 1,
    createdAt: 1,
    updatedAt: 1,
    ...more,
  });

const nas = { mediaPath: '/a', scraperType: 'samba', connectionId: 'nas' };
const drive = { mediaPath: '/a', scraperType: '115', connectionId: 'account' };

// Each case gives a description, the item to look for and the expected title; undefined means that
// nothing may be found.
it.each<[string, Partial<DownloadedItem>, string | undefined]>([
  ['the latest film of the path', nas, 'newer film'],
  ['the file, whatever its path', { ...nas, mediaPath: '/b', thirdPartId: 'f7' }, 'moved'],
  ['no id: the path', { ...nas, thirdPartId: '' }, 'newer film'],
  ['an episode of any season', { ...nas, mediaType: 'tv', episodeNumber: 3 }, 's2e3'],
  ['another season', { ...nas, mediaType: 'tv', episodeNumber: 3, seasonNumber: 1 }, undefined],
  ['a series without an episode', { ...nas, mediaType: 'tv' }, undefined],
  ['an unfinished download', { ...nas, mediaType: 'tv', episodeNumber: 4 }, undefined],
  ['the same path on another server', { ...nas, connectionId: 'other' }, undefined],
  [
    'the same id on another server',
    { ...nas, connectionId: 'other', thirdPartId: 'f7' },
    undefined,
  ],
  ['a drive, whose rows carry different connections', drive, 'from the drive'],
])('finds the completed download: %s', async (_, item, title) => {
  const { repository } = await openMemoryDatabase();
  // The newer film is saved before the older one, so insertion order cannot pass for age. Its
  // episode number 0 still counts as a film, while "s2e3", newer still at 9 on the same path, must
  // not be taken for one.
  for (const row of [
    task('newer film', { episodeNumber: 0, createdAt: 5 }),
    task('older film', { createdAt: 2 }),
    task('s2e3', { seasonNumber: 2, episodeNumber: 3, createdAt: 9 }),
    task('loading', { seasonNumber: 2, episodeNumber: 4, status: DownloadStatus.downloading }),
    task('moved', { mediaPath: '/c', thirdPartId: 'f7' }),
    task('from the drive', { scraperType: '115', connectionId: null }),
  ]) {
    await repository.saveDownloadTask(row);
  }
  // The cases leave out fields, so the cast stands in for a complete item.
  const found = await repository.findCompletedDownloadTask(item as DownloadedItem);
  expect(found?.mediaTitle).toBe(title);
});

it('changes a copy: only an error can be taken away', async () => {
  const failed = task('a', { error: 'broken', remoteUrl: 'https://x' });
  // Neither the null address nor the undefined status takes effect; only the 5 does.
  const changes = { remoteUrl: null, status: undefined, totalBytes: 5 };
  expect(DownloadTaskEntity.copyWith(failed, changes)).toEqual({ ...failed, totalBytes: 5 });
  // For error, null is a real change and clears it.
  expect(DownloadTaskEntity.copyWith(failed, { error: null }).error).toBeNull();
});
