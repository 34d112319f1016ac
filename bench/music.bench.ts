/*
 * Opens the app over 50,000 songs, adds one real audio file and 2,000 liked songs, then taps
 * through the music pages and reports how long the steps took. Page times are taken inside the
 * page, from the click until the expected element or text is found, while tapSong listens to what
 * the page sends to its host. The steps depend on their order: each leaves the page where the next
 * one starts, and the artist is deleted last, as that takes songs out of the library.
 */
import { cpSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Locator, Page } from 'playwright-core';
import { fetched, loggedIn } from '../src/backend/backend-fixture';
import { createDatabaseMirror } from '../src/backend/database-mirror';
import { ScraperMusicEntity } from '../src/database/music/scraper-music-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { setHost } from '../src/host/current';
import type { Host } from '../src/host/host';
import { MemoryHost } from '../src/host/memory-host';
import { openBenchApp, untilStill } from './browser';
import type { Figure } from './figure';
import { measureScrolling } from './scrolling';

const SONGS = 50_000;
/** The pages prepare what they need for later while nobody touches them. */
const CALM = 6000;
const TIMES = 5;

/** The music pages over a large library, and the way from a tap to the sound. */
export async function run(): Promise<Figure[]> {
  let liking = 0;
  const app = await openBenchApp({ songs: SONGS }, async (storage, phone) => {
    await storeSong(storage, phone);
    liking = await likeSongs(phone);
  });
  try {
    const { page } = app;
    const button = (name: string | RegExp) => page.getByRole('button', { name });
    await page.waitForTimeout(CALM);
    const main = '[data-route=MainRoute]';
    const tab = page.locator('nav').getByText('音乐');
    const pages = [await untilShown(tab, `${main} [data-sideways] [class*=card]`)];
    await page.waitForTimeout(CALM);
    for (const [title, route] of shelves) {
      const shelf = page
        .locator(main)
        .locator('section', { has: page.getByRole('heading', { name: title }) });
      const all = shelf.getByRole('button', { name: /^全部/ });
      pages.push(await untilShown(all, `[data-route=${route}] [class*=card]`));
      // Both shelves stand on the main route, so each round has to return there before the next
      // tap.
      await leave(page);
    }
    const search = '[data-route=MusicSearchRoute]';
    pages.push(await untilShown(button('搜索').first(), `${search} [class*=song]`));
    await page.waitForTimeout(3000); // the user types
    await page.getByPlaceholder('搜索歌曲、歌手或专辑').fill('海浪');
    const find = page.locator(search).getByRole('button', { name: '搜索', exact: true });
    // The first h2 of the search route has to contain 搜索结果; a heading with other words does not
    // end the count.
    const finding = await untilShown(find, `${search} h2`, '搜索结果');
    await leave(page);

    const library = page.locator(main).getByRole('button', { name: /^全部/ }).first();
    const opening = await untilShown(library, `${SONG_LIST} [class*=song]`);
    await page.waitForTimeout(CALM);
    const orders: number[] = [];
    // The last of these puts the latest stored songs first, which brings storeSong's 海浪 near the
    // top, where tapSong can find its row.
    for (const order of ['按标题(A-Z)', '按歌手(Z-A)', '入库顺序(前→后)', '入库顺序(后→前)']) {
      await button('排序').click();
      orders.push(await untilNewSongs(page.getByText(order)));
    }

    const starts: Start[] = [];
    for (let time = 0; time < TIMES; time++) {
      await untilStill(page);
      starts.push(await page.evaluate(tapSong, '海浪'));
      await page.locator('[data-route=music_now_playing]').waitFor();
      await page.goBack();
      await page.locator('[data-route=music_now_playing]').waitFor({ state: 'detached' });
    }
    const slowest = (step: keyof Start) => Math.max(...starts.map((start) => start[step]));
    // The song goes on, with the whole library as its queue.
    const scrolling = await measureScrolling(app);
    await leave(page);
    // deleteArtist runs while this list is built, after all the other measurements are done.
    return [
      figure('open the tab, the albums, the artists, the search; slowest', Math.max(...pages), 100),
      figure('from the tap on 搜索 to the results', finding, 50),
      figure('like 2,000 songs', liking, 3000),
      figure('open the song list', opening, 100),
      figure('change its order, the slowest of four', Math.max(...orders), 100),
      figure('from a tap on a song to "resetPlayer", slowest', slowest('resetPlayer'), 50),
      figure('from a tap on a song to "play", slowest', slowest('play'), 250),
      figure('delete an artist with 5,000 songs and hearts', await deleteArtist(page), 2000),
      ...scrolling,
    ];
  } finally {
    await app.close();
  }
}

const SONG_LIST = '[data-route=music_library]';
const shelves = [
  ['专辑', 'music_album_list'],
  ['艺术家', 'music_artist_list'],
] as const;

