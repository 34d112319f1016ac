/*
 * Turns the record and speed of a download into short Chinese texts. The functions keep no state
 * and work from what they are given at each call; a part that is not known is left out.
 */
import { FileUtils } from '../base/file-utils';
import {
  DownloadStatus,
  type DownloadTaskEntity,
} from '../database/downloads/download-task-entity';
import type { Download } from './download';

type Numbered = Pick<DownloadTaskEntity, 'seasonNumber' | 'episodeNumber' | 'episodeName'>;

/** "第2季 第3集 雾起"; "" for a film. */
export function episodeText({ seasonNumber, episodeNumber, episodeName }: Numbered): string {
  const season = seasonNumber ? `第${seasonNumber}季 ` : '';
  // An episode number of 0 counts as none, and then the season is left out too.
  return episodeNumber ? season + numberedName(episodeNumber, episodeName) : (episodeName ?? '');
}

/** Names that count by themselves are not counted twice. */
export function numberedName(episodeNumber: number | null, name: string | null): string {
  if (!episodeNumber) return name ?? '';
  if (!name) return `第${episodeNumber}集`;
  return /^第.*集/.test(name) ? name : `第${episodeNumber}集 ${name}`;
}

const texts: Record<number, string> = {
  [DownloadStatus.waiting]: '等待下载',
  [DownloadStatus.downloading]: '正在下载',
  [DownloadStatus.completed]: '已下载',
  [DownloadStatus.failed]: '下载失败',
  [DownloadStatus.cancelled]: '已取消',
  [DownloadStatus.paused]: '已暂停',
};

/** How it stands with a download, in a few words. */
export function stateText({ task, speed }: Download): string {
  // The error goes first: while a retry is pending the status is still downloading, and only the
  // error tells of the wait.
  if (task.error) return task.error;
  return speed >= 1
    ? `${FileUtils.formatFileSize(Math.round(speed))}/s`
    : (texts[task.status] ?? '');
}

/** "12.0 MB / 1.2 GB"; "" before anything is known. */
export function sizeText({ task, isCompleted }: Download): string {
  const { downloadedBytes, totalBytes } = task;
  const received = FileUtils.formatFileSize(downloadedBytes);
  if (isCompleted) return received;
  // A total of 0 means that the size is not known yet, so only what has arrived is shown.
  if (totalBytes > 0) return `${received} / ${FileUtils.formatFileSize(totalBytes)}`;
  return downloadedBytes > 0 ? received : '';
}
