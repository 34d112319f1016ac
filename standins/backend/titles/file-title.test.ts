/*
 * Runs readFileTitle over a table of paths and compares its result as one short line of text. Each
 * row holds the path, the media type passed along or null, and the expected text.
 */
import { expect, test } from 'vitest';
import { readFileTitle } from './file-title';

test.each([
  ['Big.Buck.Bunny.2008.1080p.BluRay.x264.mkv', null, 'movie Big Buck Bunny 2008'],
  ['movies/大雄兔 (2008) [4K]/大雄兔 Big Buck Bunny.mp4', null, 'movie 大雄兔 Big Buck Bunny'],
  ['115://电影/2012.2009.2160p.mkv', null, 'movie 2012 2009'],
  ['【字幕组】辛特尔.mkv', null, 'movie 辛特尔'],
  ['Show.Name.S02E05.720p.mkv', null, 'tv Show Name s2 e5'],
  ['samba://c1/Shows/雾港来信/第二季/03.mp4', 'tv', 'tv 雾港来信 s2 e3'],
  ['剧集/星轨食堂 第三季', null, 'tv 星轨食堂 s3'],
  ['剧集/星轨食堂/Season 2', null, 'tv 星轨食堂 s2'],
  ['剧集/星轨食堂 (2020)', null, 'tv 星轨食堂 2020 s1'],
  ['[Group] 山海邮局 - 07 [1080p].mkv', null, 'tv 山海邮局 s1 e7'],
  ['第七码头.第12集.mkv', null, 'tv 第七码头 s1 e12'],
  ['WALL·E.2008.m2ts', null, 'movie WALL·E 2008'],
  ['剧集/星轨食堂/Specials', null, 'tv 星轨食堂 s0'],
  ['剧集/星轨食堂/OVA/02.mkv', 'tv', 'tv 星轨食堂 s0 e2'],
  ['holiday_unknown.mp4', null, undefined],
  ['films/😀 - .mkv', null, undefined],
])('%s', (path, mediaType, expected) => {
  const title = readFileTitle(path, mediaType);
  const { type, name, year, season, episode } = title ?? {};
  // Season 0, the specials, must show up as s0, hence the test against null; other missing parts
  // are filtered out.
  const text = [type, name, year, season != null && `s${season}`, episode && `e${episode}`];
  // Where no title can be read the result has to be undefined, as null would not match.
  expect(title && text.filter(Boolean).join(' ')).toBe(expected);
});
