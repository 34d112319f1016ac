/*
 * Checks the history texts by a table of values, each row giving both the text and the share, and
 * the age text at the edges of its units.
 */
import { expect, test } from 'vitest';
import { ageText, progressText, watchedShare } from './history-texts';

const nothing = {
  watchProgress: null,
  watchDuration: null,
  totalDuration: null,
  episode: null,
  episodeName: null,
};

// 30 of 90 is cut to 33%, not rounded. The last row clamps a progress of 7 to 1.
test.each([
  [{ watchDuration: 30, totalDuration: 90 }, null, '已看33%', 1 / 3],
  [{ watchDuration: 30, totalDuration: 0 }, null, '已看0%', 0],
  [
    { watchDuration: 30, totalDuration: 60, episode: 2, episodeName: '潮' },
    1,
    '第1季第2集 潮 已看50%',
    0.5,
  ],
  [{ episode: 3, episodeName: '风', watchProgress: 0.25 }, 0, '第3集 风', 0.25],
  [{ watchProgress: 7 }, 2, '', 1],
])('%j: season %s is told as "%s"', (values, season, text, share) => {
  const history = { ...nothing, ...values };
  expect(progressText(history, { season })).toBe(text);
  expect(watchedShare(history)).toBeCloseTo(share);
});

test('how long ago', () => {
  // Each pair lies one second before and exactly on a threshold.
  const ages = [59, 60, 3599, 3600, 86_399, 86_400].map((seconds) => ageText(0, seconds * 1000));
  expect(ages).toEqual(['刚刚', '1分钟前', '59分钟前', '1小时前', '23小时前', '1天前']);
});
