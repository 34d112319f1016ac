import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startStandardWebDav } from '../scripts/standard-web-dav';
import { WebDavConnection } from '../src/database/connections/web-dav-connection';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import { LocalSource } from '../src/sources/local/local-source';
import type { SourceDriver } from '../src/sources/source-driver';
import { standardToken } from '../src/sources/webdav/standard-token';
import { WebDavManager } from '../src/sources/webdav/web-dav-manager';
import { WebDavSource } from '../src/sources/webdav/web-dav-source';
import { readWholeFolder } from '../src/sources/whole-folder';
import { openBenchApp } from './browser';
import type { Figure } from './figure';
import { onScanPage } from './scan-page';

const login = { username: 'anna', password: 'secret' };

/** Films on a real WebDAV server of this computer. */
export async function run(): Promise<Figure[]> {
  return [...(await openLongFolder()), ...(await scanServer())];
}

function connectionTo(port: string): WebDavConnection {
  const url = `http://127.0.0.1:${port}`;
  const row = { id: 'bench', name: '我的WebDAV', url, createdAt: 1, ...login };
  return WebDavConnection.create({ ...row, token: standardToken(login, '') });
}

/** As long as a local folder takes, and the time that the server needs by itself. */
async function openLongFolder(): Promise<Figure[]> {
  let server: Awaited<ReturnType<typeof startStandardWebDav>> | undefined;
  const app = await openBenchApp({}, async (storage, phone) => {
    mkdirSync(join(storage, '电影'), { recursive: true });
    for (let i = 0; i < 10_000; i++) {
      writeFileSync(join(storage, '电影', `长夜守望者 ${i}.2024.mkv`), '');
    }
    server = await startStandardWebDav(storage, login);
    const { repository } = repositoryOver(await openAppDatabase(phone));
    await repository.saveWebDavConnection(connectionTo(server.port));
  });
  try {
    const { page } = app;
    await page.locator('[data-route=MainRoute]').getByRole('button', { name: '文件夹' }).click();
    await page.getByRole('button', { name: '我的WebDAV' }).first().click();
    await page.getByText('电影', { exact: true }).waitFor();
    await page.waitForTimeout(500); // the page has slid in
    const ownTime = await serverTime(server!.port);
    let value = 0;
    const { longestTask } = await app.watch(async () => {
      value = await page.evaluate(openFolder);
    });
    return [
      {
        name: 'open a folder of 10,000 files on WebDAV',
        value,
        unit: 'ms',
        limit: Math.round(ownTime + 500),
      },
      { name: 'longest task meanwhile', value: longestTask, unit: 'ms', limit: 50 },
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
  const answer = await fetch(address, {
    method: 'PROPFIND',
    headers: { authorization, depth: '1' },
  });
  await answer.arrayBuffer();
  return performance.now() - began;
}

/** Runs in the page: from the tap until the rows have been drawn. */
async function openFolder(): Promise<number> {
  const route = document.querySelector('[data-route=WebDavShowRoute]')!;
  const began = performance.now();
  [...route.querySelectorAll('button')]
    .find((each) => each.textContent?.startsWith('电影'))!
    .click();
  while (!route.textContent?.includes('长夜守望者')) await new Promise(requestAnimationFrame);
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - began;
}

/** Listings and backend work side by side, so a scan takes as long as the slower of the two. */
function scanServer(): Promise<Figure[]> {
  return onScanPage(Array<number>(500).fill(20), async (page) => {
    const { host, database, repository, storageFolder, scan } = page;
    const server = await startStandardWebDav(storageFolder, login);
    try {
      await repository.saveWebDavConnection(connectionTo(server.port));
      const manager = new WebDavManager(database.webDavConnectionDao);
      const source = new WebDavSource(manager, repository);
      const listings = await listAll(source, 'bench');
      // Local folders answer at once: what is left is the backend.
      const backend = await scan(new LocalSource(host.files), '', 10_000);
      const { seconds, longestTask } = await scan(source, 'bench', 10_000);
      return [
        { name: 'list 500 folders on WebDAV', value: listings, unit: 's', limit: 10 },
        {
          name: 'scan 10,000 films in them',
          value: seconds,
          unit: 's',
          limit: Math.round(1.2 * Math.max(listings, backend.seconds) * 10) / 10,
        },
        { name: 'longest task of the page meanwhile', value: longestTask, unit: 'ms', limit: 50 },
      ];
    } finally {
      server.close();
    }
  });
}

async function listAll(source: SourceDriver, connectionId: string): Promise<number> {
  const began = performance.now();
  const folders = await readWholeFolder(source, { connectionId, thirdPartId: null });
  for (const { thirdPartId } of folders)
    await readWholeFolder(source, { connectionId, thirdPartId });
  return (performance.now() - began) / 1000;
}
