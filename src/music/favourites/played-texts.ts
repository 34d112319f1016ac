import type { ScraperMusicEntity } from '../../database/music/scraper-music-entity';

export function songSubtitle({ artist, album }: ScraperMusicEntity): string {
  return [artist?.trim(), album?.trim()].filter(Boolean).join(' · ');
}

/** With how long ago it was played, where that is known. */
export function playedSubtitle(
  song: ScraperMusicEntity,
  watchedAt: number | null,
  now: number,
): string {
  const names = songSubtitle(song) || '未知歌手';
  return watchedAt === null ? names : `${names} · ${timeAgo(watchedAt, now)}`;
}

const MINUTE = 60_000;

/** The history of videos writes it without blanks. */
function timeAgo(watchedAt: number, now: number): string {
  const minutes = Math.floor((now - watchedAt) / MINUTE);
  const hours = Math.floor(minutes / 60);
  if (hours >= 24) return `${Math.floor(hours / 24)} 天前`;
  if (hours >= 1) return `${hours} 小时前`;
  return minutes < 1 ? '刚刚' : `${minutes} 分钟前`;
}
