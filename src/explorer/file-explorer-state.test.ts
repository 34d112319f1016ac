/*
 * Runs the state of the browsing page against a made-up source, a database in memory and
 * hand-written services, without rendering anything. Before a test the shared recorders, the event
 * bus and the database are made anew; `open` then builds a state on top of them and waits for its
 * first listing. From there a test ticks, taps and confirms as the page would, and compares
 * toasts, recorded calls and database rows. The fakes write to the module-level arrays, so these
 * have to be fresh before `open` is called.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AppEventBus, ScraperMediaDeletedEvent, ScraperMediaUpdatedEvent } from '../app/events';
import { Scope } from '../base/scope';
import { createVideoCollections } from '../collections/kinds';
import { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';
import { RemovedFiles } from '../database/library/removed-files';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import { ScraperMusicEntity } from '../database/music/scraper-music-entity';
import {
  type MemoryDatabase,
  openMemoryDatabase,
  silentMirror,
} from '../database/testing/open-memory-database';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import type { BrowseArgs } from '../routes/routes';
import type { ScanRequest } from '../scanner/scan-request';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { dialogHost } from '../ui/dialogs/dialog-host';
import type { ExplorerServices } from './explorer-services';
import { FileExplorerState } from './file-explorer-state';
import { startScan } from './scan-start';

/**
 * `a.mkv` stands in both folders on purpose: a tick that remembered the name alone would show up
 * in the wrong one.
 */
const folders = {
  '': ['Films/', 'a.mkv', 'song.mp3', '.hidden.mkv'],
  Films: ['a.mkv', 'b.mkv'],
};
let memory: MemoryDatabase;
let events: AppEventBus;
let scans: ScanRequest[];
let tracked: string[];
let reported: unknown[];

beforeEach(async () => {
  setHost(new MemoryHost());
  [scans, tracked, reported] = [[], [], []];
  events = new AppEventBus();
  // `push` returns the new length, so one expression records the arguments and answers true.
  const deleteScraperResults = async (...sent: unknown[]) => reported.push(sent) > 0;
  const mirror = { ...silentMirror, deleteScraperResults };
  // `fire` looks up `events` when it is called, so what the database fires reaches the bus of the
  // running test.
  memory = await openMemoryDatabase({ mirror, fire: (event) => events.fire(event) });
  // The dialog host is shared by the whole module; a toast left by an earlier test would otherwise
  // be read as this one's.
  dialogHost.toasts = [];
});
afterEach(() => void vi.restoreAllMocks());

async function open(args: Partial<BrowseArgs>, source = new MadeUpSource({ folders })) {
  const collections = {
    code: 200,
    msg: null,
    success: true,
    data: [{ collectionId: 5, name: 'Best' }],
  };
  const answer = <T>(data: T) => Promise.resolve({ data, response: {} as never });
  // Listing and adding both speak of id 5, the `collectionId` that the scan is later expected to
  // carry.
  const added = { ...collections, data: { id: 5 } };
  const backend = {
    getCollectionList: () => answer(collections),
    addCollection: () => answer(added),
  };
  const services = {
    library: memory.repository,
    events,
    collections: { video: createVideoCollections(backend as never) },
    trackers: {
      // A folder in the first one has an empty `folderPath`, hence `/Films` with its leading
      // slash.
      trackFolder: async (folder: { folderPath: string; folderName: string }) =>
        tracked.push(`${folder.folderPath}/${folder.folderName}`) > 0,
      reportUserTrackedFolders: async () => {},
      cleanupOrphanedTrackers: async () => {},
    },
    news: { hear: async () => {} },
    scanner: { startScraping: async (request: ScanRequest) => void scans.push(request) },
    player: { play: vi.fn(), playWithHeader: vi.fn(), playScraperMedia: vi.fn() },
  };
  // `args` is spread last, so a test names just what differs from plain browsing of videos.
  const given = { isScraper: false, isdelete: false, contentType: 'video', ...args } as const;
  const context = { scope: new Scope(), close: vi.fn(), onBack: vi.fn() };
  // The cast silences the type check: a service that is left out here fails when it is used, not
  // when this compiles.
  const answers = services as unknown as ExplorerServices;
  const state = new FileExplorerState(source, 'c1', given, answers, context);
  // The constructor starts the listing without waiting for it. A folder without any visible entry
  // would never pass this line.
  await vi.waitFor(() => expect(state.entries).not.toEqual([]));
  // `player` is handed out separately because it keeps its mock type, which `mock.calls` needs.
  return { state, services: answers, player: services.player };
}

