import { whenIdle } from '../base/give-way';

const SIZES = [14, 16, 12, 15, 13, 18, 11, 17, 20];
const WEIGHTS = [400, 500, 600, 700];
const FONTS = SIZES.flatMap((size) => WEIGHTS.map((weight) => `${weight} ${size}px`));
/** The name on the page of a title. */
FONTS.push('700 40px');

/**
 * Has the browser make the fonts that pages are written in. It makes each size and weight when it
 * first meets it, and a page that opens with several of them would be late.
 */
export async function prepareFonts(): Promise<void> {
  const { fontFamily } = getComputedStyle(document.documentElement);
  const canvas = new OffscreenCanvas(1, 1).getContext('2d')!;
  for (const font of FONTS) {
    await whenIdle();
    canvas.font = `${font} ${fontFamily}`;
    canvas.measureText('影视 A1');
  }
}
