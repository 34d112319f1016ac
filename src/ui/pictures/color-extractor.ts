import { forgetKeys } from '../../app/forget-keys';
import { host } from '../../host/current';
import { type Argb, argb, channels, dominantColor } from './dominant-color';
import type { Headers } from './picture-loader';

/** The answer for a picture that tells no colour. */
export const GREY: Argb = 0xff9e9e9e;
const SAMPLE_WIDTH = 128;
const KEY = 'dominant_color_';

const known = new Map<string, Argb>();

/** The colour of a poster, for the page that shows it. Found once, then kept in the settings. */
export const ColorExtractor = {
  /** Never fails: a picture that does not load is grey, and is tried again next time. */
  async extractDominantColor(url: string, headers?: Headers): Promise<Argb> {
    const color = known.get(url) ?? (await readColor(url));
    if (color !== null) {
      known.set(url, color);
      return color;
    }
    try {
      const found = dominantColor(await samplePixels(host().http.address(url, headers)));
      if (found === null) return GREY;
      known.set(url, found);
      host()
        .preferences.set(KEY + url, found)
        .catch(() => {});
      return found;
    } catch {
      return GREY;
    }
  },

  /** The keys are addresses, and tell what somebody has looked at. */
  forgetAll: () => forgetKeys(KEY),

  /** A page background on which white text can be read. */
  getBackgroundColor(color: Argb): Argb {
    return ColorExtractor.isLightColor(color) ? ColorExtractor.darkenColor(color) : color;
  },

  darkenColor(color: Argb): Argb {
    const { alpha, red, green, blue } = channels(color);
    const darker = (channel: number) => Math.round(channel * 0.6);
    return argb(alpha, darker(red), darker(green), darker(blue));
  },

  isLightColor(color: Argb): boolean {
    const { red, green, blue } = channels(color);
    return 0.299 * red + 0.587 * green + 0.114 * blue > 128;
  },
};

async function readColor(url: string): Promise<Argb | null> {
  const value = await host()
    .preferences.get(KEY + url)
    .catch(() => null);
  // Older versions may have written the same bits as a signed number.
  return Number.isInteger(value) ? (value as number) >>> 0 : null;
}

async function samplePixels(address: string): Promise<Uint8ClampedArray> {
  const answer = await fetch(address);
  // Made from bytes, a picture is decoded apart from the page's thread.
  const picture = await createImageBitmap(await answer.blob(), { resizeWidth: SAMPLE_WIDTH });
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, width, height).data;
}
