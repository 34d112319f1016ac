import { pick, randomOf } from '../titles/title';
import { type Palette, paletteOf } from './colour';
import { type Canvas, sceneFor } from './scenes';

/** What a poster, a backdrop or a still is drawn from. */
export interface Subject {
  /** Pictures of one subject have one palette. */
  id: string;
  genres: readonly number[];
  name: string;
  /** A smaller line, such as the original title. */
  line: string;
  /** The smallest line, such as the year. */
  note: string;
}

const SERIF = `font-family="'Noto Serif CJK SC','Noto Serif SC','Songti SC',Georgia,serif"`;
const SANS = `font-family="'Work Sans','Noto Sans CJK SC','PingFang SC',system-ui,sans-serif"`;

/** A scene with the title over it. */
export function poster(subject: Subject): string {
  const canvas = canvasOf(600, 900, subject.id);
  const { palette } = canvas;
  const { main, rest } = splitTitle(subject.name);
  const title = isShortChinese(main)
    ? verticalTitle(main, palette)
    : wrappedTitle(main, rest || subject.line);
  const under = isShortChinese(main) ? rest || subject.line : '';
  return picture(
    canvas,
    `${scene(canvas, subject)}
<linearGradient id="shade" x2="0" y2="1"><stop offset=".55" stop-color="${palette.night}" stop-opacity="0"/><stop offset="1" stop-color="${palette.night}" stop-opacity=".92"/></linearGradient>
<rect width="600" height="900" fill="url(#shade)"/>
${title}
${under && text(48, 812, sizeFor(under, 500, 30), under, `${SANS} font-weight="600" letter-spacing="1.5"`)}
${text(48, 854, 22, subject.note, `${SANS} letter-spacing="3" opacity=".75"`)}`,
  );
}

/** A scene without words: the app writes the title over it. */
export function backdrop(subject: Subject, width = 1280, height = 720, moment = ''): string {
  const canvas = canvasOf(width, height, subject.id, moment);
  return picture(canvas, scene(canvas, subject));
}

/** The title alone, on nothing. */
export function logo({ name, line }: Subject): string {
  const { main, rest } = splitTitle(name);
  const middle = 'text-anchor="middle"';
  if (widthOf(main) > 12) return longLogo(main);
  const size = sizeFor(main, 760, 132);
  const under = rest || line;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 ${under ? 220 : 170}">
${text(400, 130, size, main, `${SERIF} font-weight="900" ${middle}`)}
${under && text(400, 196, sizeFor(under, 740, 38), under, `${SANS} font-weight="500" letter-spacing="3" ${middle}`)}
</svg>`;
}

/** In two lines, parted at a space where there is one near the middle. */
function longLogo(name: string): string {
  const half = Math.ceil(name.length / 2);
  const space = name.indexOf(' ', half - 6);
  const end = space > 0 && space < half + 6 ? space : half;
  const lines = [name.slice(0, end), name.slice(end).trim()];
  const size = Math.min(...lines.map((words) => sizeFor(words, 760, 100)));
  const style = `${SERIF} font-weight="900" text-anchor="middle"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 ${size * 2.6}">
${lines.map((words, index) => text(400, size * (1 + index * 1.3), size, words, style)).join('\n')}
</svg>`;
}

/** A picture across the page with a line of words. */
export function banner(id: string, words: string): string {
  const canvas = canvasOf(1080, 360, id);
  const shown = { id, genres: [], name: words, line: '', note: '' };
  return picture(
    canvas,
    `${scene(canvas, shown)}<rect width="1080" height="360" fill="${canvas.palette.night}" opacity=".25"/>
${text(540, 202, sizeFor(words, 800, 64), words, `${SERIF} font-weight="900" letter-spacing="4" text-anchor="middle"`)}`,
  );
}

/** Somebody's head and shoulders in one colour, with hair of their own. */
export function portrait(name: string): string {
  const { random, palette, ...size } = canvasOf(300, 300, `person ${name}`);
  const hair = pick(random, [
    'M92,140 q-6,-86 58,-86 q64,0 58,86 q-14,-40 -44,-46 q-40,14 -72,46 Z',
    'M84,214 q-10,-160 66,-160 q76,0 66,160 q-20,10 -30,-4 v-84 q-50,-4 -72,-26 l-2,110 q-12,12 -28,4 Z',
    'M94,130 q0,-74 56,-74 q56,0 56,74 q-10,-26 -20,-32 q-36,8 -72,0 q-12,8 -20,32 Z',
    'M88,150 q-20,-96 62,-98 q82,2 62,98 q-6,-30 -22,-48 q-60,4 -80,0 q-16,18 -22,48 Z',
  ]);
  return picture(
    { ...size, random, palette },
    `<path d="M40,300 q6,-78 82,-84 h56 q76,6 82,84 Z" fill="${palette.night}"/>
<rect x="130" y="180" width="40" height="52" rx="18" fill="${palette.glow}"/>
<ellipse cx="150" cy="142" rx="48" ry="58" fill="${palette.light}"/>
<path d="${hair}" fill="${palette.night}"/>`,
  );
}

/** A record's sleeve. */
export function album(name: string): string {
  const canvas = canvasOf(600, 600, `album ${name}`);
  const genre = pick(canvas.random, [10402, 878, 12, 18, 16]);
  const shown = { id: name, genres: [genre], name, line: '', note: '' };
  return picture(
    canvas,
    `${scene(canvas, shown)}<rect width="600" height="600" fill="${canvas.palette.night}" opacity=".15"/>
${text(40, 548, sizeFor(name, 520, 54), name, `${SERIF} font-weight="900"`)}`,
  );
}

function canvasOf(width: number, height: number, id: string, moment = ''): Canvas {
  const random = randomOf(`picture of ${id}`);
  // Another moment of the same subject: a little further round the colours.
  const turn = moment ? (randomOf(moment)() - 0.5) * 50 : 0;
  // Dark yellows and olives look like mud: the hues go from green over blue and red to orange.
  const palette = paletteOf(155 + random() * 250 + turn);
  return { width, height, palette, random: moment ? randomOf(id + moment) : random };
}

function scene(canvas: Canvas, { genres }: Subject): string {
  return sceneFor(genres, canvas.random)(canvas);
}

function picture({ width, height, palette }: Canvas, content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}" preserveAspectRatio="xMidYMid slice">
<linearGradient id="sky" x1=".2" x2=".6" y2="1"><stop stop-color="${palette.deep}"/><stop offset=".5" stop-color="${palette.middle}"/><stop offset="1" stop-color="${palette.glow}"/></linearGradient>
<rect width="${width}" height="${height}" fill="url(#sky)"/>
${content}
</svg>`;
}

