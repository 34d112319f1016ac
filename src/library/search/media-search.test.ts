/*
 * Runs searchMediaAdvanced over a few small titles and checks what is found, in which order and
 * where. A result is written as path, first and last position, so 'p6 0-4' spans five characters.
 */
import { expect, test } from 'vitest';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { searchMediaAdvanced } from './media-search';

/**
 * p1 and p7 differ only in score, which decides their order. p6 has the 9 of p7 but a wider span
 * for 'lldq' (0, 1, 2, 4), so it comes after both.
 */
const rows = [
  { path: 'p1', name: '流浪地球', voteAverage: 7 },
  { path: 'p2', name: '重庆森林', voteAverage: 8 },
  { path: 'p3', name: 'Lone Star Wars' },
  { path: 'p4', name: '', title: 'abcdef' },
  { path: 'p5', name: 'a-b-c' },
  { path: 'p6', name: '流浪大地球', voteAverage: 9 },
  { path: 'p7', name: '流浪地球', voteAverage: 9 },
  { path: 'p8' },
].map((row) => ScraperMediaEntity.create(row));

test.each([
  ['  ', []],
  ['lldq', ['p7 0-3', 'p1 0-3', 'p6 0-4']],
  ['cqs', ['p2 0-2']],
  ['zq', ['p2 0-1']],
  ['abc', ['p4 0-2', 'p5 0-4']],
  ['ACE', ['p4 0-4']],
  ['star wars', ['p3 5-13']],
  ['地球', ['p7 2-3', 'p1 2-3', 'p6 3-4']],
  ['没有', []],
])('"%s" finds %j', async (keyword, expected) => {
  const found = await searchMediaAdvanced(rows, keyword);
  expect(
    found.map(({ media, positions }) => `${media.path} ${positions[0]}-${positions.at(-1)}`),
  ).toEqual(expected);
});
