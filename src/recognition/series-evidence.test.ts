/*
 * Pins each piece of evidence for or against a series by itself: marks in a single name, words in
 * a folder path, years, dates and numbers across a list. The tests that return steps go through
 * runSteps, which hands back their final value. Many rows come in near pairs that differ in one
 * detail, and that detail is the rule being held.
 */
import { expect, test } from 'vitest';
import { runSteps } from '../base/steps';
import {
  dateShare,
  hasConsecutiveNumbers,
  hasMovieCharacteristics,
  hasStrongSeriesPattern,
  isMovieYearFiles,
  isSeriesNaming,
  isTVSeriesEpisode,
  isTVSeriesFolder,
} from './series-evidence';

// 'Show E05' counts while 'ShowE05' does not: the mark has to stand apart from the title. Years
// and resolutions are no episode numbers.
test.each([
  ['Friends.S01E05.mkv', true],
  ['第3集.mkv', true],
  ['三集.mkv', true],
  ['Show 第十二话.mkv', true],
  ['Show 第5期.mkv', true],
  ['Show.EP05.mkv', true],
  ['Show E05.mkv', true],
  ['Show Season 2.mkv', true],
  ['Show.S2.05.mkv', true],
  ['Show.S01.D02.mkv', true],
  ['Show 12e3.mkv', true],
  ['', false],
  ['Avatar.mkv', false],
  ['Movie.2019.1080p.mkv', false],
  ['The Martian 2015 1080p.mkv', false],
  ['1917.mkv', false],
  ['Show 3x05.mkv', false],
  ['ShowE05.mkv', false],
  // The tag filter takes "ISO" out of "Episode".
  ['Episode 5.mkv', false],
  ['Episode5.mkv', false],
  ['Episode.5.mkv', false],
])('%s alone is an episode: %s', (name, isEpisode) => {
  expect(isTVSeriesEpisode(name, () => {})).toBe(isEpisode);
});

// Both calls write to the same array, so two lines in all also prove that the empty name logs
// nothing.
test('the log shows a name before and after cleaning', () => {
  const lines: string[] = [];
  isTVSeriesEpisode('', (line) => lines.push(line));
  isTVSeriesEpisode('Show.S01E02.1080p.mkv', (line) => lines.push(line));
  expect(lines).toEqual(['检查文件名: Show.S01E02.1080p.mkv', '过滤无用标签后: Show.S01E02']);
});

// 's1e2' counts, but 's02e', with no digit after the e, does not.
test.each([
  ['/media/美剧/Lost', true],
  ['/media/TV Series/x', true],
  ['/media/Showtime', true],
  ['/media/Alpha Season 1', true],
  ['/media/Alpha 第2季', true],
  ['/media/Alpha 第 二 部', true],
  ['/media/Alpha 3集', true],
  ['/media/Alpha S1.05', true],
  ['/media/Alpha s1e2', true],
  ['', false],
  ['/media/Alpha', false],
  ['/media/Alpha s02e', false],
])('the folder %s speaks of series: %s', (path, isSeries) => {
  expect(isTVSeriesFolder(path)).toBe(isSeries);
});

// A year shared by two names, or missing from one, is enough to refuse. 1899 and 2100 lie just
// outside the years that count.
test.each([
  [['Iron Man 2008.mkv', 'Thor 2011.mkv', 'Avengers 2012.mkv'], true],
  [['A.2001.mkv', 'B.2002.mkv'], true],
  [['Show 2019 E01.mkv', 'Show 2019 E02.mkv', 'Show 2019 E03.mkv'], false],
  [['A 2001.mkv', 'B 2002.mkv', 'C 2002.mkv'], false],
  [['A 2001.mkv', 'B.mkv'], false],
  [['A2001.mkv', 'B2002.mkv'], false],
  [['A 1899.mkv', 'B 2100.mkv'], false],
  [[], false],
])('%j are films of several years: %s', (names, areFilms) => {
  expect(isMovieYearFiles(names)).toBe(areFilms);
});

// One name with such a word speaks for the whole list, in capitals or not.
test.each([
  [['Trip.1.BluRay.mkv'], true],
  [['Trip.1.mkv', 'a MOVIE.mkv'], true],
  [['Trip.1.mkv'], false],
])('%j hold a word for films: %s', (names, areFilms) => {
  expect(hasMovieCharacteristics(names)).toBe(areFilms);
});

// toBe compares exactly, so an empty list has to give 0 and not the NaN of 0 / 0.
test.each([
  [['2024.01.05', '2024-01-12', 'x'], 2 / 3],
  [['2024年1月5日', '2024年1月12日'], 1],
  [['240105 a', '240112 b'], 1],
  [[], 0],
])('the share of dates in %j is %d', (names, share) => {
  expect(runSteps(dateShare(names))).toBe(share);
});

// Two numbered names of three are too few, four of five are enough. The numbers must differ by
// value, so 1 and 01 are the same.
test.each([
  [['S01E01', 'S01E01'], false],
  [['Show 第一集', 'Show 第二集'], true],
  [['a 1', 'b 2', 'c'], false],
  [['a 1', 'b 2', 'c 3', 'd 4', 'e'], true],
  [['a 1', 'b 1'], false],
  [['a 1', 'b 01'], false],
])('%j are numbered as episodes are: %s', (names, isSeries) => {
  expect(runSteps(isSeriesNaming(names))).toBe(isSeries);
});

// Two marked names of three do not suffice here either.
test.each([
  [['Friends.S01E01', 'Friends.S01E02', 'Friends 3'], false],
  [['a 段1', 'b 段2'], true],
  [['Show S1', 'Show S2'], true],
  [[], false],
])('%j are surely a series: %s', (names, isSeries) => {
  expect(runSteps(hasStrongSeriesPattern(names))).toBe(isSeries);
});

// A range in a single name gives two numbers, so '12-13' follows by itself, while 1, 3 and 5 leave
// gaps. 1000 and 1001 do not count although they are neighbours.
test.each([
  [['Show 01', 'Show 02'], true],
  [['Show 12-13'], true],
  [['Show 1-3', 'Show 5'], false],
  [['Show 1000', 'Show 1001'], false],
  [['A', 'B'], false],
])('%j hold numbers that follow one another: %s', (names, follow) => {
  expect(runSteps(hasConsecutiveNumbers(names))).toBe(follow);
});
