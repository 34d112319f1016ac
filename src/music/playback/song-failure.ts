import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { titleOf } from '../songs/song-texts';

/** Why a song does not play. */
export interface SongFailure {
  /** The file is gone or broken: the queue goes on without it. Otherwise the way to it is cut. */
  readonly isOfFile: boolean;
  readonly reason: string;
}

/** What the host's player means by the code of its failure. */
export function hostFailure(code: unknown): SongFailure {
  if (code === 'missing') return { isOfFile: true, reason: '文件不存在' };
  if (code === 'unreadable') return { isOfFile: true, reason: '文件已损坏或格式不支持' };
  return { isOfFile: false, reason: '读取中断，请检查网络' };
}

export function tellFailedSong(song: ScraperMusicEntity, { reason }: SongFailure): void {
  dialogHost.showToast(`“${titleOf(song)}”无法播放：${reason}`, 'warning');
}

/** Of one song the user has heard already; a row of them is told once, at its end. */
export function tellSkipped(paths: ReadonlySet<string>): void {
  if (paths.size > 1) dialogHost.showToast(`已跳过 ${paths.size} 首无法播放的歌曲`, 'warning');
}
