/** The colours of one picture: all of one family, from the darkest to the lightest. */
export interface Palette {
  night: string;
  deep: string;
  middle: string;
  glow: string;
  light: string;
}

/**
 * A palette around a hue (0 to 360). Colours are mixed by how bright they look, so that white letters
 * can be read on all of them and no hue shouts louder than another.
 */
export function paletteOf(hue: number): Palette {
  return {
    night: colour(0.17, 0.045, hue - 20),
    deep: colour(0.31, 0.09, hue - 8),
    middle: colour(0.5, 0.14, hue + 12),
    glow: colour(0.73, 0.15, hue + 42),
    light: colour(0.93, 0.06, hue + 60),
  };
}

/** From OKLCH (lightness 0 to 1, colourfulness, hue in degrees) to "#rrggbb". */
export function colour(lightness: number, chroma: number, hue: number): string {
  const angle = (hue * Math.PI) / 180;
  const a = chroma * Math.cos(angle);
  const b = chroma * Math.sin(angle);
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  const channels = [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ];
  return `#${channels.map(hexOf).join('')}`;
}

function hexOf(linear: number): string {
  const light = Math.min(1, Math.max(0, linear));
  const value = light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055;
  return Math.round(value * 255)
    .toString(16)
    .padStart(2, '0');
}
