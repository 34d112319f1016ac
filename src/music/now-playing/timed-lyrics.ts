export interface LyricLine {
  readonly text: string;
  /** When it is sung, in milliseconds. */
  readonly time: number;
}

const TAG = /\[(\d{1,2}):(\d{2})(?:[.:](\d{1,3}))?\]/g;
const TAGGED = /^\[\d{1,2}:\d{2}(?:[.:]\d{1,3})?\]/;
/** About the song, not of it: `[ar:…]`. */
const ABOUT = /^\[[a-z#]+:.*\]$/i;

/** As long as the length of a song is unknown, each of its lines takes so many milliseconds. */
const LINE = 4000;
const SHORTEST_LINE = 1500;

/** The lines with their times; lyrics without times are spread over the song. */
export function timedLyrics(lyrics: string, durationMs: number): LyricLine[] {
  const lines = lyrics
    .split(/\r\n?|\n/)
    .map((line) => line.trim())
    .filter((line) => line !== '' && !ABOUT.test(line));
  return lines.some((line) => TAGGED.test(line)) ? readTimes(lines) : spread(lines, durationMs);
}

/** A line may be sung several times; one without a time belongs to the line before. */
function readTimes(lines: readonly string[]): LyricLine[] {
  let last = 0;
  const timed = lines.flatMap((line) => {
    const text = line.replace(TAG, '').trim();
    const times = Array.from(line.matchAll(TAG), ([, minutes, seconds, fraction = '0']) => {
      return (Number(minutes) * 60 + Number(`${seconds}.${fraction}`)) * 1000;
    });
    last = times.at(-1) ?? last;
    return (times.length > 0 ? times : [last]).map((time) => ({ text, time }));
  });
  return timed.filter(({ text }) => text !== '').sort((one, other) => one.time - other.time);
}

function spread(lines: readonly string[], durationMs: number): LyricLine[] {
  const total = durationMs > 0 ? durationMs : lines.length * LINE;
  const step = Math.max(SHORTEST_LINE, Math.floor(total / lines.length));
  return lines.map((text, index) => ({
    text,
    time: Math.max(0, Math.min(index * step, total - 1)),
  }));
}

/** The line that is sung at that moment; before the first one it is the first. */
export function lineAt(lines: readonly LyricLine[], positionMs: number): number {
  const next = lines.findIndex(({ time }) => time > positionMs);
  return next === -1 ? lines.length - 1 : Math.max(0, next - 1);
}
