/*
 * Checks which scan requests the task service makes out of stored tasks and which status it leaves
 * behind. No scan takes place: the scanner here only collects the requests and claims that the
 * task named running is under way. Tasks are written straight to the repository, and marks for
 * unfinished scans are set separately, so each test decides which of the two a task has.
 */
import { beforeEach, expect, test } from 'vitest';
import { IncompleteScans } from '../database/scans/incomplete-scans';
import { ScraperTaskEntity } from '../database/scans/scraper-task-entity';
import { LocalSource } from '../sources/local/local-source';
import { isThere } from '../sources/source-presence';
import { MadeUpSource } from '../sources/testing/made-up-source';
import type { ScanRequest } from './scan-request';
import { startTestScanner, type TestScanner } from './scanner-fixture';
import { ScraperTaskService } from './scraper-task-service';

let at: TestScanner;
let scans: ScanRequest[];
let tasks: ScraperTaskService;
let share: MadeUpSource;
beforeEach(async () => {
  at = await startTestScanner();
  scans = [];
  const scanner = {
    startScraping: async (request: ScanRequest) => void scans.push(request),
    isScanning: (taskId: string) => taskId === 'running',
  };
  const local = new LocalSource(at.host.files);
  share = new MadeUpSource({ folders: {} });
  tasks = new ScraperTaskService(
    at.repository,
    scanner,
    (type) => [local, share].find((source) => source.type === type) ?? null,
  );
});

async function save(
  taskId: string,
  sourceType: string,
  fileName: string,
  status = 'pending',
  contentType?: 'music',
) {
  // The path doubles as the file id, which is what the entries of a request carry as thirdPartId.
  const file = { fileName, filePath: `/storage/F/${fileName}`, fileId: `/storage/F/${fileName}` };
  // The name decides the kind: Films has no dot and becomes a folder, a.mkv becomes a video.
  const kind = { isDirectory: !fileName.includes('.'), isVideo: fileName.endsWith('.mkv') };
  const task = { taskId, sourceType, basePath: 'F', ...file, ...kind, createdAt: 1, status };
  await at.repository.saveScraperTasks([ScraperTaskEntity.create(task)], contentType);
}
const statusOf = async (taskId: string) =>
  (await tasks.getTasksByTaskId(taskId)).map(({ status }) => status);

test('a restart looks for videos among what was chosen then', async () => {
  await save('1', 'local', 'Films');
  await save('1', 'local', 'a.mkv');
  // No source answers to this type, so the file is left out of the request.
  await save('1', 'nowhere', 'b.mkv');
  await tasks.rescanTaskFiles('1');
  expect(scans).toHaveLength(1);
  expect(scans[0]).toMatchObject({ basePath: 'F', contentType: 'video', isRestart: true });
  expect(scans[0]!.entries).toMatchObject([
    { thirdPartId: '/storage/F/Films', isDirectory: true },
    { thirdPartId: '/storage/F/a.mkv', isVideo: true },
  ]);
  // The status is set for the whole task id, so the file without a source changes along with the
  // others.
  expect(await statusOf('1')).toEqual(['processing', 'processing', 'processing']);
  expect(await tasks.getUnfinishedTasks()).toHaveLength(3);
});

test('a task that fails again does not hold up the next', async () => {
  await save('1', 'local', 'a.mkv', 'failed');
  await save('2', 'local', 'b.mkv', 'failed');
  const update = at.repository.updateScraperTaskStatus;
  // Only the step to processing fails, and only for the first task, so any other status can still
  // be written for it.
  at.repository.updateScraperTaskStatus = async (taskId, status) => {
    if (taskId === '1' && status === 'processing') throw new Error('locked');
    await update(taskId, status);
  };
  await tasks.rescanFailedTasks();
  expect(scans).toHaveLength(1);
  expect([await statusOf('1'), await statusOf('2')]).toEqual([['failed'], ['processing']]);
});

test('of the scans for music, those go on that were broken off', async () => {
  // Each of the others lacks one condition: done has no mark of an unfinished scan, running is
  // already being scanned, and films, saved below, is not for music.
  for (const taskId of ['done', 'broken off', 'running']) {
    await save(taskId, 'local', taskId, 'pending', 'music');
  }
  await save('films', 'local', 'Films');
  for (const taskId of ['broken off', 'running', 'films']) await IncompleteScans.begin(taskId, '');
  await tasks.continueMusicScans();
  expect(scans).toMatchObject([{ taskId: 'broken off', contentType: 'music', isRestart: true }]);
});

test('a scan for music goes on as soon as its source is back', async () => {
  await save('1', share.type, 'Songs', 'pending', 'music');
  await IncompleteScans.begin('1', '');
  share.failure = new Error('away');
  // Asking while the source fails lets the app learn that it is away, before the service decides
  // whether to go on.
  await isThere(share, '');
  await tasks.continueMusicScans();
  expect(scans).toEqual([]);
  share.failure = null;
  // The test does not ask for the source again, so this call has to notice the return by itself.
  // The mark must have outlived the first attempt, or nothing would be left to continue.
  await tasks.continueMusicScans();
  expect(scans).toHaveLength(1);
});