async function leave(page: Page): Promise<void> {
  await page.goBack();
  await untilStill(page);
}

/** From the tap to the frame that has such an element. */
function untilShown(tapped: Locator, selector: string, text = ''): Promise<number> {
  // The selector and the text travel as an argument because the function runs in the browser and
  // cannot reach variables of this process. The condition must not hold before the tap, or the
  // loop ends at once with a time close to zero.
  return tapped.evaluate(
    async (element: HTMLElement, [selector, text]) => {
      const isThere = () => document.querySelector(selector)?.textContent?.includes(text);
      const began = performance.now();
      element.click();
      while (!isThere()) {
        await new Promise(requestAnimationFrame);
        if (performance.now() - began > 5000) throw new Error(`${selector} does not come`);
      }
      return performance.now() - began;
    },
    [selector, text] as const,
  );
}

/** The backend hears of each heart, when it comes and when it goes. */
async function deleteArtist(page: Page): Promise<number> {
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  // The name must end in a space, a 5, three more digits and 首, so a count from 5000 to 5999 fits
  // and 500首 does not.
  await button(/ 5\d{3}首$/)
    .first()
    .click();
  await button('收藏全部').click();
  // The hearts are set before the deletion begins, so the time covers removing them too.
  await page.getByText('已收藏该歌手全部歌曲').waitFor();
  await page.locator('[data-route=music_artist_detail]').getByLabel('更多').first().click();
  await page.getByText('删除歌手').click();
  await untilStill(page);
  return untilShown(button('确认'), 'body', '删除成功');
}

/** As "like all" does; the backend hears of each. */
async function likeSongs(phone: Host): Promise<number> {
  setHost(new MemoryHost({ settings: phone.settings, http: fetched }));
  const { mediaApi } = await loggedIn('13800138000');
  const mirror = createDatabaseMirror(mediaApi);
  const { repository } = repositoryOver(await openAppDatabase(phone), { mirror });
  const songs = Array.from({ length: 2000 }, (_, index) =>
    ScraperMusicEntity.create({
      path: `nfs://bench/${index}.mp3`,
      duration: 1,
      scraperType: 'nfs',
      connectionId: 'bench',
    }),
  );
  // Storing the songs comes before the clock starts; only the likes and their way to the backend
  // are counted.
  await repository.insertScraperMusicList(songs);
  const began = performance.now();
  await repository.likeSongs(songs, began);
  let total: number | null = 0;
  // The loop ends when the backend's total is exactly 2,000, so the account must begin without
  // favourites. It waits 50 ms before each request, so the result can exceed the true moment by
  // about that pause and one request.
  while (total !== songs.length) {
    await new Promise((resolve) => setTimeout(resolve, 50));
    ({ total } = (await mediaApi.getMusicFavoritePage({ page: 1, pageSize: 1 })).data);
  }
  return performance.now() - began;
}

/** A real song of the phone, the newest of the library. */
async function storeSong(storage: string, phone: Host): Promise<void> {
  const song = '音乐/秦霜/海边来信/02 潮汐.mp3';
  cpSync(
    fileURLToPath(new URL(`../standins/media/${song}`, import.meta.url)),
    `${storage}/${song}`,
  );
  const { repository } = repositoryOver(await openAppDatabase(phone));
  // The file's absolute place goes into thirdPartId, and createdAt lies 1,000,000 ms, nearly 17
  // minutes, ahead, so that the song counts as newer than those stored up to then.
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
    // Only the first row is compared, so an order that leaves the same song on top would run into
    // the 5 second error.
    const first = () => {
      return document.querySelector('[data-route=music_library] [class*=song]')?.textContent;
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
  // The row has to be in the document already, for without a match nothing is clicked and the
  // promise never settles.
  const rows = [...document.querySelectorAll<HTMLElement>('[data-route=music_library] button')];
  const song = rows.find((button) => button.textContent?.startsWith(title));
  return new Promise((resolve) => {
    const began = performance.now();
    const times: Partial<Start> = {};
    // Replacing the method on the prototype also catches sockets that are already open, as they
    // look up send there at each call.
    WebSocket.prototype.send = function (data) {
      const text = typeof data === 'string' ? data : '';
      if (text.includes('"resetPlayer"')) times.resetPlayer = performance.now() - began;
      if (text.includes('"music_playback","method":"play"')) {
        // The original comes back with the first "play", so the next round wraps it afresh and not
        // a wrapper; this message is still sent on below.
        WebSocket.prototype.send = send;
        // A "resetPlayer" noted earlier replaces the 0: sent at 12 ms, with "play" at 80 ms, it
        // gives 12 and 80.
        resolve({ resetPlayer: 0, ...times, play: performance.now() - began });
      }
      send.call(this, data);
    };
    // The click runs its handlers at once, so send must be wrapped before it.
    song?.click();
  });
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, value, unit: 'ms', limit };
}
