/*
 * Checks how library rows are grouped into seasons and versions, how seasons that were only seen
 * are added, and how seasons and episodes are named. Most cases turn on the odd inputs: copies,
 * missing or negative season numbers, single files and specials.
 */
import { expect, test } from 'vitest';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { getEpisodeLabel, getEpisodeName } from './episode-texts';
import { firstSeason, getSeasonName, planSeasons, withSeenSeasons } from './seasons';

const row = (path: string, season: number | null, values: Partial<ScraperMediaEntity> = {}) =>
  ScraperMediaEntity.create({
    path,
    season,
    thirdPartId: path,
    mediaType: 'tv',
    mediaId: 7,
    ...values,
  });
const first = row('b/1', 1);

/**
 * Reduces the plan to season numbers and paths, so that the order of both is compared too.
 */
const paths = (rows: ScraperMediaEntity[], opened = first) =>
  [...planSeasons(opened, rows)].map(([season, versions]) => [
    season,
    versions.map(({ path }) => path),
  ]);

test('each folder is a version of its season; what is there twice counts once', () => {
  const server = { scraperType: 'samba', thirdPartId: '/show' };
  const rows = [
    row('b/0', 0),
    first,
    row('a/1', 1),
    row('c/1', 1, { thirdPartId: 'b/1' }),
    row('d/2', 2, { ...server, connectionId: 'one' }),
    row('e/2', 2, { ...server, connectionId: 'two' }),
    row('f/2', 2, { thirdPartId: null }),
    row('g/2', 2, { thirdPartId: null }),
    row('none', null),
    row('odd', -1),
  ];
  // c/1 has the file id of b/1 and goes as a copy. d/2 and e/2 share an id but lie on different
  // connections, so both stay, as do the two rows without an id. Rows with a null or negative
  // season are left out, and versions are sorted by path.
  expect(paths(rows)).toEqual([
    [0, ['b/0']],
    [1, ['a/1', 'b/1']],
    [2, ['d/2', 'e/2', 'f/2', 'g/2']],
  ]);
  expect(firstSeason(planSeasons(first, rows))).toBe(1);
  // Season 0 is chosen only when it is the only one.
  expect(firstSeason(planSeasons(first, [rows[0]!]))).toBe(0);
});

test('a single file is a season only where no folder is, the opened one first', () => {
  const opened = row('b.mkv', 3);
  // Season 1 has a folder, so 1.mkv is ignored. In season 3 the opened b.mkv wins over a.mkv,
  // although it comes later in the list.
  expect(paths([first, row('1.mkv', 1), row('a.mkv', 3), opened], opened)).toEqual([
    [1, ['b/1']],
    [3, ['b.mkv']],
  ]);
});

test('without any season the opened row is one', () => {
  // The opened row has no season number and is placed in season 1.
  expect(paths([row('a', null)], row('a', null))).toEqual([[1, ['a']]]);
  expect(paths([], row('a', 4))).toEqual([[4, ['a']]]);
});

test('a season that was only seen lies in the folder in which it was seen', () => {
  const seasons = planSeasons(first, [first, row('b/3', 3)]);
  const seen = (...numbers: number[]) => numbers.map((number) => ({ number, folder: first }));
  // Both seasons are there already, so the very same map must come back, not an equal copy.
  expect(withSeenSeasons(seasons, seen(1, 3))).toBe(seasons);
  const more = withSeenSeasons(seasons, seen(3, 2, 2));
  expect([...more.keys()]).toEqual([1, 2, 3]);
  // Season 2 was seen twice but gets one row, made from the folder in which it was seen. Its id is
  // 7 * 1000 + 2.
  expect(more.get(2)).toMatchObject([
    { path: 'b/1', thirdPartId: 'b/1', season: 2, seasonId: 7002, seasonName: '第2季' },
  ]);
});

test.each([
  [0, '第0季', '特别篇'],
  [0, null, '特别篇'],
  [null, '', '第1季'],
  [2, '最终季', '最终季'],
])('season %s named %s is called %s', (season, seasonName, text) => {
  expect(getSeasonName({ season, seasonName })).toBe(text);
});

test.each([
  [3, '第3集 重逢', '第3集 重逢'],
  [3, '重逢', '第3集 重逢'],
  [3, null, '第3集'],
  [0, '花絮', '花絮'],
  [null, null, ''],
])('episode %s named %s is called %s', (episodeNumber, name, text) => {
  expect(getEpisodeName({ episodeNumber, name })).toBe(text);
});

test('the grid numbers episodes', () => {
  // The null number falls back to its position: index 2 becomes 3 and is padded to 03.
  const labels = [7, 120, null].map((episodeNumber, index) =>
    getEpisodeLabel({ episodeNumber, name: null }, index),
  );
  expect(labels).toEqual(['07', '120', '03']);
});
