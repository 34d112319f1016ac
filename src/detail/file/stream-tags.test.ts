/*
 * Checks which tags stream-tags makes from picture sizes, stream formats and file endings.
 */
import { expect, test } from 'vitest';
import { ZelMediaDetailInfo } from '../../database/library/zel-media-detail-info';
import { buildTags, fileTags } from './stream-tags';

const tags = (videos: object[], audios: object[] = []) =>
  buildTags(ZelMediaDetailInfo({ videos, audios }));

// One side is enough for a tag: 3840 × 1600 is 4K by its width, 1440 × 1080 is 1080P by its
// height. Both must still be whole numbers, so null or "1920 pixels" gives none.
test.each([
  ['3840', '1600', ['4K']],
  ['1920', '800', ['1080P']],
  ['1280', '720', []],
  ['7680', '4320', ['8K']],
  ['1440', '1080', ['1080P']],
  ['1920', null, []],
  ['1920 pixels', '1080', []],
])('a picture of %s × %s is tagged %j', (width, height, expected) => {
  expect(tags([{ width, height }])).toEqual(expected);
});

test('formats are named by the first field that is there, three tags at most', () => {
  expect(
    tags(
      [{ width: '3840', height: '2160', format: 'HEVC' }],
      [{ format: 'MLP FBA' }, { format: 'AAC' }],
    ),
  ).toEqual(['4K', 'H.265', 'Dolby TrueHD']);
  expect(
    tags([], [{ format: 'E-AC-3' }, { codecId: 'A_AC3' }, { formatString: 'DTS-HD MA' }]),
  ).toEqual(['Dolby Digital Plus', 'Dolby Digital', 'DTS-HD']);
  // An empty format still counts as there, so codecId is not read and the first video has no tag.
  // The two AVC streams share one.
  expect(tags([{ format: '', codecId: 'V_AV1' }, { format: 'AVC' }, { format: 'AVC' }])).toEqual([
    'H.264',
  ]);
  expect(buildTags(null)).toEqual([]);
});

test('four endings of file names are tags by themselves', () => {
  expect(['a.iso', 'a.ISO', 'a.Iso', 'a.strm', 'a.STRM', 'a.mkv'].map(fileTags)).toEqual([
    ['ISO'],
    ['ISO'],
    [],
    ['STRM'],
    ['STRM'],
    [],
  ]);
});
