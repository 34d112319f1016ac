/*
 * Pins the season read from a folder or file name: 0 for specials, null for none. Some rows take
 * the quick path on the raw name, others the cleaned name and the ordered patterns.
 */
import { expect, test } from 'vitest';
import { SeasonRecognitionService } from './season-recognition-service';

// 'Season 123' gives 12 because the group takes two digits at most, and '第十十季' gives 20 as 10 +
// 10.
test.each([
  ['', null],
  // Specials are season 0
  ['Specials', 0],
  ['SPECIALS', 0],
  ['OVA', 0],
  ['[OVA]', 0],
  ['The.OAD.mkv', 0],
  ['Show.SP.mkv', 0],
  ['Show SP01.mkv', 0],
  ['特别篇', 0],
  ['《特别篇》', 0],
  ['Season 2 Specials', 0],
  // The keyword has to stand free
  ['Spider.mkv', null],
  ['Show_SP01.mkv', null],
  ['进击的巨人特别篇.mkv', null],
  ['Nova Show OVA', 0],
  // Written seasons
  ['Season 2', 2],
  ['Season2', 2],
  ['season 03', 3],
  ['Season.3', 3],
  ['S03', 3],
  ['S00', 0],
  ['S1E5', 1],
  ['Friends.S01E05.1080p.mkv', 1],
  ['Mars1.mkv', 1],
  ['Season 123', 12],
  ['02', 2],
  ['12', 12],
  ['123', null],
  ['Show 2 - 01.mkv', null],
  // Chinese seasons
  ['第2季', 2],
  ['2季', 2],
  ['第 2 季', null],
  ['第一季', 1],
  ['第十季', 10],
  ['第十一季', 11],
  ['第十二季', 12],
  ['第十十季', 20],
  ['第二十季', null],
  ['十季', null],
  ['第三季 1080P 国语', 3],
])('%s is of season %s', (name, season) => {
  expect(SeasonRecognitionService.extractSeasonNumber(name)).toBe(season);
});
