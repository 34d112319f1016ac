/*
 * Measures the download of a large film over WebDAV, the longest task of the page meanwhile, and
 * the scrolling of a long list of downloads. The film, its server and the database rows are
 * prepared in the callback of `openBenchApp`, before the page is opened, so that the app finds
 * them at its start. After that the page is driven by its visible texts, which is why the title,
 * the file name and the stored row have to agree.
 */
import { closeSync, ftruncateSync, mkdirSync, openSync } from 'node:fs';
import { join } from 'node:path';
import { startStandardWebDav } from '../scripts/standard-web-dav';
import { WebDavConnection } from '../src/database/connections/web-dav-connection';
import { DownloadStatus, DownloadTaskEntity } from '../src/database/downloads/download-task-entity';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { madeUpLibrary } from '../src/database/testing/made-up-library';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import type { Host } from '../src/host/host';
import { standardToken } from '../src/sources/webdav/standard-token';
import { openBenchApp } from './browser';
import type { Figure } from './figure';
import { measureScrolling } from './scrolling';

const MEGABYTES = 1000;
/**
 * Both the number of videos in the library and the number of stored downloads.
 */
const DOWNLOADS = 1000;
const login = { username: 'anna', password: 'secret' };

/** A large film from a server on this computer, and the list of many downloads. */
export async function run(): Promise<Figure[]> {
  // Started in the callback, as it serves the storage folder that is only known there; kept out
  // here so that it can be closed at the end.
  let server: Awaited<ReturnType<typeof startStandardWebDav>> | undefined;
  const app = await openBenchApp({ videos: DOWNLOADS }, async (storage, phone) => {
    mkdirSync(storage, { recursive: true });
    const film = openSync(join(storage, '远航.mkv'), 'w');
    // Stretches the empty file to 1,048,576,000 bytes, which read as zeros, without a buffer of
    // that size.
    ftruncateSync(film, MEGABYTES * 2 ** 20);
    closeSync(film);
    server = await startStandardWebDav(storage, login);
    await storeDownloads(phone, server.port);
  });
  try {
    const { page } = app;
    // The exact text rules out longer titles that contain this one; the first match is enough, as
    // the title may stand in several rows.
    await page.locator('[data-route=MainRoute]').getByText('远航', { exact: true }).first().click();
    const detail = page.locator('[data-route=MediaDetailRoute]');
    await detail.getByRole('button', { name: '更多' }).click();
    await detail.getByRole('menuitem', { name: '下载' }).click();
    const choice = page.locator('[data-route=MediaDownloadRoute]');
    const start = choice.getByRole('button', { name: '下载', exact: true });
    await page.waitForTimeout(3000); // the page behind has found its pictures
    // Set within the work, because `watch` hands back only its own figures. This also keeps the
    // 100 ms that `watch` waits at its end out of the time.
    let seconds = 0;
    const { longestTask } = await app.watch(async () => {
      const began = performance.now();
      await start.click();
      await choice.getByText('已下载').waitFor();
      seconds = (performance.now() - began) / 1000;
    });
    // `measureScrolling` gets the app as it stands, so the list has to be open by then.
    await choice.getByRole('button', { name: '查看我的下载' }).click();
    await page.locator('[data-route=DownloadManagementRoute]').getByText('全部开始').waitFor();
    await page.waitForTimeout(1000);
    // The limit of the download is 1000 / 100 = 10 seconds, or 100 MB a second.
    return [
      { name: 'download 1,000 MB', value: seconds, unit: 's', limit: MEGABYTES / 100 },
      { name: 'longest task of the page meanwhile', value: longestTask, unit: 'ms', limit: 50 },
      ...(await measureScrolling(app)),
    ];
  } finally {
    // The app goes first, so that nothing reads from the server any more when it closes.
    await app.close();
    server?.close();
  }
}

async function storeDownloads(phone: Host, port: string): Promise<void> {
  const { repository } = repositoryOver(await openAppDatabase(phone));
  // Ties the film to its file: `connectionId` has to equal the id of the connection saved below,
  // and `thirdPartId` is the path on that server.
  const place = { scraperType: 'webdav', connectionId: 'bench', thirdPartId: '/远航.mkv' };
  const path = 'webdav://bench/远航.mkv';
  // Nearly 17 minutes ahead, so that the film is newer than any row stamped with the present time
  // during the preparation.
  const createdAt = Date.now() + 1_000_000;
  await repository.saveScraperMediaEntityList([
    ScraperMediaEntity.create({
      ...place,
      path,
      title: '远航',
      mediaType: 'movie',
      mediaId: 77,
      createdAt,
    }),
  ]);
  const connection = { id: 'bench', name: '书房', url: `http://127.0.0.1:${port}`, createdAt: 1 };
  const token = standardToken(login, '');
  await repository.saveWebDavConnection(
    WebDavConnection.create({ ...connection, ...login, token }),
  );
  // Only the source of paths, titles and ids for the tasks; these rows are not stored here.
  const { media } = madeUpLibrary({ videos: DOWNLOADS, songs: 0 });
  for (const [index, row] of media.slice(0, DOWNLOADS).entries()) {
    // Index 0 is paused, 1 and 2 are completed, 3 is paused again: 334 paused and 666 completed
    // tasks.
    const isCompleted = index % 3 > 0;
    // The loaded bytes grow with the index from 400,000,000 to 1,399,000,000, so that they stay
    // below the total and no two rows show the same amount.
    await repository.saveDownloadTask(
      DownloadTaskEntity.create({
        ...{
          mediaPath: row.path,
          mediaTitle: row.title ?? row.name ?? '',
          mediaType: row.mediaType,
        },
        ...{ scraperType: row.scraperType, connectionId: row.connectionId },
        ...{ thirdPartId: row.thirdPartId, seasonNumber: row.season, episodeNumber: row.episode },
        ...{ fileName: `${index}.mkv`, localPath: `/data/app/documents/downloads/${index}.mkv` },
        status: isCompleted ? DownloadStatus.completed : DownloadStatus.paused,
        downloadedBytes: 400_000_000 + index * 1_000_000,
        totalBytes: 1_500_000_000,
        ...{ createdAt: index, updatedAt: index },
      }),
    );
  }
}
