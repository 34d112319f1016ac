/*
 * Feeds folder paths and file names to the series decision and compares the answers with a fixed
 * table, then checks the name similarity on four small pairs. The functions themselves run
 * unmocked; only console.debug is silenced, because the decision logs its reason on each call.
 * Many neighbouring rows differ in one detail, so together they pin where an answer flips.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { calculateSimilarity } from './name-similarity';
import { TvSeriesNamingUtils } from './tv-series-naming-utils';

beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Several rows share this pair of marked episodes, so a different answer among them comes from the
 * folder alone: '/media/电影合集/' with its closing slash gives true, '/media/动作电影系列' gives false.
 */
const FRIENDS = ['Friends.S01E01.mkv', 'Friends.S01E02.mkv'];
const LECTURES = ['Lecture 01 Intro', 'Lecture 02 Sets', 'Lecture 03 Maps', 'Lecture 04 Logs'];

// Rows hold folder, names and expected answer, in the order of the placeholders in the title. The
// bare names 01 to 03 are no series but 01 to 04 are, while 1 to 3 without the zero already are; a
// shifted limit shows up in such pairs.
test.each([
  ['/media/Alpha', ['01.mkv'], false],
  // Folders that say they hold films; only the last segment counts
  ['/media/动作电影系列', FRIENDS, false],
  ['D:\\video\\电影合集', FRIENDS, false],
  ['/media/电影合集/', FRIENDS, true],
  ['/media/Alpha', ['Iron Man 2008.mkv', 'Thor 2011.mkv', 'Avengers 2012.mkv'], false],
  // Marked episodes
  ['/media/Alpha', [...FRIENDS, 'Friends.S01E03.mkv'], true],
  ['', [...FRIENDS, 'Friends.S01E03.mkv'], true],
  ['/media/Alpha', ['Friends.S01E01.BluRay.mkv', 'Friends.S01E02.BluRay.mkv'], true],
  ['/media/Alpha', ['Friends 第1集.mkv', 'Friends 第2集.mkv', 'Friends 第3集.mkv'], true],
  ['/media/Alpha', ['Ep01.mkv', 'Ep02.mkv', 'Ep03.mkv', 'Ep04.mkv', 'Ep05.mkv'], true],
  // Bare numbers
  ['/media/Alpha', ['1.mkv', '2.mkv', '3.mkv'], true],
  ['/media/Alpha', ['01.mkv', '02.mkv', '03.mkv'], false],
  ['/media/Alpha', ['01.mkv', '02.mkv', '03.mkv', '04.mkv'], true],
  // Numbered titles
  ['/media/Alpha', ['Trip 1.mkv', 'Trip 2.mkv', 'Trip 3.mkv', 'Trip 4.mkv'], true],
  ['/media/Alpha', ['Trip.1.BluRay.mkv', 'Trip.2.BluRay.mkv', 'Trip.3.BluRay.mkv'], false],
  ['/media/Alpha', ['Movie 1.mkv', 'Movie 2.mkv', 'Movie 3.mkv', 'Movie 4.mkv'], true],
  ['/media/Alpha', ['Movie 1.mkv', 'Movie 2.mkv', 'Movie 3.mkv'], false],
  ['/media/Alpha', LECTURES.map((name) => `${name}.mkv`), true],
  ['/media/Alpha', ['ab 1 x.mkv', 'ba 2 x.mkv', 'ab 3 x.mkv', 'ab 4 x.mkv'], false],
  ['/media/Alpha', ['ab 1 x.mkv', 'ba 2 x.mkv', 'ab 3 x.mkv', 'ab 4 x.mkv', 'ab 5 x.mkv'], true],
  // Nothing in common
  ['/media/Alpha', ['A.mkv', 'B.mkv', 'C.mkv'], false],
  ['/media/Alpha', ['Alien.mkv', 'Aliens.mkv'], false],
  // Dates, and folders that speak of series
  ['/media/Alpha', ['240105.mp4', '240112.mp4', '240119.mp4'], true],
  ['/media/综艺', ['240105.mp4', '240112.mp4', '240119.mp4'], false],
  ['/media/美剧/Lost', ['Lost 01.mkv', 'Lost 02.mkv'], true],
  ['/media/美剧/Lost', ['Pilot.mkv', 'Finale.mkv'], false],
  // Disc images
  ['/media/Alpha', ['Movie Disc1.iso', 'Movie Disc2.iso'], false],
  ['/media/Alpha', ['Disc1.iso', 'Disc2.iso', 'Disc3.iso', 'Disc4.iso'], true],
  ['/media/Alpha', ['Disc1.iso', 'Disc2.iso', 'Disc3.iso'], false],
])('%s with %j is a series: %s', (folder, names, isSeries) => {
  expect(TvSeriesNamingUtils.isTVSeriesNaming(folder, names)).toBe(isSeries);
});

// From 'flaw' to 'lawn' takes two edits, dropping f and adding n, over four letters: 1 - 2/4 =
// 0.5. Two empty texts score 0 although they are equal.
test.each([
  ['flaw', 'lawn', 0.5],
  ['', 'text', 0],
  ['', '', 0],
  ['same', 'same', 1],
])('the similarity of "%s" and "%s" is %d', (a, b, similarity) => {
  expect(calculateSimilarity(a, b)).toBe(similarity);
});
