/*
 * Tests how FileExplorerCubit moves through folders, adds pages and keeps an order, against a
 * made-up source that records its questions. Before each test the root is already listed, so the
 * first question belongs to that. With isSlow set, a test answers the questions itself and so
 * decides which listing arrives first.
 */
import { beforeEach, expect, test } from 'vitest';
import { Scope } from '../base/scope';
import { setHost } from '../host/current';
import { MemoryHost } from '../host/memory-host';
import { MadeUpSource } from '../sources/testing/made-up-source';
import { FileExplorerCubit } from './file-explorer-cubit';

let host: MemoryHost;
let source: MadeUpSource;
let cubit: FileExplorerCubit;

beforeEach(async () => {
  host = new MemoryHost();
  // A new host for each test, put in place before the cubit is made, so nothing kept in it passes
  // from one test to the next.
  setHost(host);
  source = new MadeUpSource({
    folders: {
      '': ['Films/', 'Series/', 'a.mkv'],
      Films: ['Old/', 'b.mkv'],
      'Films/Old': ['c.mkv'],
      Series: ['d.mkv', 'e.mkv', 'f.mkv'],
    },
    pageSize: 3,
  });
  cubit = new FileExplorerCubit(source, '', new Scope());
  await cubit.loadFiles();
});

const shown = () => [cubit.path.map((step) => step.name).join('/'), names()];
const names = () => cubit.files.map((entry) => entry.name).join(' ');
/**
 * Lets pending promise callbacks run first, as setImmediate comes after them.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

test('path and entries change together, and only for the last navigation', async () => {
  source.isSlow = true;
  void cubit.enterDirectory('Films');
  void cubit.enterDirectory('Films'); // a double tap
  void cubit.enterDirectory('Series');
  await settle();
  // Drops the root's listing from beforeEach. The double tap must not ask twice, so exactly two
  // questions remain.
  const [films, series, ...others] = source.questions.slice(1);
  expect(others).toEqual([]);
  expect(shown()).toEqual(['', 'Films Series a.mkv']);
  expect([films, series].map((asked) => asked!.request.signal!.aborted)).toEqual([true, false]);

  // The newer folder is answered first, then the one given up, whose late entries must not replace
  // it.
  await series!.answer();
  await settle();
  await films!.answer();
  await settle();
  expect(shown()).toEqual(['Series', 'd.mkv e.mkv f.mkv']);
});

test('a folder that cannot be entered leaves everything as it was', async () => {
  source.failure = new Error('gone');
  await cubit.enterDirectory('Films');
  expect(shown()).toEqual(['', 'Films Series a.mkv']);
  expect(cubit.error?.message).toBe('gone');
  expect(cubit.isLoading).toBe(false);

  source.failure = null;
  await cubit.enterDirectory('Films');
  expect(shown()).toEqual(['Films', 'Old b.mkv']);
  expect(cubit.error).toBeNull();
});

test('the way back leads one step up from where the user is heading', async () => {
  await cubit.enterDirectory('Films');
  await cubit.enterDirectory('Films/Old');
  await cubit.goBack();
  expect(shown()).toEqual(['Films', 'Old b.mkv']);

  source.isSlow = true;
  void cubit.enterDirectory('Films/Old');
  await settle();
  // Awaited while the source is slow and before anything is answered, so the step back has to end
  // without a new listing.
  await cubit.goBack(); // out of the folder that is still loading
  await source.questions.at(-1)!.answer();
  expect(shown()).toEqual(['Films', 'Old b.mkv']);
  expect(cubit.isLoading).toBe(false);

  source.isSlow = false;
  await cubit.enterDirectory('Films/Old');
  // Index 0 is the root, two steps up at once.
  await cubit.backDirectory(0);
  expect(shown()).toEqual(['', 'Films Series a.mkv']);
  expect(cubit.canGoBack).toBe(false);
});

test('pages are added until the last one; one that was lost can be asked for again', async () => {
  // Seven entries at three to a page: abc, def, g. The lost call adds nothing, so two more calls
  // are needed after it.
  source.folders['Films/Old'] = [...'abcdefg'];
  await cubit.enterDirectory('Films');
  await cubit.enterDirectory('Films/Old');
  source.failure = new Error('lost');
  expect(await cubit.loadMore()).toBe(false);
  expect([names(), cubit.hasLostPage]).toEqual(['a b c', true]);
  source.failure = null;
  await cubit.loadMore();
  await cubit.loadMore();
  expect([names(), cubit.hasMore]).toEqual(['a b c d e f g', false]);

  await cubit.loadFiles();
  source.isSlow = true;
  // The folder is left while its next page is on the way; that page must not end up among the
  // entries of Films.
  void cubit.loadMore();
  void cubit.goBack();
  await settle();
  for (const question of source.questions.slice(-2)) await question.answer();
  await settle();
  expect(shown()).toEqual(['Films', 'Old b.mkv']);
});

test('the choice of an order is kept for the next visit', async () => {
  await cubit.enterDirectory('Series');
  await cubit.setSort({ field: 'name', order: 'desc' });
  expect(names()).toBe('f.mkv e.mkv d.mkv');

  const next = new FileExplorerCubit(source, '', new Scope());
  await next.loadFiles();
  expect(next.sort).toEqual({ field: 'name', order: 'desc' });
  expect(source.questions.at(-1)!.request.sort).toEqual(next.sort);
});

test('sources that ask for it show a folder again as it was left', async () => {
  const drive = new MadeUpSource({ folders: source.folders, can: { keepFolders: true } });
  const kept = new FileExplorerCubit(drive, '', new Scope());
  await kept.loadFiles();
  await kept.enterDirectory('Films');
  await kept.goBack();
  expect(kept.files).toHaveLength(3);
  // Root and Films were asked for once each; the way back used what was kept.
  expect(drive.questions).toHaveLength(2);
});