const names = (state: FileExplorerState) => state.entries.map((entry) => entry.name);

test('hides dot files, and in a music list everything but folders and songs', async () => {
  expect(names((await open({})).state)).toEqual(['Films', 'a.mkv', 'song.mp3']);
  expect(names((await open({ contentType: 'music' })).state)).toEqual(['Films', 'song.mp3']);
});

test('a scan takes the ticked entries of this folder, once', async () => {
  const source = new MadeUpSource({ folders, idsAreNames: true, can: { trackFolders: true } });
  const { state } = await open({ isScraper: true }, source);
  state.toggle(state.entries[1]!); // a.mkv, not the one in the folder
  await state.cubit.enterDirectory('Films');
  // `isSelected` asks about the folder on the screen, so the namesake in `Films` must come out
  // unticked.
  expect(names(state).filter((_, index) => state.isSelected(state.entries[index]!))).toEqual([]);
  // One entry is still ticked, but in the folder above. `confirm` filters the entries shown here,
  // finds none and stops at the toast.
  await state.confirm();
  expect([dialogHost.toast?.text, scans]).toEqual(['请选择要整理的文件', []]);

  await state.cubit.goBack();
  state.toggle(state.entries[0]!);
  // The tick on `a.mkv` has outlived the way down and back; with `Films` that makes two.
  expect(state.title).toBe('已选择 2 项');
  await state.collections.add('Best');
  // The first call sets its flag before it first waits, so the second one, made in the same turn,
  // returns at once.
  await Promise.all([state.confirm(), state.confirm()]);
  expect(scans).toMatchObject([
    { basePath: '', connectionId: 'c1', collectionId: 5, contentType: 'video' },
  ]);
  // List order, not the order of ticking: `a.mkv` was ticked first.
  expect(scans[0]!.entries.map((entry) => entry.name)).toEqual(['Films', 'a.mkv']);
  expect(await memory.repository.getUnfinishedScraperTasks()).toHaveLength(2);
  expect(tracked).toEqual(['/Films']);
});

test('a scan that cannot be noted down is not started', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { state } = await open({ isScraper: true });
  state.toggleAll();
  vi.spyOn(memory.repository, 'saveScraperTasks').mockRejectedValue(new Error('disk full'));
  // The rejected save must end in a toast; an error let through by `confirm` would fail the test
  // here.
  await state.confirm();
  expect([dialogHost.toast?.text, scans]).toEqual(['保存任务信息失败', []]);
});

test('a music scan of films alone asks for music', async () => {
  const { services, state } = await open({});
  const entries = state.entries.filter((entry) => entry.isVideo);
  // `startScan` is called directly, since a music list would not show the films to tick.
  const place = { source: state.source, connectionId: '', basePath: '', collectionId: null };
  expect(await startScan(services, { ...place, entries, contentType: 'music' })).toBe(false);
  expect([dialogHost.toast?.text, scans]).toEqual(['请选择音乐文件或文件夹', []]);
});

test('removal takes a folder with its content out of the library and tells the backend', async () => {
  // `Films 2` begins with the same letters as `Films`; matching by bare prefix would remove it,
  // too.
  const keys = ['made-up://c1/Films/a.mkv', 'made-up://c1/Films 2/a.mkv'];
  const rows = keys.map((path) => ScraperMediaEntity.create({ path, scraperType: 'made-up' }));
  await memory.repository.saveScraperMediaEntityList(rows);
  const can = { reportRemovals: true } as const;
  const source = new MadeUpSource({ folders, can, hasConnections: true });
  const { state } = await open({ isdelete: true }, source);
  const deleted = vi.fn();
  events.on(ScraperMediaDeletedEvent, deleted);
  state.toggleAll();
  await state.confirm();
  // Nothing of the others was in it.
  expect(dialogHost.toast?.text).toBe('已从媒体库中移出 1 项');
  expect(dialogHost.layers).toEqual([]);
  expect(await memory.repository.getScraperMediaByPath(keys[0]!)).toBeNull();
  expect(await memory.repository.getScraperMediaByPath(keys[1]!)).not.toBeNull();
  expect(deleted).toHaveBeenCalledTimes(1);
  // All three chosen keys are reported, although the library knew something under just one of
  // them.
  const chosen = ['Films', 'a.mkv', 'song.mp3'].map((name) => `made-up://c1/${name}`);
  expect(reported).toMatchObject([['made-up', 'c1', chosen, 'pathDelete']]);
});

