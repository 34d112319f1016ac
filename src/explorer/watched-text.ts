/*
 * Builds the watched caption from a history row, with season and episode in front when both are
 * usable.
 */
import type { ScraperMediaHistoryEntity } from '../database/history/scraper-media-history-entity';

/** How far a file was watched: "第1季 第3集 · 已看 40%". */
export function watchedText(history: ScraperMediaHistoryEntity): string {
  const { watchDuration, totalDuration, season, episode } = history;
  // Unknown or sub-1 totals count as 0%, which also avoids dividing by zero; 1200 of 3000 gives
  // 40%.
  const progress =
    watchDuration !== null && totalDuration !== null && totalDuration >= 1
      ? watchDuration / totalDuration
      : 0;
  const watched = `已看 ${(progress * 100).toFixed(0)}%`;
  if (!episode || episode < 0 || season === null) return watched;
  return `${season < 1 ? '特别篇' : `第${season}季`} 第${episode}集 · ${watched}`;
}
