/*
 * Opens the app with a made-up library and some songs, photographs four of its screens and sets
 * them side by side in one WebP file. `takePictures` walks through the app in a fixed order, each
 * screen being reached from the one before, and `rounded` trims each shot. The shots are laid out
 * only when all have been taken.
 */
import { cpSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { openBenchApp, untilStill } from '../bench/browser';

/** Takes the picture of the README anew: `node scripts/run.mjs pictures`. */
const file = fileURLToPath(new URL('../docs/app.webp', import.meta.url));
const GAP = 24;
/**
 * The mask in `rounded` and the layout both count on screenshots of exactly this size.
 */
const [WIDTH, HEIGHT] = [390, 844];

const songs = fileURLToPath(new URL('../standins/media/音乐', import.meta.url));

const app = await openBenchApp({ videos: 400 }, (storage) =>
  cpSync(songs, `${storage}/音乐`, { recursive: true }),
);
try {
  const pictures = await takePictures(app.page);
  const layers = pictures.map((input, index) => ({
    input,
    left: GAP + index * (WIDTH + GAP),
    top: GAP,
  }));
  // A gap before each picture and one at the end: four pictures give 24 + 4 × 414 = 1680, with
  // left edges at 24, 438, 852 and 1266.
  const width = GAP + pictures.length * (WIDTH + GAP);
  const background = '#e9e9ee';
  await sharp({ create: { width, height: HEIGHT + 2 * GAP, channels: 3, background } })
    .composite(layers)
    .webp({ quality: 82 })
    .toFile(file);
} finally {
  await app.close();
}
process.exit();

async function takePictures(page: Page): Promise<Buffer[]> {
  const main = page.locator('[data-route=MainRoute]');
  const openTab = async (name: string) => {
    // The bar goes to rest after a while, and comes back with a movement.
    await page.mouse.move(200, 400);
    // A second position makes sure that the pointer moves, even if it was already at the first.
    await page.mouse.move(200, 410);
    await main.locator('nav').getByRole('button', { name }).click();
  };
  const pictures: Buffer[] = [];
  const take = async () => {
    await untilStill(page);
    await page.waitForTimeout(4000); // its pictures have come
    pictures.push(await rounded(await page.screenshot()));
  };
  await main.getByRole('heading', { name: '电影' }).waitFor();
  await take();
  const films = main.locator('section', {
    has: page.getByRole('heading', { name: '电影', exact: true }),
  });
  await films.locator('[data-sideways] button').first().click();
  await page.locator('[data-route=MediaDetailRoute]').getByText('剧情介绍').waitFor();
  await take();
  await page.goBack();
  await untilStill(page);
  await openTab('影视库');
  await take();
  await openTab('音乐');
  // Must come before the last shot, which is to show a song being played.
  await playSong(page);
  await take();
  return pictures;
}

async function playSong(page: Page): Promise<void> {
  await page.getByRole('button', { name: '添加音乐' }).click();
  const sources = page.locator('[data-route=music_add]');
  await sources.getByRole('button', { name: '本地文件' }).first().click();
  const explorer = page.locator('[data-route=LocalFileShowRoute]');
  await explorer.getByRole('checkbox', { name: '音乐' }).click();
  await explorer.getByRole('button', { name: /^导入/ }).click();
  const song = page.locator('[data-route=MainRoute]').getByText('晚风', { exact: true });
  await song.waitFor();
  // The list may still be moving after the import, and a click could miss its song.
  await untilStill(page);
  await song.click();
  // The pause button appears only while something plays, so the song has started when this
  // returns.
  await page
    .locator('[data-route=music_now_playing]')
    .getByRole('button', { name: '暂停' })
    .waitFor();
}

/** With the corners of a phone. */
function rounded(picture: Buffer): Promise<Buffer> {
  // With `dest-in` the picture stays only where this shape is opaque; the corners outside it
  // become transparent, which is why the result is a PNG.
  const shape = `<svg width="${WIDTH}" height="${HEIGHT}"><rect width="100%" height="100%" rx="36"/></svg>`;
  return sharp(picture)
    .composite([{ input: Buffer.from(shape), blend: 'dest-in' }])
    .png()
    .toBuffer();
}
