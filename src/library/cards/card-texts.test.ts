/*
 * Checks the texts of library cards: title and subtitle by kind of media, the file name that
 * stands in for a picture, and the cutting of a title into highlighted runs.
 */
import { expect, test } from 'vitest';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { cardTitle, getMediaName, unknownFileName } from '../../database/library/title-names';
import { buildHighlightSpans, cardSubtitle } from './card-texts';

const row = (values: Partial<ScraperMediaEntity>) =>
  ScraperMediaEntity.create({ path: 'local:///film.mkv', ...values });

// A film without a releaseDate takes its year from firstAirDate, as in the second row. Zero
// seasons are not announced, so that series shows 2020 instead.
test.each<[Partial<ScraperMediaEntity>, title: string, subtitle: string]>([
  [{ mediaType: 'movie', name: '', title: '长夜', releaseDate: '2019-04-01' }, '长夜', '2019'],
  [{ mediaType: 'movie', name: '长夜', firstAirDate: '2018-01-01' }, '长夜', '2018'],
  [{ mediaType: 'tv', name: '山河', totalSeasons: 2, firstAirDate: '2020-02-02' }, '山河', '共2季'],
  [{ mediaType: 'tv', name: '山河', totalSeasons: 0, firstAirDate: '2020-02-02' }, '山河', '2020'],
  [{ mediaType: 'unkown', name: '山河' }, 'local:///film.mkv', ''],
  [{ mediaType: 'unknown' }, 'local:///film.mkv', ''],
])('%j is called %s, %s', (values, title, subtitle) => {
  expect(cardTitle(row(values))).toBe(title);
  expect(cardSubtitle(row(values))).toBe(subtitle);
});

test('where a file has neither match nor picture, its name stands in their place', () => {
  const unknown = { path: 'samba://c1/相机/VID_1.mp4', mediaType: 'unknown' };
  expect([getMediaName(row(unknown)), unknownFileName(row(unknown))]).toEqual([
    'VID_1.mp4',
    'VID_1.mp4',
  ]);
  // A poster address or a matched title is enough on its own to drop the file name.
  expect(unknownFileName(row({ ...unknown, posterSrc: 'http://a/b.jpg' }))).toBeUndefined();
  expect(unknownFileName(row({ mediaType: 'movie', mediaId: 7 }))).toBeUndefined();
});

test('found characters stand out in runs', () => {
  // The base style is empty, so a colour is found on highlighted runs alone and the brackets show
  // where they are.
  const runs = (positions: number[]) =>
    buildHighlightSpans('ABCD', positions, {}, 'red').map(({ text, style }) =>
      style.color ? `[${text}]` : text,
    );
  expect(runs([0, 1, 1])).toEqual(['[AB]', 'CD']);
  expect(runs([1, 3])).toEqual(['A', '[B]', 'C', '[D]']);
  // Position 4 is already past the end of ABCD, whose last is 3. With nothing valid left, the text
  // comes back whole.
  expect(runs([4, 9, -1])).toEqual(['ABCD']);
  expect(runs([])).toEqual(['ABCD']);
});
