/*
 * Pins down the texts of the detail page: date, episode count, plot, ratings, roles, file lines
 * and durations. The cases centre on the difference between a value that is missing, which falls
 * back to the library row, and one that is present but empty, which does not.
 */
import { expect, test } from 'vitest';
import { mediaActor, mediaDetailInfo, mediaRatingData } from '../backend/media-details';
import { formatDuration } from '../base/duration-text';
import { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import {
  getDateStr,
  getEpisodeCountStr,
  getFileLines,
  getOverview,
  getRatingItems,
  getRole,
} from './detail-texts';

const row = (values: Partial<ScraperMediaEntity>) =>
  ScraperMediaEntity.create({ path: '115://film.mkv', ...values });
const film = row({ mediaType: 'movie', releaseDate: '2019-01-02', overview: '一段往事' });
const series = row({ mediaType: 'tv', firstAirDate: '2020-03-04', season: 2 });

test('an empty date of the backend counts, a missing one does not', () => {
  expect(getDateStr(film, null)).toBe('2019-01-02 上映');
  // The empty string is not nullish, so it hides the 2019 date of the row and then reads as
  // unknown.
  expect(getDateStr(film, mediaDetailInfo({ release_date: '' }))).toBe('上映时间：未知');
  // A series ignores release_date and looks for a first air date, which here comes from the row.
  expect(getDateStr(series, mediaDetailInfo({ release_date: '1999-01-01' }))).toBe(
    '2020-03-04 上映',
  );
});

test('a series counts the episodes of its season', () => {
  const detail = mediaDetailInfo({ seasons: [{ season_number: 2, episode_count: 10 }] });
  const count = (found: number | null, season: number) =>
    getEpisodeCountStr(series, detail, { found, season });
  // Season 2 is in the detail with 10 episodes, so both numbers show. Season 1 is not, so only the
  // found count is left, and nothing at all when that is null.
  expect(count(8, 2)).toBe('共10集（找到8集）');
  expect(count(8, 1)).toBe('共8集');
  expect([count(null, 2), count(null, 1)]).toEqual(['共10集', '']);
  expect(getEpisodeCountStr(film, detail, { found: 3, season: 2 })).toBe('共1集');
});

test('the plot stands behind the title as the backend writes it', () => {
  expect(getOverview(film, null)).toBe(' : 一段往事');
  expect(getOverview(film, mediaDetailInfo({ title: '旧城', name: 'x', overview: '' }))).toBe(
    '旧城 : ',
  );
  expect(getOverview(series, null)).toBe('');
});

test('ratings show on the scale of their site, and only where there are any', () => {
  const items = getRatingItems(mediaRatingData({ fanqie: 87.6, douban: 8, tmbd: 0 }));
  // 87.6 is rounded to a whole percentage, 8 gets one decimal, and the rating of 0 is left out.
  expect(items.map(({ value }) => value)).toEqual(['88%', '8.0']);
  expect(getRatingItems(null)).toEqual([]);
});

test.each([
  [{ character: '林冲', job: 'Director' }, '饰演：林冲'],
  [{ character: '', job: 'Director' }, '导演'],
  [{ job: 'Writer' }, '演员'],
])('%j is shown as %s', (person, role) => {
  expect(getRole(mediaActor(person))).toBe(role);
});

test('a path is taken apart at either slash', () => {
  const lines = (path: string) => getFileLines(row({ path, thirdPartId: '7' }));
  expect(lines('local:///movies\\film.mkv')).toEqual([
    '文件名: film.mkv',
    '路径: local:///movies',
    'id: 7',
  ]);
  // With no slash there is no folder to name, so the id is dropped as well.
  expect(lines('film.mkv')).toEqual(['路径: film.mkv']);
  expect(lines('')).toEqual([]);
});

// Parts of a second are cut off, not rounded: 3545.999 seconds are 59 minutes and 5 seconds. Hours
// appear only once there is one.
test.each([
  [null, ''],
  [0, '0:00'],
  [3_545_999, '59:05'],
  [3_723_000, '1:02:03'],
  [36_000_000, '10:00:00'],
])('%s milliseconds are written %s', (milliseconds, text) => {
  expect(formatDuration(milliseconds)).toBe(text);
});