/** "Title: part" has the part in a line of its own. */
function splitTitle(name: string): { main: string; rest: string } {
  const [main = name, ...rest] = name.split(/[：:]\s*/);
  return { main, rest: rest.join(' ') };
}

function isShortChinese(title: string): boolean {
  return /^[\p{Script=Han}\d]{1,6}$/u.test(title);
}

/** Chinese titles run down the side, as on old posters, below the corner where cards show a score. */
function verticalTitle(title: string, palette: Palette): string {
  const size = title.length > 4 ? 88 : 112;
  const letters = [...title].map((letter, index) =>
    text(
      72 + size / 2,
      136 + size * 0.86 + index * size * 1.08,
      size,
      letter,
      `${SERIF} font-weight="900" text-anchor="middle"`,
    ),
  );
  const height = title.length * size * 1.08;
  return `<rect x="48" y="144" width="5" height="${Math.round(height - size * 0.1)}" fill="${palette.light}"/>${letters.join('')}`;
}

/** Other titles stand at the foot, in as many lines as they need. */
function wrappedTitle(title: string, under: string): string {
  const lines = wrap(title, 500 / 66);
  const size = Math.min(...lines.map((line) => sizeFor(line, 504, 92)));
  const bottom = under ? 770 : 808;
  const drawn = lines.map((line, index) =>
    text(
      48,
      bottom - (lines.length - 1 - index) * size * 1.06,
      size,
      line,
      `${SERIF} font-weight="900"`,
    ),
  );
  return `${drawn.join('')}${under && text(48, 814, sizeFor(under, 500, 28), under, `${SANS} font-weight="600" letter-spacing="1"`)}`;
}

/** Breaks a text into lines of about this many wide letters, at most four, none much shorter. */
function wrap(title: string, width: number): string[] {
  const words = title.match(/\p{Script=Han}|[^\s\p{Script=Han}]+\s*/gu) ?? [title];
  const count = Math.min(4, Math.ceil(widthOf(title) / width));
  const share = widthOf(title) / count;
  const lines = [''];
  for (const word of words) {
    const line = lines.at(-1) ?? '';
    const isFull = widthOf(line) + widthOf(word) / 2 > share;
    if (line && isFull && lines.length < count) lines.push(word);
    else lines[lines.length - 1] = line + word;
  }
  return lines.map((line) => line.trim());
}

/** How many Chinese letters wide a text is. */
function widthOf(words: string): number {
  return [...words].reduce((sum, letter) => sum + (/[\u2e80-\uffef]/.test(letter) ? 1 : 0.62), 0);
}

/** The largest size, up to a limit, at which a text keeps to a width. */
function sizeFor(words: string, width: number, largest: number): number {
  return Math.round(Math.min(largest, width / Math.max(1, widthOf(words))));
}

function text(x: number, y: number, size: number, words: string, style: string): string {
  const escaped = words.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  return `<text x="${Math.round(x)}" y="${Math.round(y)}" font-size="${size}" fill="#fff" ${style}>${escaped}</text>`;
}
