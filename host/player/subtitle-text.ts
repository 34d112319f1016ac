import { decodeText } from '../../src/base/old-text';
import { HostError } from '../../src/host/host';

/** Words on the picture; times are in milliseconds. */
export interface Cue {
  readonly from: number;
  readonly to: number;
  readonly text: string;
}

/** What a subtitle file says and when, whichever of the usual formats and encodings it has. */
export function readSubtitle(bytes: Uint8Array): Cue[] {
  const text = decodeText(bytes);
  const cues = /^\s*Dialogue:/im.test(text) ? readDialogues(text) : readTimedBlocks(text);
  if (cues.length === 0) throw new HostError('unreadable', '这个字幕文件无法显示');
  return cues.sort((one, other) => one.from - other.from);
}

const clock = String.raw`(?:\d+:)?\d+:\d+[,.]\d+`;
const timing = new RegExp(String.raw`^\s*(${clock})\s*-->\s*(${clock})`);

/** SRT and WebVTT: a line with two times, then the words up to an empty line. */
function readTimedBlocks(text: string): Cue[] {
  const blocks: { times: RegExpExecArray; lines: string[] }[] = [];
  let isOpen = false;
  for (const line of text.split(/\r\n|\r|\n/)) {
    const times = timing.exec(line);
    if (times) blocks.push({ times, lines: [] });
    else if (isOpen && line.trim() !== '') blocks.at(-1)?.lines.push(line);
    isOpen = times !== null || (isOpen && line.trim() !== '');
  }
  return blocks.flatMap(({ times: [, from = '', to = ''], lines }) => {
    const words = plain(lines.join('\n'));
    return words ? { from: milliseconds(from), to: milliseconds(to), text: words } : [];
  });
}

/** ASS and SSA: each line has so many fields, of which the last holds the words, commas and all. */
function readDialogues(text: string): Cue[] {
  const events = text.slice(text.search(/^\s*\[Events\]/im) + 1);
  const [, format = 'Layer,Start,End,Style,Name,MarginL,MarginR,MarginV,Effect,Text'] =
    /^\s*Format:(.*)$/im.exec(events) ?? [];
  const fields = format.split(',').map((field) => field.trim().toLowerCase());
  const [start, end] = [fields.indexOf('start'), fields.indexOf('end')];
  return [...events.matchAll(/^\s*Dialogue:(.*)$/gim)].flatMap(([, line = '']) => {
    const parts = line.split(',');
    const words = parts.slice(fields.length - 1).join(',');
    // A drawing is made of numbers that nobody wants to read.
    if (/\{[^}]*\\p[1-9]/.test(words)) return [];
    const shown = plain(words.replace(/\\N|\\n/g, '\n').replace(/\\h/g, ' '));
    if (shown === '') return [];
    return {
      from: milliseconds(parts[start] ?? ''),
      to: milliseconds(parts[end] ?? ''),
      text: shown,
    };
  });
}

function milliseconds(time: string): number {
  const parts = time.trim().replace(',', '.').split(':').map(Number);
  const seconds = parts.reduce((sum, part) => sum * 60 + part, 0);
  return Math.round(seconds * 1000) || 0;
}

/** Without the marks for colour, place and slant. */
function plain(words: string): string {
  return words
    .replace(/\{[^}]*\}|<\/?[a-z][^>]*>/gi, '')
    .replace(/[^\S\n]+$/gm, '')
    .trim();
}
