/*
 * Tests ScanControl against fake services and a real event bus. The cases cover the header during
 * a scan, a restart in which one task fails, a restart whose sync fails, and the start-up restart
 * that runs once per process. Toasts are caught by one spy, and the calls to the task functions
 * are recorded in order.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  AppEventBus,
  ScraperCompletedEvent,
  ScraperProgressEvent,
  type ScraperProgressType,
} from '../../app/events';
import { Scope } from '../../base/scope';
import type { ScraperTaskEntity } from '../../database/scans/scraper-task-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { ScanControl, type ScanServices } from './scan-control';

const task = (taskId: string) => ({ taskId }) as ScraperTaskEntity;
const toast = vi.spyOn(dialogHost, 'showToast').mockImplementation(() => {});
beforeEach(() => toast.mockClear());

/**
 * syncAll and the start-up setting are taken out of `given`; whatever is left replaces single task
 * functions. So a test names just what differs from the defaults.
 */
function control(given: Partial<ScanServices['tasks']> & Partial<ScanServices> = {}) {
  const {
    syncAll = async () => {},
    getAutoDetectMediaOnStartup = async () => true,
    ...tasks
  } = given;
  const rescanned: string[] = [];
  const reload = vi.fn();
  const events = new AppEventBus();
  const services: ScanServices = {
    syncAll,
    getAutoDetectMediaOnStartup,
    tasks: {
      // Task 2 comes twice and task 1 fails below, so a restart with these defaults records 2, 1,
      // 3.
      getUnfinishedTasks: async () => [task('2'), task('1'), task('2'), task('3')],
      getFailedTasks: async () => [],
      rescanFailedTasks: async () => void rescanned.push('failed'),
      rescanTaskFiles: async (id) => {
        // Recorded before the throw, so the failing task appears in the list too.
        rescanned.push(id);
        if (id === '1') throw new Error('database');
      },
      ...tasks,
    },
  };
  const scan = new ScanControl(services, reload, events, new Scope());
  return { scan, events, reload, rescanned };
}

/**
 * The type doubles as the message, which is why the error event below is expected to show the
 * toast 'error'. Counts that are left out are 0.
 */
const progress = (type: ScraperProgressType, share: number, scannedCount = 0, successCount = 0) =>
  new ScraperProgressEvent({
    ...{ contentType: 'video', message: type, type, progress: share },
    ...{ scannedCount, successCount },
  });

test('the header follows a scan to its end, however it ends', async () => {
  const { scan, events, reload } = control();
  const fire = async (event: object) => {
    // Lets a microtask pass before the test looks at the outcome.
    events.fire(event);
    await Promise.resolve();
  };
  await fire(progress('collecting', 0));
  // The scan has not counted anything yet, so the library's 900 is taken. After the next event has
  // brought 3, the 903 is ignored.
  scan.showLibrarySize(900);
  expect(scan.headerText).toBe('已整理 900 部');
  await fire(progress('scraping', 0.5, 8, 3));
  scan.showLibrarySize(903);
  expect(scan.isBusy).toBe(true);
  expect(scan.headerText).toBe('已扫描 8 个, 已整理 3 部');
  // An event with zero counts must not wipe out the 8 and the 3.
  await fire(progress('scraping', 0.6));
  expect(scan.headerText).toBe('已扫描 8 个, 已整理 3 部');

  await fire(progress('error', 0.6));
  expect(scan.isBusy).toBe(false);
  expect(toast).toHaveBeenLastCalledWith('error', 'warning');
  await fire(progress('scraping', 0.9));
  // The type ends the scan here; a progress of 0.9 alone would mean that it is still running.
  await fire(progress('completed', 0.9));
  expect(scan.isBusy).toBe(false);

  toast.mockClear();
  await fire(
    new ScraperCompletedEvent({
      ...{ contentType: 'video', processedCount: 0, successCount: 0, failedCount: 0 },
    }),
  );
  // Nothing processed and nothing failed gives no toast, yet the library is reloaded.
  expect(toast).not.toHaveBeenCalled();
  expect(reload).toHaveBeenCalledOnce();
  // With the scan over, the library's 903 replaces the 3, while the 8 scanned files stay in the
  // header.
  scan.showLibrarySize(903);
  expect(scan.headerText).toBe('已扫描 8 个, 已整理 903 部');
});

test('a restart goes over every task, also past one that fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { scan, rescanned, reload } = control({ getFailedTasks: async () => [task('9')] });
  // Not awaited yet on purpose: restarting is set before the first await, so the refresh on the
  // next line already finds the control busy.
  const restart = scan.restartScraperTasks();
  scan.refresh();
  expect(toast).toHaveBeenCalledWith('正在整理中，请稍后再试', 'notice');
  await restart;
  // The failed tasks go first in a single call, the second 2 is dropped, and 3 still gets its turn
  // after 1 has thrown.
  expect(rescanned).toEqual(['failed', '2', '1', '3']);
  expect(scan.isBusy).toBe(false);
  expect(reload).toHaveBeenCalledOnce();
});

test('a restart that fails says so and lets the next one begin', async () => {
  const { scan, reload } = control({ syncAll: () => Promise.reject(new Error('no disk')) });
  await scan.restartScraperTasks();
  expect(toast).toHaveBeenLastCalledWith('重新启动整理任务失败: no disk', 'warning');
  expect(scan.isBusy).toBe(false);
  // The reload follows a failed restart as well.
  expect(reload).toHaveBeenCalledOnce();
});

test('the start-up restart runs once, whoever creates the tab again', async () => {
  // The flag lives in the module, so it outlasts both controls and the tests before this one. If
  // an earlier test here set it off, first would record 0 tasks instead of 3.
  const first = control();
  await first.scan.maybeAutoDetectMediaOnStartup();
  const second = control();
  await second.scan.maybeAutoDetectMediaOnStartup();
  expect([first.rescanned.length, second.rescanned.length]).toEqual([3, 0]);
});
