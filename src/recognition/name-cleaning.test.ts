/*
 * Pins the exact text that the three name filters leave over, oddities included, since callers
 * decide on series by it. The first table holds names on which all three agree, the second those
 * where a leading number or an episode total parts them. The last tests the number filter alone,
 * extension still on.
 */
import { expect, test } from 'vitest';
import {
  filterEpisodeUselessTags,
  filterSingleFileUselessTags,
  filterStartNumber,
  filterUselessTags,
} from './name-cleaning';

// In 'Show 共 12.5 GB' the space before GB defeats the size patterns; the audio-layout pattern then
// takes 2.5 out of 12.5 and leaves 1.
test.each([
  ['', ''],
  ['Show.S01E02.1080p.WEB-DL.x264.mkv', 'Show.S01E02'],
  ['Show (共8.5GB).mkv', 'Show'],
  ['Show 1.5G.mkv', 'Show'],
  ['Show.1.5GB.mkv', 'Show'],
  ['Movie (2.35T).mkv', 'Movie'],
  ['Show {tmdb-12345}.mkv', 'Show'],
  ['Show 23.976fps.mkv', 'Show'],
  ['Show Part2.mkv', 'Show'],
  ['Show 5.1 DTS-HDMA.mkv', 'Show'],
  ['Show.2019.mkv', 'Show'],
  ['[]Show【】.mkv', 'Show'],
  ['Show [国语中字].mkv', 'Show'],
  ['Show 8.5gb.mkv', 'Show 8.5gb'],
  ['Show 共 12.5 GB.mkv', 'Show 共 1 GB'],
  ['Show Vol.3.mkv', 'Show .3'],
  ['The Outsiders.mkv', 'The Ouiders'],
  ['David.mp4', 'Dd'],
  ['01. Episode Name.mkv', '01. Epde Name'],
  ['Show_01_.mkv', 'Show_01'],
  ['1080p.mkv', ''],
  ['.mkv', ''],
])('%s cleans to %s for every question', (name, cleaned) => {
  expect(filterUselessTags(name)).toBe(cleaned);
  expect(filterEpisodeUselessTags(name)).toBe(cleaned);
  expect(filterSingleFileUselessTags(name)).toBe(cleaned);
});

test.each([
  ['[全24集] Show 4K.mkv', 'Show', 'Show', '全24集] Show'],
  ['01 Friends.mkv', 'Friends', '01 Friends', '01 Friends'],
])('%s cleans differently for each question', (name, folder, episode, single) => {
  expect(filterUselessTags(name)).toBe(folder);
  expect(filterEpisodeUselessTags(name)).toBe(episode);
  expect(filterSingleFileUselessTags(name)).toBe(single);
});

// A four-digit number goes even before Chinese text, while a shorter one stays there.
test.each([
  ['01.mkv', '01.mkv'],
  ['01-12.mkv', '01-12.mkv'],
  ['01 第一集.mkv', '01 第一集.mkv'],
  ['01 BBC Earth.mkv', '01 BBC Earth.mkv'],
  ['05 1080p.mkv', '05 1080p.mkv'],
  ['01. Episode Name.mkv', '01. Episode Name.mkv'],
  ['01 Friends.MKV', '01 Friends.MKV'],
  ['01 Friends.mkv', 'Friends.mkv'],
  ['2019 Show.mkv', 'Show.mkv'],
  ['2019 老友记.mkv', '老友记.mkv'],
])('the leading number of %s: %s', (name, rest) => {
  expect(filterStartNumber(name)).toBe(rest);
});
