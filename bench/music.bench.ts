import { cpSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Locator } from 'playwright-core';
import { ScraperMusicEntity } from '../src/database/music/scraper-music-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import type { Host } from '../src/host/host';
import { openBenchApp } from './browser';
import type { Figure } from './figure';
import { measureScrolling } from './scrolling';

const SONGS = 50_000;
/** The pages prepare what they need for later while nobody touches them. */
const CALM = 6000;
const TIMES = 5;

/** The song list over a large library, and the way from a tap to the sound. */
export async function run(): Promise<Figure[]> {
  const app = await openBenchApp({ songs: SONGS }, storeSong);
  try {
    const { page } = app;
    const button = (name: string) => page.getByRole('button', { name, exact: true });
    await page.waitForTimeout(CALM);
    const opening = await untilNewSongs(page.locator('nav').getByText('音乐'));
    await page.waitForTimeout(CALM);

    const orders: number[] = [];
    for (const order of ['按标题(A-Z)', '按歌手(Z-A)', '入库顺序(前→后)', '入库顺序(后→前)']) {
      await button('排序').click();
      orders.push(await untilNewSongs(page.getByText(order)));
    }

    const starts: Start[] = [];
    for (let time = 0; time < TIMES; time++) {
      await page.waitForTimeout(1000); // a page that slides away takes no taps
      starts.push(await page.evaluate(tapSong, '海浪'));
      await page.locator('[data-route=music_now_playing]').waitFor();
      await page.goBack();
      await page.locator('[data-route=music_now_playing]').waitFor({ state: 'detached' });
    }
    const slowest = (step: keyof Start) => Math.max(...starts.map((start) => start[step]));
    return [
      figure('open the song list', opening, 100),
      figure('change its order, the slowest of four', Math.max(...orders), 100),
      figure('from a tap on a song to "resetPlayer", slowest', slowest('resetPlayer'), 50),
      figure('from a tap on a song to "play", slowest', slowest('play'), 250),
      // The song goes on, with the whole library as its queue.
      ...(await measureScrolling(app)),
    ];
  } finally {
    await app.close();
  }
}

/** A real song of the phone, the newest of the library. */
async function storeSong(storage: string, phone: Host): Promise<void> {
  const song = '音乐/秦霜/海边来信/02 潮汐.mp3';
  cpSync(
    fileURLToPath(new URL(`../standins/media/${song}`, import.meta.url)),
    `${storage}/${song}`,
  );
  const { repository } = repositoryOver(await openAppDatabase(phone));
  await repository.insertScraperMusic(
    ScraperMusicEntity.create({
      path: `local://${song}`,
      title: '海浪',
      duration: 1,
      thirdPartId: `${(await phone.files.folders()).storage}/${song}`,
      createdAt: Date.now() + 1_000_000,
      scraperType: 'local',
    }),
  );
}

/** From the tap to the frame that shows other songs than before. */
function untilNewSongs(tapped: Locator): Promise<number> {
  return tapped.evaluate(async (element: HTMLElement) => {
    const first = () => {
      const headers = [...document.querySelectorAll('header')];
      const header = headers.find((one) => one.textContent.startsWith('音乐库'));
      return header?.nextElementSibling?.textContent;
    };
    const before = first();
    const began = performance.now();
    element.click();
    let shown: string | undefined | null;
    do {
      await new Promise(requestAnimationFrame);
      shown = first();
      if (performance.now() - began > 5000) throw new Error('The list does not change');
    } while (!shown || shown === before);
    return performance.now() - began;
  });
}

/** When the host was told so, counted from the tap, in milliseconds. */
interface Start {
  resetPlayer: number;
  play: number;
}

/** Runs in the page. */
function tapSong(title: string): Promise<Start> {
  const { send } = WebSocket.prototype;
  const rows = [...document.querySelectorAll<HTMLElement>('[data-route=MainRoute] button')];
  const song = rows.find((button) => button.textContent?.startsWith(title));
  return new Promise((resolve) => {
    const began = performance.now();
    const times: Partial<Start> = {};
    WebSocket.prototype.send = function (data) {
      const text = typeof data === 'string' ? data : '';
      if (text.includes('"resetPlayer"')) times.resetPlayer = performance.now() - began;
      if (text.includes('"music_playback","method":"play"')) {
        WebSocket.prototype.send = send;
        resolve({ resetPlayer: 0, ...times, play: performance.now() - began });
      }
      send.call(this, data);
    };
    song?.click();
  });
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}
