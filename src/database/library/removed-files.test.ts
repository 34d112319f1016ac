/*
 * Checks which files `RemovedFiles` keeps out after removals and choices made here or on another
 * device. Every test writes marks through the public methods and then puts a list of keys to the
 * reader by `keptOut`. The order of the calls matters, because later marks replace or refine
 * earlier ones.
 */
import { beforeEach, expect, test } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { RemovedFiles } from './removed-files';

beforeEach(() => setHost(new MemoryHost()));

const keptOut = async (...keys: string[]) => {
  // A reader answers from the marks as they were when it was made, so each call fetches a new one.
  const isRemoved = await RemovedFiles.reader('video');
  return keys.filter(isRemoved);
};

test('what was removed stays out until it is chosen again', async () => {
  // Both changes start at once, and neither may overwrite the other's marks.
  await Promise.all([
    RemovedFiles.remember('video', ['local://a/film.mkv', 'local://a/series']),
    RemovedFiles.remember('video', ['nas://c/old/'], { withContents: true }),
  ]);
  const all = [
    'local://a/film.mkv',
    'local://a/film.mkv2',
    'local://a/series',
    'local://a/series/other.mkv',
    'nas://c/old',
    'nas://c/old/x/y.mkv',
    'nas://c/older/y.mkv',
  ];
  expect(await keptOut(...all)).toEqual([all[0], all[2], all[4], all[5]]);
  expect((await RemovedFiles.reader('music'))(all[0]!)).toBe(false);

  // One folder of a removed one is wanted after all, and then one of its files not.
  await RemovedFiles.choose('video', ['local://a', 'nas://c/old/x']);
  await RemovedFiles.remember('video', ['nas://c/old/x/z.mkv']);
  const inside = ['nas://c/old/x/y.mkv', 'nas://c/old/x/z.mkv', 'nas://c/old/w.mkv'];
  expect(await keptOut(...all, ...inside)).toEqual([all[4], inside[1], inside[2]]);

  await RemovedFiles.forget('video');
  expect(await keptOut(...all)).toEqual([]);
});

/**
 * The files expected to open: in a new folder, directly in 'f', and in 'f/a'; or the last alone.
 */
const [WHOLE, A_ALONE] = [['f/new/n.mkv', 'f/n.mkv', 'f/a/n.mkv'], ['f/a/n.mkv']];

test.each([
  ['films of a tracked folder open all of it', ['f'], ['f/a/a.mkv', 'f/b/b.mkv'], WHOLE],
  ['so does a series', ['f'], ['f/a'], WHOLE],
  ['one film may have been chosen alone', ['f'], ['f/a/a.mkv'], A_ALONE],
  ['a tracked folder inside was chosen alone', ['f', 'f/a'], ['f/a/a.mkv', 'f/a/x'], A_ALONE],
  ['no more opens than was removed', [''], ['f/a/a.mkv', 'f/b'], WHOLE],
  ['where no folder is tracked, each opens its own', [], ['f/a/a.mkv', 'f/b/b.mkv'], A_ALONE],
  ['and none the folders beside it', [], ['f/a.mkv'], ['f/n.mkv']],
])('of what the server lists again, %s', async (_, tracked, listed, open) => {
  const keys = (names: readonly string[]) => names.map((name) => `nas://top/${name}`);
  const everywhere = { withContents: true, isEverywhere: true };
  await RemovedFiles.remember('video', keys(['f', 'g']), everywhere);
  // Noted after its folder, and open in none of the cases: a file's own mark counts before that of
  // any folder.
  await RemovedFiles.remember('video', keys(['f/a/alone.mkv']), { isEverywhere: true });
  await RemovedFiles.chosenElsewhere('video', async () => keys(listed), new Set(keys(tracked)));
  const files = keys([...WHOLE, 'f/a/alone.mkv', 'g/n.mkv']);
  const removed = await keptOut(...files, ...keys(listed));
  expect(files.filter((file) => !removed.includes(file))).toEqual(keys(open));
  // Listed keys were asked for as well. The count fits only if none of them is still kept out.
  expect(removed).toHaveLength(files.length - open.length);
});

test('a film that was removed alone stays out when its folder is heard of late and chosen again', async () => {
  await RemovedFiles.remove('video', ['nas://f/alone.mkv'], {}, async () => true);
  const late = { withContents: true, isEverywhere: true };
  // Removing a folder with its contents clears the marks inside it; `remember` puts back those of
  // files removed alone, which this test depends on.
  await RemovedFiles.remember('video', ['nas://f'], late);
  const listed = async () => ['nas://f/a.mkv', 'nas://f/x/b.mkv'];
  await RemovedFiles.chosenElsewhere('video', listed, new Set(['nas://f']));
  expect(await keptOut('nas://f/alone.mkv', 'nas://f/new.mkv')).toEqual(['nas://f/alone.mkv']);
});
