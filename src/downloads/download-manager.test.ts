/*
 * Drives a real DownloadManager over a host and a database that live in memory, with the clock
 * under the tests' control. What the manager asks of the host lands in calls; the host's reports
 * are sent with tell, and states reads what the list makes of them. Each test gets a fresh host,
 * store and manager, while openManager alone swaps the manager and keeps the other two, as a new
 * start of the app would. A start takes several asynchronous steps, so said waits for the expected
 * count of calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createEpisode } from '../backend/episodes';
import { Scope } from '../base/scope';
import { DownloadStatus } from '../database/downloads/download-task-entity';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { type MemoryDatabase, openMemoryDatabase } from '../database/testing/open-memory-database';
import { dataOwner } from '../database/user/data-owner';
import { setHost } from '../host/current';
import type { DownloadChange } from '../host/host';
import { MemoryHost } from '../host/memory-host';
import type { MediaDownloadSource } from '../player/download-source';
import { SourceError } from '../sources/source-driver';
import { dialogHost } from '../ui/dialogs/dialog-host';
import { newDownload } from './download-files';
import { DownloadManager } from './download-manager';
import { stopDownloads } from './host-transfers';

/**
 * The slash in the title has to go from file names: plainName makes it a space, so 雾港/来信 becomes
 * 雾港 来信.
 */
const season = ScraperMediaEntity.create({
  path: '115://剧/雾港来信',
  title: '雾港/来信',
  mediaType: 'tv',
  season: 1,
  scraperType: '115',
  thirdPartId: '10',
});
const episodes = [1, 2, 3].map((episodeNumber) =>
  newDownload(season, {
    episode: createEpisode({ episodeNumber, thirdPartId: `1${episodeNumber}` }),
    season: 1,
    now: 9 - episodeNumber,
  }),
);
/**
 * One number serves twice, since the records are saved in order and get the ids 1 to 3. The ending
 * comes from the address, as an id like 11 has none.
 */
const fileOf = (number: number) => `/documents/downloads/雾港 来信 S01E0${number} (${number}).mkv`;

let host: MemoryHost;
let store: MemoryDatabase;
let scope: Scope;
let manager: DownloadManager;
/** What the host was asked for: method and path, and the address. */
let calls: string[];
let running: string[];
/**
 * Looked up anew by openManager's player on each call, so a test can swap it while a manager is
 * open.
 */
let resolve: (id: string | null) => Promise<MediaDownloadSource | null>;

beforeEach(async () => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  host = new MemoryHost();
  setHost(host);
  calls = [];
  running = [];
  host.handle('host.downloads', (method, args) => {
    // Not recorded, or the regular checks would upset the counted calls.
    if (method === 'running') return running.map((path) => ({ path, received: 1, total: 4 }));
    const { path, url } = args as { path: string; url?: string };
    // A stop or a removal has no address, and trim takes off the blank that join leaves for it.
    calls.push([method, path, url].join(' ').trim());
  });
  store = await openMemoryDatabase();
  // Without a token, and with no owner known, the list would stay empty.
  await store.repository.saveToken('a', 'b', 1);
  let links = 0;
  resolve = async (id) => ({ url: `http://115/${id}.mkv?link=${++links}`, headers: {} });
  openManager();
  // Vitest runs a function returned from beforeEach after the test.
  return () => vi.useRealTimers();
});

function openManager(): void {
  scope?.close();
  scope = new Scope();
  const player = {
    resolveDownloadSource: ({ thirdPartId }: { thirdPartId: string | null }) =>
      resolve(thirdPartId),
  };
  manager = new DownloadManager({ host, repository: store.repository, player }, scope);
}

const tell = (number: number, change: Partial<DownloadChange>) =>
  host.emit('host.downloads/changes', { path: fileOf(number), received: 2, total: 4, ...change });
const states = () =>
  manager.downloads.map(({ task }) => [task.episodeNumber, task.status, task.error]);
const said = (count: number) => vi.waitFor(() => expect(calls).toHaveLength(count));
const { waiting, downloading, completed, failed, paused } = DownloadStatus;

test('two run at once, the next follows, and the player finds what is there', async () => {
  await manager.enqueue(episodes);
  await said(2);
  expect(calls).toEqual([
    `start ${fileOf(1)} http://115/11.mkv?link=1`,
    `start ${fileOf(2)} http://115/12.mkv?link=2`,
  ]);
  tell(1, { state: 'running' });
  expect(manager.downloads[0]?.share).toBe(0.5);
  tell(1, { state: 'done', received: 4 });
  await said(3);
  expect(states()).toEqual([
    [1, completed, null],
    [2, downloading, null],
    [3, downloading, null],
  ]);
  const found = await store.repository.findCompletedDownloadTask({
    ...{ mediaPath: season.path, scraperType: '115', connectionId: null, thirdPartId: '11' },
  });
  expect(found).toMatchObject({ localPath: fileOf(1), totalBytes: 4 });

  // Asked for again, only what is not there any more is fetched again.
  host.fileContents.set(fileOf(1), new Uint8Array(4));
  await manager.enqueue(episodes);
  expect(manager.downloads).toHaveLength(3);
  expect(states()[0]).toEqual([1, completed, null]);
  host.fileContents.clear();
  // Episodes 2 and 3 hold both places, so the first has to wait in line.
  await manager.enqueue(episodes);
  expect(states()[0]).toEqual([1, waiting, null]);
});

