/*
 * Runs `readSubtitle` over small files in several encodings and formats and compares the cues it
 * returns: sorted by start, in milliseconds and without marks. A last test covers a file that
 * yields no cue.
 */
import { expect, test } from 'vitest';
import { readSubtitle } from './subtitle-text';

/**
 * Covers Windows line ends, a slanted line, two lines in one cue and fractions of one digit as
 * well as three.
 */
const srt =
  '1\r\n00:00:01,500 --> 00:00:03,000\r\n<i>你好</i>\r\n第二行\r\n\r\n2\r\n01:00:00,0 --> 01:00:01,0\r\n再见\r\n';
/**
 * The first two bytes are the byte order mark of little-endian UTF-16.
 */
const utf16 = new Uint8Array([
  0xff,
  0xfe,
  ...new Uint8Array(new Uint16Array([...srt].map((it) => it.charCodeAt(0))).buffer),
]);
/**
 * Each run of signs beyond ASCII becomes the one GBK pair for 你, so 你好 and 第二行 both read as 你
 * below.
 */
const gbk = new Uint8Array(
  [...srt.replace(/[^\0-\x7f]+/g, '#')].flatMap((it) =>
    it === '#' ? [0xc4, 0xe3] : it.charCodeAt(0),
  ),
);
const bytes = (text: string) => new TextEncoder().encode(text);

const first = { from: 1500, to: 3000 };
const last = { from: 3_600_000, to: 3_601_000 };

test.each([
  [
    'SRT',
    bytes(srt),
    [
      { ...first, text: '你好\n第二行' },
      { ...last, text: '再见' },
    ],
  ],
  [
    'UTF-16',
    utf16,
    [
      { ...first, text: '你好\n第二行' },
      { ...last, text: '再见' },
    ],
  ],
  [
    'GBK',
    gbk,
    [
      { ...first, text: '你\n你' },
      { ...last, text: '你' },
    ],
  ],
  [
    'WebVTT, without hours and empty lines',
    bytes('WEBVTT\n\n00:01.500 --> 00:03.000 align:start\nA\n00:04.000 --> 00:05.000\n\n'),
    [{ ...first, text: 'A' }],
  ],
  [
    'ASS, out of order, with marks, commas and a drawing',
    bytes(
      '[V4+ Styles]\nFormat: Name, Fontname\n[Events]\nFormat: Layer, Start, End, Style, Text\n' +
        'Dialogue: 0,1:00:00.00,1:00:01.00,D,再见\n' +
        'Dialogue: 0,0:00:01.50,0:00:03.00,D,{\\an8}一,\\N二\n' +
        'Dialogue: 0,0:00:01.50,0:00:03.00,D,{\\p1}m 0 0 l 9 9\n',
    ),
    [
      { ...first, text: '一,\n二' },
      { ...last, text: '再见' },
    ],
  ],
])('reads %s', (_, file, cues) => {
  expect(readSubtitle(file)).toEqual(cues);
});

test('says so when a file holds no words', () => {
  // Without a "Dialogue:" line the text is read as timed blocks, and without an arrow there is no
  // block, so the list of cues stays empty.
  expect(() => readSubtitle(bytes('{1}{2}x'))).toThrow('这个字幕文件无法显示');
});
