import { expect, test } from 'vitest';
import { EpisodeSeasonParser } from './episode-season-parser';

test.each([
  ['', 0],
  ['Friends.S01E05.1080p.mkv', 5],
  ['S01E05E06.mkv', 5],
  ['Title S02.E03.mkv', 3],
  ['Title.S01-05.mp4', 5],
  ['Show S2 EP05.mkv', 5],
  ['Show Season 2 10.mkv', 10],
  ['Show 第2季 第10集.mkv', 10],
  ['第05集.mp4', 5],
  ['第5话.mp4', 5],
  ['Show 第一集.mkv', 0],
  ['07.mp4', 7],
  ['D12', 12],
  ['Show.E12.mkv', 12],
  ['[Episode05].mkv', 5],
  ['Ep.05.mkv', 5],
  ['Title - 1001 [abc].mkv', 1001],
  ['Show - 0123 [x].mkv', 123],
  ['Title [12].mkv', 12],
  ['Title 123 end.mkv', 123],
  ['Show 720 end.mkv', 720],
  ['Title 123.mkv', 0],
  ['Show 576p end.mkv', 0],
  ['Show [123] end.mkv', 0],
  ['Show 150 007.mkv', 0],
  ['Title 1080p 05.mkv', 5],
  ['Naruto OVA 2.mkv', 2],
  ['1-12.mkv', 1],
  ['Show 2 - 01.mkv', 2],
  ['Spider.mkv', 0],
  ['Show 12345 x.mp4', 0],
  ['Show EP0.mkv', 0],
  ['99999999999999999999999.mkv', 0],
])('%s is episode %d', (name, episode) => {
  expect(EpisodeSeasonParser.extractEpisodeNumber(name)).toBe(episode);
});

// Each entry is season and episode of the name at the same place.
test.each<[string[], number, [number, number][]]>([
  [[], 1, []],
  [['Show.S01E05.mkv'], 3, [[1, 5]]],
  [
    ['Show OVA 1.mkv', 'Show OVA 2.mkv'],
    1,
    [
      [0, 1],
      [0, 2],
    ],
  ],
  [
    ['Show 2 - 01.mkv', 'Show 2 - 02.mkv', 'Show 2 - 03.mkv'],
    3,
    [
      [3, 1],
      [3, 2],
      [3, 3],
    ],
  ],
  [
    ['Show (2) 05.mkv', 'Show (2) 06.mkv'],
    1,
    [
      [1, 5],
      [1, 6],
    ],
  ],
  [
    ['A 5.mkv', 'B 5.mkv'],
    1,
    [
      [1, 0],
      [1, 0],
    ],
  ],
  [
    ['Show.S01E01.mkv', 'Show.S01E02.mkv'],
    1,
    [
      [1, 1],
      [1, 2],
    ],
  ],
  [
    ['Show.S01E01.mkv', 'Show.S02E01.mkv'],
    1,
    [
      [1, 1],
      [1, 2],
    ],
  ],
  [
    ['S01.mkv', 'S02.mkv'],
    1,
    [
      [1, 0],
      [1, 0],
    ],
  ],
  [
    ['Movie.mkv', 'Other.mkv'],
    2,
    [
      [2, 0],
      [2, 0],
    ],
  ],
])('%j with season %d by default gives %j', (names, defaultSeason, expected) => {
  const entries = EpisodeSeasonParser.extractSeasonEpisodeFromFileName(names, defaultSeason);
  expect(entries).toEqual(expected.map(([season, episode]) => ({ season, episode })));
});
