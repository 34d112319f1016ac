import type { Episode } from '../backend/episodes';
import { FileUtils } from '../base/file-utils';
import { lastSegment } from '../base/paths';
import { DownloadStatus, DownloadTaskEntity } from '../database/downloads/download-task-entity';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';
import type { Host } from '../host/host';

/** Names of files may have 255 bytes; a Chinese sign has three. */
const LONGEST_NAME = 60;

export function downloadTitle({ title, name, originFileName }: ScraperMediaEntity): string {
  return title || name || originFileName || '未命名视频';
}

/** The record of a film, or of one episode of the season that the row stands for. */
export function newDownload(
  media: ScraperMediaEntity,
  { episode, season, now }: { episode: Episode | null; season: number | null; now: number },
): DownloadTaskEntity {
  const seasonNumber = season ?? episode?.seasonNumber ?? media.season ?? 0;
  const thirdPartId = episode?.thirdPartId || media.thirdPartId;
  const mediaTitle = downloadTitle(media);
  const number = (value: number) => `${value}`.padStart(2, '0');
  const mark = episode ? ` S${number(seasonNumber)}E${number(episode.episodeNumber ?? 0)}` : '';
  const ending = endingOf(thirdPartId) || (episode ? '' : endingOf(media.originFileName));
  return DownloadTaskEntity.create({
    mediaPath: media.path,
    mediaTitle,
    mediaType: media.mediaType,
    scraperType: media.scraperType,
    connectionId: media.connectionId,
    thirdPartId,
    seasonNumber,
    episodeNumber: episode?.episodeNumber,
    episodeName: episode?.name,
    fileName: `${plainName(mediaTitle)}${mark}${ending}`,
    localPath: '',
    status: DownloadStatus.waiting,
    downloadedBytes: 0,
    totalBytes: 0,
    createdAt: now,
    updatedAt: now,
  });
}

/** Two downloads are of one file. */
export function fileKey({
  scraperType,
  connectionId,
  thirdPartId,
  mediaPath,
}: Pick<DownloadTaskEntity, 'scraperType' | 'connectionId' | 'thirdPartId' | 'mediaPath'>): string {
  return JSON.stringify([scraperType, connectionId ?? '', thirdPartId ?? mediaPath]);
}

/** Where the file lies for good, once it has had a place. */
export async function placeOnPhone(
  task: DownloadTaskEntity,
  address: string,
  files: Pick<Host['files'], 'folders'>,
): Promise<{ fileName: string; localPath: string }> {
  if (task.localPath) return task;
  const fileName = storedName(task, address);
  return { fileName, localPath: `${(await files.folders()).documents}/downloads/${fileName}` };
}

/** No other download has this id. */
function storedName({ id, fileName }: DownloadTaskEntity, address: string): string {
  const known = endingOf(fileName);
  const ending = known || endingOf(decoded(new URL(address).pathname)) || '.mp4';
  return `${fileName.slice(0, fileName.length - known.length)} (${id})${ending}`;
}

/** ".mkv", or "" where the name does not tell; drives name their files by numbers. */
function endingOf(name: string | null): string {
  const file = lastSegment(name ?? '');
  const dot = file.lastIndexOf('.');
  return dot >= 0 && FileUtils.isVideoFile(file) ? file.slice(dot).toLowerCase() : '';
}

function plainName(title: string): string {
  const signs = [...title.replace(/[\\/:*?"<>|\p{Cc}]/gu, ' ').replace(/^\.+/, '')];
  return signs.slice(0, LONGEST_NAME).join('').trim() || '视频';
}

function decoded(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}
