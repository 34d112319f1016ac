/*
 * Compares the app with plain clients on folders shared over SMB and NFS: opening a long folder,
 * starting a film and scanning a library. run fills one temporary folder, shares it through both
 * servers, and takes both down at the end. browse measures its own limit first, then drives the
 * app from the page for adding sources to the phone's files and on to the share. The functions
 * that run in the page find their buttons without waiting, so the callers wait for them
 * beforehand.
 */
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { Shares } from '../host/shares/shares';
import { readServerPlace } from '../src/base/server-place';
import type { ServerProgram } from '../standins/shares/server-program';
import {
  installShareServers,
  startNfsServer,
  startSmbServer,
} from '../standins/shares/share-servers';
import { type BenchApp, openBenchApp, untilStill } from './browser';
import { eachOf, type Failure, type Figure } from './figure';
import { makeFilms } from './films';
import { measureScans } from './share-scan';

const FILES = 10_000;
/**
 * 500 folders of 20 films are the same 10,000 files that the long folder holds.
 */
const FOLDERS = Array<number>(500).fill(20);
const TIMES = 5;
const share = 'films';
const login = { username: 'films', password: 'films' };

/** Films on real servers of this computer. */
export async function run(): Promise<(Figure | Failure)[]> {
  installShareServers();
  const folder = mkdtempSync(join(tmpdir(), 'bench-shares-'));
  const film = fileURLToPath(new URL('../standins/media/电影/远星：启程 (2019)', import.meta.url));
  cpSync(film, join(folder, '电影'), { recursive: true });
  // The same function fills the phone's storage in browse, so the phone and the share show equally
  // long folders.
  fillFolder(folder);
  makeFilms(join(folder, 'scan'), FOLDERS);
  const smb = await startSmbServer({ folder, share, ...login });
  const nfs = await startNfsServer({ folder, share });
  try {
    return await eachOf({
      'SMB folder': () => browse('SMB', smb),
      'NFS folder': () => browse('NFS', nfs),
      scans: () => measureScans({ folder: join(folder, 'scan'), smb: smb.address, share, login }),
    });
  } finally {
    await smb.close();
    await nfs.close();
    // Removed only after both servers have stopped, since they share this folder.
    rmSync(folder, { recursive: true });
  }
}

async function browse(kind: 'SMB' | 'NFS', server: ServerProgram): Promise<Figure[]> {
  // Taken before the app opens, so the two do not compete for the server.
  const listing = await timeOfClient(kind, server);
  const app = await openBenchApp({}, fillFolder);
  try {
    await app.page.getByText('添加资源', { exact: true }).first().click();
    await app.page.getByRole('button', { name: '本地' }).click();
    const local = await timeOfFolder(app.page);
    // The first step leaves the long folder, the second the phone's files; then the page for
    // adding a source is there again.
    await leaveFolder(app.page);
    await leaveFolder(app.page);
    await addShare(app, kind, server);
    const opening = await timeOfFolder(app.page);
    await leaveFolder(app.page);
    const pictures = await playFilm(app.page);
    // The limit for opening is itself measured: if the bare client needs 300 ms and the phone's
    // own folder 200 ms, the app may take 500 ms for the share.
    return [
      {
        name: `${kind}: open a folder of 10,000 files`,
        value: opening,
        unit: 'ms',
        limit: listing + local,
      },
      {
        name: `${kind}: first picture after the tap on play, slowest`,
        value: Math.max(...pictures),
        unit: 'ms',
        limit: 1000,
      },
    ];
  } finally {
    await app.close();
  }
}

async function leaveFolder(page: Page): Promise<void> {
  // The selector matches the end of the route's name, so one function serves the phone's files and
  // both kinds of share.
  await page.locator('[data-route$=ShowRoute]').getByRole('button', { name: '返回' }).click();
  await untilStill(page);
}

function fillFolder(folder: string): void {
  const path = join(folder, '很多');
  mkdirSync(path, { recursive: true });
  for (let i = 0; i < FILES; i++) writeFileSync(join(path, `守望者 ${i}.2024.mkv`), '');
}

/** What the client needs for the folder without the app. */
async function timeOfClient(kind: 'SMB' | 'NFS', { address }: ServerProgram): Promise<number> {
  const shares = new Shares();
  const place = readServerPlace(address);
  const server = kind === 'SMB' ? shares.smb(place, { domain: '', ...login }) : shares.nfs(place);
  // The share's top is listed first and not timed, so what only a first request costs stays out of
  // the result.
  await server.list(`/${share}`);
  const began = performance.now();
  await server.list(`/${share}/很多`);
  const time = performance.now() - began;
  await shares.close();
  return time;
}

async function addShare({ page }: BenchApp, kind: string, server: ServerProgram): Promise<void> {
  await page.getByRole('button', { name: kind }).click();
  await page.getByLabel('地址').fill(server.address);
  // Only SMB has a login here; the NFS client above gets none either.
  if (kind === 'SMB') {
    await page.getByLabel('用户名').fill(login.username);
    await page.getByLabel('密码', { exact: true }).fill(login.password);
  }
  await page.getByText('点击选择共享路径').click();
  await page.getByRole('button', { name: share }).click();
}

async function timeOfFolder(page: Page): Promise<number> {
  // openFolder throws if the row is missing, and rows still moving would disturb the time, hence
  // both waits.
  await page.getByText('很多', { exact: true }).waitFor();
  await untilStill(page);
  return page.evaluate(openFolder);
}

/** Runs in the page: from the tap until the rows have been drawn. */
async function openFolder(): Promise<number> {
  const route = document.querySelector('[data-route$=ShowRoute]')!;
  const began = performance.now();
  [...route.querySelectorAll('button')]
    .find((each) => each.textContent?.startsWith('很多'))!
    .click();
  while (!route.textContent?.includes('守望者')) await new Promise(requestAnimationFrame);
  // A frame callback runs before its frame is painted. The timer set within it fires afterwards,
  // so the painting is counted too.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - began;
}

async function playFilm(page: Page): Promise<number[]> {
  // The film's folder is ticked and imported into the library, because playing starts from the
  // film's detail page.
  await page.getByRole('checkbox', { name: '电影' }).click();
  await page.getByRole('button', { name: '导入影视库' }).click();
  await page.locator('[data-route=MainRoute]').getByText('远星：启程').first().click();
  await page.locator('[data-route=MediaDetailRoute]').getByText('剧情介绍').waitFor();
  await untilStill(page);
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    times.push(await page.evaluate(playUntilPicture));
    await page.goBack();
    // An old player left in the page would already have a picture, and the next round would end at
    // once.
    await page.locator('[data-player]').waitFor({ state: 'detached' });
  }
  return times;
}

/** Runs in the page. */
async function playUntilPicture(): Promise<number> {
  const buttons = document.querySelectorAll<HTMLElement>('[data-route=MediaDetailRoute] button');
  const began = performance.now();
  // The button may offer to play or to resume, depending on whether the film was played before, so
  // both texts are accepted.
  [...buttons].find((button) => /^(播放|续播)/.test(button.textContent ?? ''))!.click();
  // The video lies in the player's shadow root, which document.querySelector does not look into.
  const video = () => document.querySelector('[data-player]')?.shadowRoot?.querySelector('video');
  // A missing video counts as 0, so the loop also waits for the player to appear.
  while ((video()?.readyState ?? 0) < HTMLMediaElement.HAVE_CURRENT_DATA) {
    await new Promise(requestAnimationFrame);
  }
  return performance.now() - began;
}