test('each try asks for a fresh address; who waits too long for a network gives up', async () => {
  await manager.enqueue(episodes.slice(0, 1));
  await said(1);
  tell(1, { state: 'failed', error: 'refused' });
  expect(states()).toEqual([[1, downloading, '网络异常，等待重试']]);
  // The first failure in a row makes the pause 1000 * 2 ** 1 milliseconds.
  await vi.advanceTimersByTimeAsync(2000);
  await said(2);
  expect(calls[1]).toBe(`start ${fileOf(1)} http://115/11.mkv?link=2`);

  // With no network the try after the pause is left out, so the failure count stays at 2 however
  // long this lasts.
  host.networkKinds = ['none'];
  resolve = () => Promise.reject(new SourceError('unreachable', 'x'));
  tell(1, { state: 'failed', error: 'unreachable' });
  await vi.advanceTimersByTimeAsync(600_000);
  expect(states()).toEqual([[1, downloading, '网络异常，等待重试']]);
  host.networkKinds = ['wifi'];
  host.emit('host.network/changes', ['wifi']);
  // The return of the network starts a try at once; failures 3, 4 and 5 are followed by pauses of
  // 8, 16 and 32 seconds, and the sixth ends it.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(states()).toEqual([[1, failed, '网络异常，下载失败']]);
});

test('a source that refuses is told once, and the list says why', async () => {
  dialogHost.toasts = [];
  resolve = () => Promise.reject(new SourceError('signedOut', '未找到登录信息'));
  await manager.enqueue(episodes);
  await vi.waitFor(() => expect(states().map(([, status]) => status)).toEqual([3, 3, 3]));
  // The first failure resets the flag that somebody is waiting, so the other two stay silent.
  expect(dialogHost.toasts.map(({ text }) => text)).toEqual(['未找到登录信息']);
  resolve = async () => null;
  manager.resume(manager.downloads.slice(2));
  await vi.waitFor(() => expect(states()[2]).toEqual([3, failed, '无法获取下载地址']));
});

test('what goes on by itself waits for a source that is connected later', async () => {
  await manager.enqueue(episodes.slice(0, 1));
  await said(1);
  const address = resolve;
  resolve = () => Promise.reject(new SourceError('missing', '该连接已被删除'));
  openManager();
  // Nobody has asked this manager for anything, so the refusal is noted for retryRefused.
  await manager.ensureInitialized();
  await vi.waitFor(() => expect(states()).toEqual([[1, failed, '该连接已被删除']]));
  resolve = address;
  manager.retryRefused();
  await said(2);
  expect(states()).toEqual([[1, downloading, null]]);
});

test('a paused download starts nothing, however late its address comes', async () => {
  let answer = (_: MediaDownloadSource) => {};
  resolve = () => new Promise((late) => (answer = late));
  await manager.enqueue(episodes.slice(0, 1));
  const { downloads } = manager;
  // No place on the phone has been chosen yet, so there is nothing to stop at the host; pausing
  // cancels the work that awaits the address.
  manager.pause(downloads);
  answer({ url: 'http://115/late.mkv', headers: {} });
  await vi.advanceTimersByTimeAsync(1000);
  expect([calls, states()]).toEqual([[], [[1, paused, null]]]);

  resolve = async () => ({ url: 'http://115/a.mkv', headers: {} });
  manager.resume(downloads);
  await said(1);
  manager.pause(downloads);
  // A late report is ignored once the download has lost its place among the running ones.
  tell(1, { state: 'running' });
  expect([calls[1], states()]).toEqual([`stop ${fileOf(1)}`, [[1, paused, null]]]);
  await manager.remove(downloads);
  expect([calls[2], manager.downloads]).toEqual([`remove ${fileOf(1)}`, []]);
  expect(await store.repository.getAllDownloadTasks()).toEqual([]);
});

test('they belong to their owner, whose login may have ended, until he logs out', async () => {
  await manager.enqueue(episodes);
  const listed = async () => {
    openManager();
    await manager.ensureInitialized();
    return manager.downloads.length;
  };
  await store.repository.deleteToken();
  expect(await listed()).toBe(0);
  await dataOwner.claim({ userId: '7', userName: null }, store.repository);
  expect(await listed()).toBe(3);
  await dataOwner.leave();
  // Once the owner has left, that alone decides, and the new token is not even looked at.
  await store.repository.saveToken('of somebody', 'else', 1);
  expect(await listed()).toBe(0);
});

test('the next start finds what has become of the downloads, and goes on', async () => {
  await manager.enqueue(episodes);
  await said(2);
  openManager();
  // The first was finished meanwhile, the host still fetches the second.
  host.fileContents.set(fileOf(1), new Uint8Array(4));
  running = [fileOf(2)];
  // Both calls get the same promise, so the downloads are read and started once.
  await Promise.all([manager.ensureInitialized(), manager.ensureInitialized()]);
  await said(3);
  expect(calls[2]).toMatch(`start ${fileOf(3)}`);
  expect(states()[0]).toEqual([1, completed, null]);
  tell(2, { state: 'done', received: 4 });
  expect(states()[1]).toEqual([2, completed, null]);

  // The host was started anew while the app was open.
  running = [fileOf(2)];
  // One check, after 15 seconds, finds the third neither transferred nor on the phone and starts
  // it again.
  await vi.advanceTimersByTimeAsync(20_000);
  await said(4);
  expect(calls[3]).toMatch(`start ${fileOf(3)}`);

  await stopDownloads(host);
  expect(calls[4]).toBe(`stop ${fileOf(2)}`);
});
