import { beforeEach, expect, test } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { RemovedFiles } from './removed-files';

beforeEach(() => setHost(new MemoryHost()));

const keptOut = async (...keys: string[]) => {
  const isRemoved = await RemovedFiles.reader('video');
  return keys.filter(isRemoved);
};

test('what was removed stays out until it is chosen again', async () => {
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
