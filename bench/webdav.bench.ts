/*
 * Measures the app with a standard WebDAV server on this computer: opening a folder of 10,000
 * files, playing a film from it, and scanning 500 folders. The limits for opening and scanning are
 * not fixed but come from timing the parts alone, on the same machine and in the same run.
 * openLongFolder drives the app through its pages, while scanServer scans twice through scanFilms,
 * once with listings fetched beforehand and once for real.
 */
import { cpSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { startStandardWebDav } from '../scripts/standard-web-dav';
import { WebDavConnection } from '../src/database/connections/web-dav-connection';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import type { ListingPage, SourceDriver, SourceFolder } from '../src/sources/source-driver';
import { standardToken } from '../src/sources/webdav/standard-token';
import { openBenchApp, untilStill } from './browser';
import { eachOf, type Failure, type Figure } from './figure';
import { makeFilms } from './films';
import { openScanPage } from './scan-page';

const FILM = '../standins/media/电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';
const login = { username: 'anna', password: 'secret' };

/** Films on a real WebDAV server of this computer. */
export async function run(): Promise<(Figure | Failure)[]> {
  return eachOf({ 'long folder': openLongFolder, scan: scanServer });
}

function connectionTo(port: string): WebDavConnection {
  const url = `http://127.0.0.1:${port}`;
  const row = { id: 'bench', name: '我的WebDAV', url, createdAt: 1, ...login };
  return WebDavConnection.create({ ...row, token: standardToken(login, '') });
}

/** As long as the same folder takes on the phone, and the time that the server needs by itself. */
async function openLongFolder(): Promise<Figure[]> {
  // Started inside the callback, because the storage folder it serves is known only there.
  // TypeScript does not follow that assignment, hence the undefined in the type.
  let server: Awaited<ReturnType<typeof startStandardWebDav>> | undefined;
  const app = await openBenchApp({}, async (storage, phone) => {
    mkdirSync(join(storage, '电影'), { recursive: true });
    // Server and phone use the same storage, so both sources list exactly these files. openFolder
    // waits for the beginning of their names.
    for (let i = 0; i < 10_000; i++) {
      writeFileSync(join(storage, '电影', `长夜守望者 ${i}.2024.mkv`), '');
    }
    cpSync(fileURLToPath(new URL(FILM, import.meta.url)), join(storage, '远星.webm'));
    server = await startStandardWebDav(storage, login);
    const { repository } = repositoryOver(await openAppDatabase(phone));
    await repository.saveWebDavConnection(connectionTo(server.port));
  });
  try {
    const { page } = app;
    await page.locator('[data-route=MainRoute]').getByRole('button', { name: '文件夹' }).click();
    // Opens a source from the list of sources and then its long folder. The waits come before the
    // watch, so only the folder itself is timed.
    const open = async (source: string, route: string) => {
      await page.getByRole('button', { name: source }).first().click();
      await page.locator(`[data-route=${route}]`).getByText('电影', { exact: true }).waitFor();
      await untilStill(page);
      let time = 0;
      const { longestTask } = await app.watch(async () => {
        time = await page.evaluate(openFolder, route);
      });
      return { time, longestTask };
    };
    const local = await open('本地文件', 'LocalFileShowRoute');
    const back = page.locator('[data-route=LocalFileShowRoute]').getByLabel('返回');
    // Once out of the folder and once out of the source, back to the list that open starts from.
    for (let folder = 0; folder < 2; folder++) await back.click();
    const ownTime = await serverTime(server!.port);
    const { time, longestTask } = await open('我的WebDAV', 'WebDavShowRoute');
    // With 180.4 ms for the phone's folder and 95.3 ms for the server, the limit is 276 ms.
    const limit = Math.round(local.time + ownTime);
    // Back to the server's top folder, where the film to play lies.
    await page.locator('[data-route=WebDavShowRoute]').getByLabel('返回').click();
    const firstPicture = await playFilm(page);
    return [
      { name: 'open a folder of 10,000 files on WebDAV', value: time, unit: 'ms', limit },
      { name: 'longest task meanwhile', value: longestTask, unit: 'ms', limit: 50 },
      {
        name: 'first picture after the tap on a film',
        value: firstPicture,
        unit: 'ms',
        limit: 1000,
      },
    ];
  } finally {
    await app.close();
    server?.close();
  }
}

async function serverTime(port: string): Promise<number> {
  const began = performance.now();
  const authorization = `Basic ${btoa(`${login.username}:${login.password}`)}`;
  const address = `http://127.0.0.1:${port}/${encodeURIComponent('电影')}/`;
  // Depth 1 asks for the folder and its direct members, which is what a listing needs.
  const answer = await fetch(address, {
    method: 'PROPFIND',
    headers: { authorization, depth: '1' },
  });
  // The body is read to its end, so the time includes the transfer and not only the headers.
  await answer.arrayBuffer();
  return performance.now() - began;
}

/** Runs in the page: from the tap until the rows have been drawn. */
async function openFolder(routeName: string): Promise<number> {
  const route = document.querySelector(`[data-route=${routeName}]`)!;
  const began = performance.now();
  [...route.querySelectorAll('button')]
    .find((each) => each.textContent?.startsWith('电影'))!
    .click();
  while (!route.textContent?.includes('长夜守望者')) await new Promise(requestAnimationFrame);
  // The timer fires after the frame has been painted, so drawing the rows is part of the time.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - began;
}

/** From the tap on a film until its first picture can be seen. */
async function playFilm(page: Page): Promise<number> {
  const film = page.getByText('远星.webm');
  await film.waitFor();
  const began = performance.now();
  await film.click();
  // Unlike document.querySelector, a Playwright locator looks into open shadow roots and waits for
  // the video to exist. The clock runs outside the page, so the calls into it are counted as well.
  await page.locator('[data-player] video').evaluate(async (video: HTMLVideoElement) => {
    while (video.readyState < video.HAVE_CURRENT_DATA) await new Promise(requestAnimationFrame);
  });
  return performance.now() - began;
}

/** Listings and backend work side by side, so a scan takes as long as the slower of the two. */
async function scanServer(): Promise<Figure[]> {
  let listings = 0;
  // The first scan gets its listings from memory, so its seconds are those of the backend's side.
  // The time for fetching them is kept apart in listings.
  const backend = await scanFilms(async (source) => {
    const began = performance.now();
    const listed = await listAll(source);
    listings = (performance.now() - began) / 1000;
    const list = async ({ thirdPartId }: SourceFolder) => listed.get(thirdPartId)!;
    // Only list is replaced; whatever else the scan uses is inherited from the real driver through
    // the prototype.
    return Object.assign(Object.create(source) as SourceDriver, { list });
  });
  const { seconds, longestTask } = await scanFilms(async (source) => source);
  // 1.2 times the slower part, rounded to a tenth: 4.56 s gives 54.72, rounded 55, and so 5.5 s.
  const limit = Math.round(12 * Math.max(listings, backend.seconds)) / 10;
  return [
    { name: 'scan 10,000 films in 500 folders on WebDAV', value: seconds, unit: 's', limit },
    { name: 'longest task of the page meanwhile', value: longestTask, unit: 'ms', limit: 50 },
  ];
}

/**
 * Each call has its own page, films and server, so the second scan does not profit from the first.
 * choose is awaited before the scan begins, so what it does is not part of the scan's seconds.
 */
async function scanFilms(choose: (source: SourceDriver) => Promise<SourceDriver>) {
  const folders = Array<number>(500).fill(20);
  const page = await openScanPage((storage) => makeFilms(storage, folders));
  const server = await startStandardWebDav(page.storageFolder, login);
  try {
    await page.repository.saveWebDavConnection(connectionTo(server.port));
    // The id must be the one that connectionTo gives its row.
    return await page.scan(await choose(page.sources.of('webdav')), 10_000, 'bench');
  } finally {
    // The server goes first, because it serves the page's storage folder.
    server.close();
    await page.close();
  }
}

/** Every folder by its path; null for the first. */
async function listAll(source: SourceDriver): Promise<Map<string | null, ListingPage>> {
  const request = { purpose: 'scan', sort: null, mark: null } as const;
  const list = (thirdPartId: string | null) =>
    source.list({ connectionId: 'bench', thirdPartId }, request);
  const top = await list(null);
  const listed = new Map<string | null, ListingPage>([[null, top]]);
  // One folder after the other, and only one level below the top. A folder lying deeper would be
  // missing from the map, so the films must not be nested further.
  for (const { thirdPartId } of top.entries) listed.set(thirdPartId, await list(thirdPartId));
  return listed;
}
