import type { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { getGenreNames } from '../genres';

/** The line under a slide's title: its year and its genres. */
export function slideInfo({ releaseDate, firstAirDate, genreIds }: ScraperMediaEntity): string {
  const year = (releaseDate || firstAirDate || '').split('-')[0];
  return [year, getGenreNames(genreIds)].filter(Boolean).join(' | ');
}

/** How far an entry of the history was watched. */
export function getHistoryInfo(history: ScraperMediaHistoryEntity): string {
  const { episode, season, watchDuration, totalDuration } = history;
  const percentage = totalDuration ? ((watchDuration ?? 0) / totalDuration) * 100 : 0;
  const progress = `已看${percentage.toFixed(0)}%`;
  if (episode === null || episode < 1) return progress;
  const seasonText = (season ?? 1) < 1 ? '特别篇' : `第${season ?? 1}季`;
  return `${seasonText}第${episode}集    ${progress}`;
}
