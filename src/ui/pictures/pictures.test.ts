import { beforeEach, expect, test } from 'vitest';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { ColorExtractor } from './color-extractor';
import { argb, dominantColor } from './dominant-color';
import { type LoadedPicture, PictureLoader } from './picture-loader';

const settings = { doubanImageDomain: 'pictures.example', doubanAddress: 'https://films.example/' };
const never = new AbortController().signal;

beforeEach(() => setHost(new MemoryHost({ settings })));

/** A loader whose pictures arrive when the test says so. */
function slowLoader() {
  const asked = new Map<string, { arrive(): void; fail(): void }>();
  const loader = new PictureLoader(
    (src) =>
      new Promise<LoadedPicture>((resolve, reject) => {
        asked.set(src, {
          arrive: () => resolve({ src }),
          fail: () => reject(new Error('HTTP 404')),
        });
      }),
  );
  return { loader, asked };
}

test('three pictures load at once, the others follow in order, and nobody waits for the departed', async () => {
  const { loader, asked } = slowLoader();
  const gone = new AbortController();
  const loads = ['a', 'b', 'c', 'd', 'e'].map((url) =>
    loader.load(url, url === 'd' ? gone.signal : never).catch(() => null),
  );
  await Promise.resolve();
  expect([...asked.keys()]).toEqual(['a', 'b', 'c']);
  gone.abort();
  asked.get('b')!.fail();
  expect(await loads[1]).toBeNull();
  expect([...asked.keys()]).toEqual(['a', 'b', 'c', 'e']);

  for (const url of ['a', 'c', 'e']) asked.get(url)!.arrive();
  await Promise.all(loads);
  expect(loader.known('a')).toEqual({ src: 'a' });
  expect(loader.known('b')).toBeNull();
});

test('the most frequent shade wins; black bars and white margins do not', () => {
  const blue = [20, 60, 200, 255];
  const picture = (...pixels: number[][]) => new Uint8ClampedArray(pixels.flat());
  const black = [0, 0, 0, 255];
  expect(dominantColor(picture(black, black, black, blue, blue, [200, 30, 30, 255]))).toBe(
    argb(255, 20, 60, 200),
  );
  expect(dominantColor(picture(black))).toBe(0xff000000);
  expect(dominantColor(picture([9, 9, 9, 0]))).toBeNull();
});

test('light colours are darkened for the page', () => {
  expect(ColorExtractor.getBackgroundColor(0xffffffff)).toBe(argb(255, 153, 153, 153));
  expect(ColorExtractor.isLightColor(argb(255, 128, 128, 128))).toBe(false);
  expect(ColorExtractor.isLightColor(argb(255, 129, 129, 129))).toBe(true);
});

test('a stored colour is used; a picture that cannot be loaded is grey and not stored', async () => {
  const memory = new MemoryHost({ preferences: { dominant_color_x: -16777216 } });
  setHost(memory);
  expect(await ColorExtractor.extractDominantColor('x')).toBe(0xff000000);
  expect(await ColorExtractor.extractDominantColor('no-address')).toBe(0xff9e9e9e);
  expect(memory.preferenceValues.size).toBe(1);
});
