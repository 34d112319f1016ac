/*
 * Paints one whole frame of the spectrum: twenty columns with caps and names, and below them the
 * bars of the left and right channel. drawSpectrum only reads the levels and keeps nothing between
 * calls, so each call wipes the picture and starts again. Lengths are in units of WIDTH by HEIGHT;
 * the caller sets the canvas scale beforehand.
 */
import type { SpectrumLevels } from './spectrum-levels';

/** The picture is drawn for this size and scaled as a whole. */
export const WIDTH = 812;
export const HEIGHT = 375;

/** Each band's name, and the colours of its column and of its cap. */
const bands = [
  ['50', '#ffd700', '#ffff00'],
  ['69', '#ffc107', '#ffe040'],
  ['94', '#ff9800', '#ffb020'],
  ['129', '#ff8c00', '#ffa020'],
  ['176', '#ff6600', '#ff8020'],
  ['241', '#ff4500', '#ff6020'],
  ['331', '#ff2200', '#ff4020'],
  ['453', '#e91e63', '#ff4080'],
  ['620', '#e040fb', '#ff60ff'],
  ['850', '#ce39f0', '#e060ff'],
  ['1.2k', '#b030e0', '#c050ff'],
  ['1.6k', '#9c27b0', '#b040ff'],
  ['2.2k', '#8e24aa', '#a040ff'],
  ['3.0k', '#7e27a0', '#9040ff'],
  ['4.1k', '#6a28d0', '#8040ff'],
  ['5.6k', '#5c30e0', '#7050ff'],
  ['7.7k', '#4444ee', '#6060ff'],
  ['11k', '#3355ff', '#5070ff'],
  ['14k', '#2266ff', '#4080ff'],
  ['20k', '#1177ff', '#3090ff'],
] as const;

/** From one end of a channel's bar to the other. */
const gradient = ['#ffd700', '#ff6600', '#ff2200', '#e91e63', '#9c27b0', '#2266ff'].map(channels);

/**
 * SpectrumLevels.tick counts a level as dark at the same 0.01. A lower value here could leave a
 * channel's peak tile standing on a display at rest.
 */
const NOTHING = 0.01;
const MARGIN = WIDTH * 0.04;
const SPAN = WIDTH - 2 * MARGIN;
const GAP = Math.max(4, SPAN / 60);
/**
 * Twenty columns and nineteen gaps fill the span: 747.04 - 19 * 12.45 leaves about 25.5 for each
 * column.
 */
const COLUMN = (SPAN - 19 * GAP) / 20;
const BASE = HEIGHT * 0.67;
const TOP = HEIGHT * 0.05;
const CHANNELS = HEIGHT * 0.75;
const CHANNEL = (HEIGHT * 0.15 - 5) / 2;

type Brush = CanvasRenderingContext2D;

export function drawSpectrum(brush: Brush, levels: SpectrumLevels): void {
  brush.clearRect(0, 0, WIDTH, HEIGHT);
  for (const [index, [name, color, capColor]] of bands.entries()) {
    const left = MARGIN + index * (COLUMN + GAP);
    const { level, peak } = levels.bands[index]!;
    if (level > NOTHING) {
      drawColumn(brush, left, level, color);
      // The cap floats 6 above the peak's own height: a peak of 0.5 lies at 135, and its cap
      // reaches from 122 to 129.
      if (peak > NOTHING) tile(brush, left, BASE - peak * (BASE - TOP) - 13, COLUMN, 7, capColor);
    }
    write(brush, name, { x: left + COLUMN / 2, y: BASE + HEIGHT * 0.02 + 10.5, size: 10.5 });
  }
  for (const [index, channel] of levels.channels.entries()) {
    const top = CHANNELS + index * (CHANNEL + 5);
    const y = top + CHANNEL / 2 + 4;
    write(brush, 'LR'[index]!, { x: MARGIN - 12, y, size: 12, color: '#ffd700', weight: 700 });
    drawChannel(brush, top + (CHANNEL - 4 - 13) / 2, channel);
  }
}

/** Brightest at its foot. */
function drawColumn(brush: Brush, left: number, level: number, color: string): void {
  const height = level * (BASE - TOP);
  const count = Math.floor(height / 10);
  for (let at = 0; ; at++) {
    const top = BASE - 10 * at - 7;
    // Only whole tiles are drawn: level 0.5 is 116.25 high, so eleven fit, as the twelfth needs
    // 117. The second test stops a column whose level passes 1.
    if (top < BASE - height || top <= TOP - 10) return;
    // A column between 7 and 10 high has one tile but a count of 0, which would divide 0 by 0.
    tile(brush, left, top, COLUMN, 7, dimmed(color, count > 0 ? 0.3 + 0.7 * (1 - at / count) : 1));
  }
}

function drawChannel(brush: Brush, top: number, { level, peak }: { level: number; peak: number }) {
  // A row of n tiles, 9 wide and 3 apart, takes 12n - 3: the span holds 62, and level 0.5 lights
  // 31.
  const count = (length: number) => Math.floor((length + 3) / 12);
  const lit = level > NOTHING ? count(level * SPAN) : 0;
  for (let at = 0; at < Math.max(count(SPAN), lit); at++) {
    const left = MARGIN + 12 * at;
    tile(brush, left, top, 9, 13, at < lit ? colorAt((left + 4.5) / SPAN) : '#404040');
  }
  if (level <= NOTHING || peak <= NOTHING) return;
  const at = MARGIN + peak * SPAN;
  tile(brush, at - 4.5, top, 9, 13, colorAt(at / SPAN));
}

function tile(
  brush: Brush,
  left: number,
  top: number,
  width: number,
  height: number,
  color: string,
): void {
  brush.fillStyle = color;
  // Without a new path, fill would paint the earlier tiles again in this colour.
  brush.beginPath();
  brush.roundRect(left, top, width, height, 2.5);
  brush.fill();
}

interface Lettering {
  x: number;
  y: number;
  size: number;
  color?: string;
  weight?: number;
}

function write(brush: Brush, text: string, lettering: Lettering): void {
  const { x, y, size, color = 'rgb(255 255 255 / 60%)', weight = 400 } = lettering;
  brush.font = `${weight} ${size}px sans-serif`;
  brush.textAlign = 'center';
  brush.fillStyle = color;
  brush.fillText(text, x, y);
}

/**
 * Has to stay a hoisted function declaration, since gradient calls it while the module loads.
 */
function channels(color: string): number[] {
  return [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
}

function dimmed(color: string, brightness: number): string {
  return `rgb(${channels(color)
    .map((value) => value * brightness)
    .join(' ')})`;
}

/**
 * Blends the two neighbouring stops: place 0.5 is 2.5 steps along, halfway from the third colour
 * to the fourth. From 1 on, both indices stay at 5 and the last colour holds.
 */
function colorAt(place: number): string {
  const stop = Math.floor(place * 5);
  const from = gradient[Math.min(stop, 5)]!;
  const to = gradient[Math.min(stop + 1, 5)]!;
  const part = place * 5 - stop;
  return `rgb(${from.map((value, index) => value + (to[index]! - value) * part).join(' ')})`;
}
