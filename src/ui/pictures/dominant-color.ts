/** A colour as one number: alpha in the highest eight bits, then red, green and blue. */
export type Argb = number;

export function argb(alpha: number, red: number, green: number, blue: number): Argb {
  return ((alpha << 24) | (red << 16) | (green << 8) | blue) >>> 0;
}

export function channels(color: Argb) {
  return {
    alpha: color >>> 24,
    red: (color >>> 16) & 255,
    green: (color >>> 8) & 255,
    blue: color & 255,
  };
}

export function cssColor(color: Argb): string {
  const { alpha, red, green, blue } = channels(color);
  return `rgb(${red} ${green} ${blue} / ${alpha / 255})`;
}

/** On anything lighter, white at 70 % falls below the contrast of 4.5 that small text needs. */
const LIGHTEST = 0.09;

/** The colour, or a darker one of the same hue on which white text can be read, also faint text. */
export function underWhiteText(color: Argb): Argb {
  if (luminance(color) <= LIGHTEST) return color;
  const { alpha, red, green, blue } = channels(color);
  const darker = (channel: number) => Math.floor(channel * 0.96);
  return underWhiteText(argb(alpha, darker(red), darker(green), darker(blue)));
}

/** How light a colour is to the eye: black is 0, white 1. */
function luminance(color: Argb): number {
  const { red, green, blue } = channels(color);
  const light = (channel: number) => (channel / 255) ** 2.2;
  return 0.2126 * light(red) + 0.7152 * light(green) + 0.0722 * light(blue);
}

/** How much a grey counts, where the purest colour counts 255 more. */
const DULL = 40;

interface Shade {
  count: number;
  red: number;
  green: number;
  blue: number;
}

/**
 * The colour that one remembers of a picture (its bytes as red, green, blue, alpha): the one that
 * fills most of it, where a vivid one needs less room than a dull one. Black bars and white margins
 * count only where there is nothing else. Null for a picture without opaque pixels.
 */
export function dominantColor(pixels: Uint8ClampedArray): Argb | null {
  const coloured = new Map<number, Shade>();
  const extreme = new Map<number, Shade>();
  for (let i = 0; i < pixels.length; i += 4) {
    const [red, green, blue, alpha] = pixels.subarray(i, i + 4) as unknown as number[];
    if (alpha! < 128) continue;
    const brightest = Math.max(red!, green!, blue!);
    const isExtreme = brightest < 24 || Math.min(red!, green!, blue!) > 236;
    add(isExtreme ? extreme : coloured, red!, green!, blue!);
  }
  const shades = [...(coloured.size > 0 ? coloured : extreme).values()];
  if (shades.length === 0) return null;
  const { count, red, green, blue } = shades.reduce((one, other) =>
    weight(other) > weight(one) ? other : one,
  );
  const mean = (sum: number) => Math.round(sum / count);
  return argb(255, mean(red), mean(green), mean(blue));
}

function weight({ count, red, green, blue }: Shade): number {
  const vividness = (Math.max(red, green, blue) - Math.min(red, green, blue)) / count;
  return count * (DULL + vividness);
}

/** Shades that differ in less than an eighth of a channel are one. */
function add(shades: Map<number, Shade>, red: number, green: number, blue: number): void {
  const key = ((red >> 5) << 6) | ((green >> 5) << 3) | (blue >> 5);
  const shade = shades.get(key) ?? { count: 0, red: 0, green: 0, blue: 0 };
  shade.count++;
  shade.red += red;
  shade.green += green;
  shade.blue += blue;
  shades.set(key, shade);
}
