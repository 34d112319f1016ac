/*
 * Checks how names map to kinds and icons, and how sizes and dates are worded. One table row
 * serves the icon and the three kind tests together, so a name that counts as two kinds would
 * fail.
 */
import { expect, test } from 'vitest';
import { FileUtils } from './file-utils';

test.each([
  ['Movie.MKV', 'video'],
  ['/a/b/c.TS', 'video'],
  ['mkv', 'video'],
  ['song.FLAC', 'audio'],
  ['cover.HEIC', 'image'],
  ['archive.tar.gz', 'text'],
  ['/a.mp4/readme', 'text'],
])('%s is a file of kind %s', (name, kind) => {
  expect(FileUtils.getFileAssetIcon(name, false)).toBe(`assets/images/icon_file_${kind}.png`);
  // Rows of kind "text" must be refused by all three tests.
  expect(FileUtils.isVideoFile(name)).toBe(kind === 'video');
  expect(FileUtils.isAudioFile(name)).toBe(kind === 'audio');
  expect(FileUtils.isImageFile(name)).toBe(kind === 'image');
});

test('a folder keeps its icon whatever its name ends in', () => {
  expect(FileUtils.getFileAssetIcon('x.mkv', true)).toBe('assets/images/icon_file_folder.png');
});

test.each([
  [-1, '-1 B'],
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1280, '1.3 KB'],
  [1048575, '1024.0 KB'],
  [1048576, '1.0 MB'],
  [1073741824, '1.0 GB'],
  [5 * 2 ** 40, '5120.0 GB'],
])('%d bytes read %s', (bytes, text) => {
  expect(FileUtils.formatFileSize(bytes)).toBe(text);
});

test('the caption of a file holds size and date, that of a folder the date alone', () => {
  // Months count from 0, so 2 is March; the 59 seconds appear in neither format.
  const date = new Date(2024, 2, 7, 9, 5, 59);
  // 1,572,864 bytes, which is 1.5 MB.
  const size = 1.5 * 2 ** 20;
  expect(FileUtils.generateFileTips(size, false, date, false)).toBe('1.5 MB • 2024-03-07');
  expect(FileUtils.generateFileTips(size, false, date, true, { separator: '|' })).toBe(
    '1.5 MB | 2024/03/07 09:05',
  );
  expect(FileUtils.generateFileTips(size, true, date, true)).toBe('2024/03/07 09:05');
});
