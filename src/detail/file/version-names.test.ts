/*
 * Checks the labels read from film file names, and when getMovieVersionName shows them instead of
 * the file names.
 */
import { expect, test } from 'vitest';
import { extractMovieVersionLabel, getMovieVersionName } from './version-names';

// A resolution must not touch another digit, so "21080p" fails while "4Kremux" passes. Codecs must
// not touch letters or digits, so "hevc10" fails. Of two languages, the one listed first in the
// code wins.
test.each([
  ['Film.2160p.x265.mkv', '4K · H265'],
  ['Film.1080i.mkv', '1080P'],
  ['Film.21080p.mkv', ''],
  ['Film.4Kremux.mkv', '4K'],
  ['Film.720p.mkv', ''],
  ['Film.h 265.mkv', 'H265'],
  ['Film.H_265.mkv', 'H265'],
  ['Film.hevc10.mkv', ''],
  ['Film.x264.DTS.Atmos.mkv', 'H264 · DTS · 杜比'],
  ['Film.Cantonese.Mandarin.mkv', '粤语版'],
  ['电影.8K.普通话.TrueHD.mkv', '8K · 国语版 · 杜比'],
])('%s is labelled "%s"', (name, label) => {
  expect(extractMovieVersionLabel(name)).toBe(label);
});

const names = (...files: string[]) => {
  const versions = files.map((name) => ({ path: `local:///films/${name}`, name: null }));
  return versions.map((version) => getMovieVersionName(version, versions));
};

test('labels are shown only where each version has one and they differ', () => {
  expect(names('Film.2160p.x265.mkv')).toEqual(['Film.2160p.x265.mkv']);
  expect(names('A.2160p.x265.mkv', 'A.1080p.x264.mkv')).toEqual(['4K · H265', '1080P · H264']);
  expect(names('A.1080p.国语.mkv', 'A.1080p.mkv')).toEqual(['1080P · 国语版', '1080P']);
  expect(names('A.1080p.mkv', 'B.1080p.mkv')).toEqual(['A.1080p.mkv', 'B.1080p.mkv']);
  expect(names('A.4k.mkv', 'A.mkv')).toEqual(['A.4k.mkv', 'A.mkv']);
  // Two equal labels do not bring back the file names, as long as a third one differs.
  expect(names('A.4k.mkv', 'B.4k.mkv', 'A.1080p.mkv')).toEqual(['4K', '4K', '1080P']);
});

test('a version without a path goes by its name', () => {
  const versions = [
    { path: '', name: 'A.4k.mkv' },
    { path: 'local:///A.1080p.mkv', name: null },
  ];
  // With an empty path the name stands in for the file name, so both versions get a label.
  expect(versions.map((one) => getMovieVersionName(one, versions))).toEqual(['4K', '1080P']);
});
