/*
 * Puts a film on a phone as a finished download leaves it: the file itself, a library entry and a
 * completed task. `storeDownload` has `storeFilm` write the file first, because the task needs its
 * path.
 */
import { readFile } from 'node:fs/promises';
import { DownloadStatus, DownloadTaskEntity } from '../src/database/downloads/download-task-entity';
import { ScraperMediaEntity } from '../src/database/library/scraper-media-entity';
import { openAppDatabase } from '../src/database/open-app-database';
import { repositoryOver } from '../src/database/testing/open-memory-database';
import type { Host } from '../src/host/host';

/**
 * Serves twice: below the phone's storage folder and below `standins/media`, where the content
 * comes from.
 */
const film = '电影/远星：启程 (2019)/远星：启程 (2019) 720p.webm';

/** Answers the path on the phone. */
export async function storeFilm(phone: Host): Promise<string> {
  const path = `${(await phone.files.folders()).storage}/${film}`;
  const content = await readFile(new URL(`../standins/media/${film}`, import.meta.url));
  await phone.files.write(path, content);
  return path;
}

export const connectionId = '0123456789abcdef0123456789abcdef';
/**
 * Spread into both records, so that the entry and the task name the same film on the same
 * connection.
 */
const shared = {
  scraperType: 'samba',
  connectionId,
  thirdPartId: '/films/远星.mkv',
  mediaType: 'movie',
};
export const mediaPath = `samba://${connectionId}/films/远星.mkv`;

/** A film of a share that was downloaded; the share itself is out of reach. */
export async function storeDownload(phone: Host): Promise<void> {
  const localPath = await storeFilm(phone);
  const { repository } = repositoryOver(await openAppDatabase(phone));
  await repository.saveScraperMediaEntityList([
    ScraperMediaEntity.create({ ...shared, path: mediaPath, title: '远星', mediaId: 77 }),
  ]);
  // `localPath` leads to the webm that was written above; the byte counts only equal each other,
  // as at the end of a download.
  await repository.saveDownloadTask(
    DownloadTaskEntity.create({
      ...shared,
      mediaPath,
      mediaTitle: '远星',
      fileName: '远星.mkv',
      localPath,
      status: DownloadStatus.completed,
      downloadedBytes: 1,
      totalBytes: 1,
      createdAt: 1,
      updatedAt: 1,
    }),
  );
}
