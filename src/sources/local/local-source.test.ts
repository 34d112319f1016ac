/*
 * Runs the local source against files held in memory, set up anew for each test. The tests cover
 * the order of a browsed folder, the different judgement of found and chosen files, and the error
 * for a folder that has gone.
 */
import { beforeEach, expect, test } from 'vitest';
import { type Files, HostError } from '../../host/host';
import { MemoryHost } from '../../host/memory-host';
import type { ListRequest } from '../source-driver';
import { LocalSource } from './local-source';

const browse: ListRequest = { purpose: 'browse', sort: null, mark: null };
const root = { connectionId: '', thirdPartId: null };
let files: Files;
let source: LocalSource;

beforeEach(() => {
  // The names mix upper and lower case, a subfolder, an extension that only one of the two video
  // rules takes, and a file named 'ts' without any dot.
  const names = ['b.mkv', 'z/x.mp4', 'A.mkv', 'clip.M2TS', 'ts', 'song.flac'];
  files = new MemoryHost({
    files: Object.fromEntries(names.map((name) => [`/storage/${name}`, '1234'])),
  }).files;
  source = new LocalSource(files);
});

test('lists the storage with folders first, then by name without regard to case', async () => {
  const { entries } = await source.list(root, browse);
  expect(entries.map((entry) => entry.name)).toEqual([
    'z',
    'A.mkv',
    'b.mkv',
    'clip.M2TS',
    'song.flac',
    'ts',
  ]);
  const inside = await source.list(
    { connectionId: '', thirdPartId: entries[0]!.thirdPartId },
    browse,
  );
  expect(inside.entries.map((entry) => entry.id)).toEqual(['/storage/z/x.mp4']);
});

test('what a list plays and what a scan takes are not quite the same files', async () => {
  const { entries } = await source.list(root, browse);
  const names = (accept: (entry: (typeof entries)[number]) => boolean) =>
    entries.filter(accept).map((entry) => entry.name);
  expect(names((entry) => entry.isVideo)).toEqual(['A.mkv', 'b.mkv', 'clip.M2TS']);
  expect(names((entry) => source.scan.isVideo(entry, 'found'))).toContain('clip.M2TS');
  // 'm2ts' is not among the chosen extensions, so the clip drops out. 'ts' has no dot, so its
  // whole name is taken as the extension and it comes in.
  expect(names((entry) => source.scan.isVideo(entry, 'chosen'))).toEqual(['A.mkv', 'b.mkv', 'ts']);
});

test('a folder that has gone is named as the reason', async () => {
  // The source holds this same object, so replacing its `list` takes effect although the source is
  // already built.
  files.list = () => Promise.reject(new HostError('missing'));
  await expect(source.list(root, browse)).rejects.toMatchObject({
    kind: 'missing',
    message: '目录不存在',
  });
});