test('removal from the music library takes the songs, on this phone, and leaves the films', async () => {
  const { repository } = memory;
  const keyOf = (path: string) => `made-up://c1/${path}`;
  const film = ScraperMediaEntity.create({ path: keyOf('Films/a.mkv'), scraperType: 'made-up' });
  await repository.saveScraperMediaEntityList([film]);
  const songs = ['Films/a.mp3', 'Films/CD/b.mp3', 'song.mp3', 'Films 2/a.mp3'].map(keyOf);
  await repository.insertScraperMusicList(songs.map((path) => ScraperMusicEntity.create({ path })));
  // Both abilities are switched on so that the empty lists at the end prove that the music branch
  // ignores them.
  const can = { reportRemovals: true, tidyTrackers: true } as const;
  const source = new MadeUpSource({ folders, can, hasConnections: true });
  const { state, services } = await open({ isdelete: true, contentType: 'music' }, source);
  const tidied = vi.spyOn(services.trackers, 'cleanupOrphanedTrackers');
  state.toggleAll();
  await state.confirm();
  // Three songs go, one of them two folders deep, while the toast counts chosen entries: `Films`
  // and `song.mp3` make 2.
  expect(await repository.getAllScraperMusic(-1)).toMatchObject([{ path: songs[3] }]);
  expect(songs.map(await RemovedFiles.reader('music'))).toEqual([true, true, true, false]);
  expect([state.confirmLabel, dialogHost.toast?.text]).toEqual([
    '移出音乐库',
    '已从媒体库中移出 2 项',
  ]);
  expect(await repository.getScraperMediaByPath(film.path)).toEqual(film);
  expect([reported, tidied.mock.calls]).toEqual([[], []]);
});

test('rows tell what the library knows, and again when it has changed', async () => {
  const { state } = await open({});
  const caption = (index: number) => state.captions.of(state.keyOf(state.entries[index]!));
  // Until the prefix is known no visible rows are handed to the captions, and `keyOf` would build
  // keys without it.
  await vi.waitFor(() => expect(state.prefix).toBe('made-up://'));
  state.showRows(0, 2);
  await vi.waitFor(() => expect(caption(1)).toEqual({ organised: false, watched: '' }));

  const path = 'made-up://a.mkv';
  await memory.repository.saveScraperMediaEntityList([ScraperMediaEntity.create({ path })]);
  // Season 0 is worded as a special, and 40 of 100 gives the 40%.
  const watch = { watchDuration: 40, totalDuration: 100, season: 0, episode: 3, watchedAt: 1 };
  await memory.repository.saveScraperMediaHistory(
    ScraperMediaHistoryEntity.create({ mediaPath: path, ...watch }),
  );
  events.fire(new ScraperMediaUpdatedEvent());
  await vi.waitFor(() =>
    expect(caption(1)).toEqual({ organised: true, watched: '特别篇 第3集 · 已看 40%' }),
  );
  expect(caption(0).organised).toBe(false);
});

test('a tapped video plays at the address and with the headers of its source', async () => {
  const { state, player } = await open({});
  state.tap(state.entries[1]!);
  state.tap(state.entries[1]!); // a double tap
  await vi.waitFor(() => expect(player.playWithHeader).toHaveBeenCalled());
  // Comparing the whole list of calls also proves that the second tap opened no second player.
  expect(player.playWithHeader.mock.calls).toEqual([['made-up-file://a.mkv', { 'X-Test': '1' }]]);
});
