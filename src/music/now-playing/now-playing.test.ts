/*
 * Pins down how lyrics get their times, which line belongs to a position, and how the probe's
 * report is split and summed up. The functions are pure, so each test compares plain input with
 * plain output.
 */
import { expect, test } from 'vitest';
import { readMediaReport, summaryOf } from './media-report';
import { lineAt, timedLyrics } from './timed-lyrics';

const times = (lyrics: string, duration = 0) =>
  timedLyrics(lyrics, duration).map(({ time }) => time);

test('lyrics without times are spread over the song', () => {
  // Of unknown length, three lines take 4000 ms each; the empty line is not counted.
  expect(times('一\r\n二\r\n\r\n三')).toEqual([0, 4000, 8000]);
  expect(times('一\n二\n三\n四', 60_000)).toEqual([0, 15_000, 30_000, 45_000]);
  const hundred = times(Array.from({ length: 100 }, (_, i) => `行${i}`).join('\n'), 120_000);
  expect(hundred.slice(79, 82)).toEqual([118_500, 119_999, 119_999]);
  expect(timedLyrics(' \n\n', 0)).toEqual([]);
});

test('times are read in all their forms, and what is said about the song is left out', () => {
  // The third line is sung twice, and its second time has a colon before the fraction: 9.25
  // seconds. The line without a time takes that last one, and the tag without text yields no line.
  const lyrics = '[ar:某人]\n[00:05.5]二\n[00:01][00:09:25]一\n没有时间\n[01:00.123]';
  expect(timedLyrics(lyrics, 1)).toEqual([
    { text: '一', time: 1000 },
    { text: '二', time: 5500 },
    { text: '一', time: 9250 },
    { text: '没有时间', time: 9250 },
  ]);
  const lines = timedLyrics('[00:01]a\n[00:03]b', 0);
  // Before the first line it is the first, a line begins exactly at its time, and the last one
  // stays.
  expect([0, 1000, 2999, 3000, 9000].map((at) => lineAt(lines, at))).toEqual([0, 0, 0, 1, 1]);
});

const report = `General
Format : FLAC
:坏
Title: 早:晚
Empty:
Bit rate : 900 kb/s
Overall bit rate : 1 411 kb/s

Audio
Format : PCM
Sampling rate : 44.1 kHz`;

test('the report of the probe: its lines, and a summary of the first values', () => {
  // The order in the report decides, not the order of the keys asked for: "Bit rate" stands first
  // and wins.
  expect(summaryOf(report)).toBe('FLAC | 900 kb/s | 44.1 kHz');
  expect(summaryOf('什么也没有')).toBe('');
  // A colon at the very start makes a heading, and only the first colon splits a line.
  expect(readMediaReport(report).slice(0, 5)).toEqual([
    { heading: 'General', key: '', value: '' },
    { heading: null, key: 'Format', value: 'FLAC' },
    { heading: ':坏', key: '', value: '' },
    { heading: null, key: 'Title', value: '早:晚' },
    { heading: null, key: 'Empty', value: '' },
  ]);
});
