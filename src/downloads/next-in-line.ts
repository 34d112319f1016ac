import { DownloadStatus } from '../database/downloads/download-task-entity';
import type { Download } from './download';

/** Those that may begin now, in the order in which they were asked for. */
export function nextInLine(
  downloads: readonly Download[],
  running: ReadonlySet<Download>,
  atOnce: number,
): readonly Download[] {
  if (running.size >= atOnce) return [];
  return downloads
    .filter((download) => download.task.status === DownloadStatus.waiting && !running.has(download))
    .sort((one, other) => (one.task.id ?? 0) - (other.task.id ?? 0))
    .slice(0, atOnce - running.size);
}
