/*
 * Checks the loader's queue, the choice and darkening of picture colours, and what is stored of
 * them. Each test starts with a fresh MemoryHost, because loader and extractor reach their
 * surroundings through the current host.
 */
import { beforeEach, expect, test } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { ColorExtractor } from './color-extractor';
import { argb, channels, dominantColor, underWhiteText } from './dominant-color';
import { type LoadedPicture, PictureLoader } from './picture-loader';

const settings = { doubanImageDomain: 'pictures.example', doubanAddress: 'https://films.example/' };

beforeEach(() => setHost(new MemoryHost({ settings })));

test('three pictures load at once, the others follow in order, and nobody waits for the departed', () => {
  const asked = new Map<string, (result: LoadedPicture | Error) => void>();
  const stopped: string[] = [];
  // Stands in for the browser: nothing settles until the test calls the kept callback.
  const loader = new PictureLoader((src, settle) => {
    asked.set(src, settle);
    return () => void stopped.push(src);
  });
  const heard: [string, string | undefined][] = [];
  const load = (url: string) => loader.load(url, (picture) => heard.push([url, picture?.src]));
  const [a, , , d] = ['a', 'b', 'c', 'd', 'e', 'f'].map(load);
  expect([...asked.keys()]).toEqual(['a', 'b', 'c']);
  // d was still waiting and only leaves the queue. a was running, so calling it off stops it and
  // lets e begin.
  d!();
  a!();
  expect(stopped).toEqual(['a']);
  expect([...asked.keys()]).toEqual(['a', 'b', 'c', 'e']);
  asked.get('a')!({ src: 'a' }); // too late
  // A failure frees its place as well, which starts f; only then is there a callback for f.
  asked.get('b')!(new Error('HTTP 404'));
  asked.get('f')!({ src: 'f' });
  // Only c and e are running now, so the loader gets to this request at once and answers from
  // memory, without a second fetch.
  load('f');
  expect(heard).toEqual([
    ['b', undefined],
    ['f', 'f'],
    ['f', 'f'],
  ]);
  expect([loader.known('a'), loader.known('b')]).toEqual([null, null]);
});

test('the most frequent shade wins; black bars and white margins do not', () => {
  const blue = [20, 60, 200, 255];
  const picture = (...pixels: number[][]) => new Uint8ClampedArray(pixels.flat());
  const black = [0, 0, 0, 255];
  expect(dominantColor(picture(black, black, black, blue, blue, [200, 30, 30, 255]))).toBe(
    argb(255, 20, 60, 200),
  );
  // Black loses only to other colours; alone it is the answer.
  expect(dominantColor(picture(black))).toBe(0xff000000);
  // With alpha 0 the pixel does not count, and nothing is left to choose from.
  expect(dominantColor(picture([9, 9, 9, 0]))).toBeNull();
});

test('light colours are darkened for the page', () => {
  // White keeps six tenths of each channel: 255 becomes 153.
  expect(ColorExtractor.getBackgroundColor(0xffffffff)).toBe(argb(255, 153, 153, 153));
  expect(ColorExtractor.isLightColor(argb(255, 128, 128, 128))).toBe(false);
  expect(ColorExtractor.isLightColor(argb(255, 129, 129, 129))).toBe(true);
});

test('faint white text can be read on the colour of any poster', () => {
  const eye = (color: number) => {
    const { red, green, blue } = channels(color);
    const linear = [red, green, blue].map((channel) => {
      const part = channel / 255;
      return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
    }) as [number, number, number];
    // Relative luminance plus 0.05, so that dividing two results gives the WCAG contrast ratio.
    return 0.2126 * linear[0] + 0.7152 * linear[1] + 0.0722 * linear[2] + 0.05;
  };
  // White at 70 percent over the page: a channel of 153 becomes 178.5 + 45.9, rounded to 224.
  const faintWhiteOn = (color: number) => {
    const { red, green, blue } = channels(color);
    const mixed = [red, green, blue].map((channel) => Math.round(255 * 0.7 + channel * 0.3));
    return argb(255, ...(mixed as [number, number, number]));
  };
  const posters = [0xffffffff, 0xff00d900, 0xffffdc00, 0xffc86e14, 0xff808080, 0xff3344ff];
  for (const poster of posters) {
    const page = underWhiteText(ColorExtractor.getBackgroundColor(poster));
    expect(eye(faintWhiteOn(page)) / eye(page)).toBeGreaterThan(4.3);
  }
  // A colour that is dark enough already comes back unchanged.
  expect(underWhiteText(0xff09213f)).toBe(0xff09213f);
});

test('a stored colour is used; a picture that cannot be loaded is grey and not stored', async () => {
  // The stored number is signed: -16777216 has the same 32 bits as 0xff000000.
  const memory = new MemoryHost({ preferences: { dominant_color_x: -16777216 } });
  setHost(memory);
  expect(await ColorExtractor.extractDominantColor('x')).toBe(0xff000000);
  expect(await ColorExtractor.extractDominantColor('no-address')).toBe(0xff9e9e9e);
  expect(memory.preferenceValues.size).toBe(1);
});
