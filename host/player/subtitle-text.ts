import { decodeText } from '../../src/base/old-text';
import { HostError } from '../../src/host/host';

/** Words on the picture; times are in milliseconds. */
export interface Cue {
  readonly from: number;
  readonly to: number;
  readonly text: string;
}

/**
 * What a subtitle file says and when, whichever of the usual formats and encodings it has. Files may
 * be damaged and have megabytes: no pattern here looks at a sign twice.
 */
export function readSubtitle(bytes: Uint8Array): Cue[] {
  const lines = decodeText(bytes).split(/\r\n|\r|\n/);
  const cues = lines.some((line) => DIALOGUE.test(line))
    ? readDialogues(lines)
    : readTimedBlocks(lines);
  if (cues.length === 0) throw new HostError('unreadable', '这个字幕文件无法显示');
  return cues.sort((one, other) => one.from - other.from);
}

const clock = String.raw`(?:\d+:)?\d+:\d+[,.]\d+`;
const timing = new RegExp(String.raw`^\s*(${clock})\s*-->\s*(${clock})`);

/** SRT and WebVTT: a line with two times, then the words up to an empty line. */
function readTimedBlocks(lines: readonly string[]): Cue[] {
  const blocks: { times: RegExpExecArray; lines: string[] }[] = [];
  let isOpen = false;
  for (const line of lines) {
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

const DIALOGUE = /^\s*Dialogue:(.*)/i;
const FORMAT = /^\s*Format:(.*)/i;
const USUAL_FORMAT = 'Layer,Start,End,Style,Name,MarginL,MarginR,MarginV,Effect,Text';

/** ASS and SSA: each line has so many fields, of which the last holds the words, commas and all. */
function readDialogues(lines: readonly string[]): Cue[] {
  const events = lines.slice(lines.findIndex((line) => /^\s*\[Events\]/i.test(line)) + 1);
  const valuesOf = (key: RegExp) => events.flatMap((line) => key.exec(line)?.[1] ?? []);
  const [format = USUAL_FORMAT] = valuesOf(FORMAT);
  const fields = format.split(',').map((field) => field.trim().toLowerCase());
  const [start, end] = [fields.indexOf('start'), fields.indexOf('end')];
  return valuesOf(DIALOGUE).flatMap((line) => {
    const parts = line.split(',');
    const words = parts.slice(fields.length - 1).join(',');
    // A drawing is made of numbers that nobody wants to read.
    if (/\{[^{}]*\\p[1-9]/.test(words)) return [];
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
  return Number.isFinite(seconds) ? Math.round(seconds * 1000) : 0;
}

/** Without the marks for colour, place and slant. */
function plain(words: string): string {
  const lines = withoutMarks(words).split('\n');
  return lines
    .map((line) => line.trimEnd())
    .join('\n')
    .trim();
}

/** Such as "{\an8}" and "<i>"; a beginning without an end is a part of the text. */
function withoutMarks(words: string): string {
  const lastEnds = { '}': words.lastIndexOf('}'), '>': words.lastIndexOf('>') };
  let kept = '';
  let done = 0;
  for (const { 0: begin, index } of words.matchAll(/\{|<\/?[a-z]/gi)) {
    const end = begin === '{' ? '}' : '>';
    if (index < done || index > lastEnds[end]) continue;
    kept += words.slice(done, index);
    done = words.indexOf(end, index) + 1;
  }
  return kept + words.slice(done);
}
