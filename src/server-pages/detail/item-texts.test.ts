/*
 * Checks the texts written about an item, with one table row for each case. The first table pairs
 * a writing function with a sparse item and the exact result, and also covers helpers from the
 * history page and `watchedShare`. The second does the same for the names of versions.
 */
import { expect, test } from 'vitest';
import { EmbyItem } from '../../media-servers/emby-item';
import { MediaSource } from '../../media-servers/media-source';
import { timeText, titleOf } from '../history/server-history-texts';
import { watchedShare } from '../server-items';
import * as texts from './item-texts';

/**
 * Server times count in ticks of 100 nanoseconds, so ten million make a second.
 */
const SECOND = 10_000_000;
const MINUTE = 60 * SECOND;
/**
 * A fixed present keeps the relative times stable: 08:30 is an hour and a half before it and reads
 * "1小时前".
 */
const now = Date.parse('2026-03-02T10:00:00Z');
/**
 * A length of 100 minutes makes each minute one percent, so 37.9 minutes show as 37%, rounded
 * down. `more` is spread last and can replace the length, as the row with a null one does.
 */
const at = (position: number, more: object = {}) => ({
  RunTimeTicks: 100 * MINUTE,
  UserData: { PlaybackPositionTicks: position },
  ...more,
});

// Functions that need more than the item are wrapped in an arrow, which lets one test body serve
// all rows.
test.each<[write: (item: EmbyItem) => unknown, item: object, text: unknown]>([
  [texts.getRating, { CommunityRating: 7.44, OfficialRating: 'PG' }, '7.4'],
  [texts.getRating, { CommunityRating: 0, OfficialRating: 'PG' }, 'PG'],
  [texts.getRating, {}, '--'],
  [texts.getDateStr, { PremiereDate: '2019-05-01T00:00:00.0000000Z' }, '2019-05-01 上映'],
  [texts.formatRuntime, { RunTimeTicks: 135 * MINUTE }, '2小时15分钟'],
  [texts.formatRuntime, { MediaSources: [{ RunTimeTicks: 120 * MINUTE }] }, '2小时'],
  [texts.formatRuntime, { RunTimeTicks: 20 * SECOND }, ''],
  [texts.getProgressText, at(0), null],
  [texts.getProgressText, at(65 * MINUTE + 7 * SECOND, { Type: 'Movie' }), '已观看至：1:05:07'],
  [
    texts.getProgressText,
    at(1, { Type: 'Episode', ParentIndexNumber: 2, IndexNumber: 5 }),
    '已观看至：第2季 第5集',
  ],
  [({ RunTimeTicks }) => texts.formatRuntimeHHSS(RunTimeTicks), { RunTimeTicks: 20 * SECOND }, ''],
  [
    ({ RunTimeTicks }) => texts.formatRuntimeHHSS(RunTimeTicks),
    { RunTimeTicks: 45 * SECOND },
    '00:45',
  ],
  [
    ({ RunTimeTicks }) => texts.formatRuntimeHHSS(RunTimeTicks),
    { RunTimeTicks: 62 * MINUTE + 3 * SECOND },
    '01:02:03',
  ],
  [(item) => texts.isWatched(watchedShare(item), item), { UserData: { Played: true } }, true],
  [(item) => texts.isWatched(watchedShare(item), item), at(MINUTE), false],
  [watchedShare, at(MINUTE, { RunTimeTicks: null }), 0],
  [
    (item) => texts.getDisplayTitle(item, '雾港'),
    { Type: 'Episode', IndexNumber: 3 },
    '雾港 第03集',
  ],
  [
    (item) => texts.getDisplayTitle(item, null),
    { Type: 'Season', Name: 'S', ChildCount: 8 },
    'S · 8集',
  ],
  [titleOf, { Name: 'Pilot', Type: 'Episode', IndexNumber: 3 }, 'Pilot - 第3集'],
  [
    (item) => timeText(item, now),
    { UserData: { LastPlayedDate: '2026-03-02T08:30:00Z' } },
    '1小时前',
  ],
  [(item) => timeText(item, now), at(37.9 * MINUTE), '已经播放 37%'],
])('%o of %j', (write, item, text) => {
  expect(write(EmbyItem(item))).toBe(text);
});

// The rows follow the order of preference: name, then file name, then container with size, then
// the bare number. 2 ** 31 bytes over 2 ** 30 give "2.00 GB".
test.each([
  [{ Name: '4K', Path: '/a' }, '4K'],
  [{ Path: 'D:\\Films\\Movie.mkv' }, 'Movie.mkv'],
  [{ Size: 2 ** 31, Container: 'mkv' }, 'mkv (2.00 GB)'],
  [{}, '版本2'],
])('the second version %j is called "%s"', (source, name) => {
  // Index 1 is the second version, hence "版本2" for the empty source.
  expect(texts.getVersionName(MediaSource(source), 1)).toBe(name);
});
