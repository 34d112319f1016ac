/*
 * Turns the figures of a history row into what the user reads: a share from 0 to 1, a line with
 * episode and percentage, and an age in words. The functions are pure and take null for whatever
 * is unknown; the current time is passed in.
 */
import type { ScraperMediaHistoryEntity } from '../../database/history/scraper-media-history-entity';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

type History = Pick<
  ScraperMediaHistoryEntity,
  'watchProgress' | 'watchDuration' | 'totalDuration' | 'episode' | 'episodeName'
>;

/** How much of it was seen, from 0 to 1. */
export function watchedShare({ watchProgress, watchDuration, totalDuration }: History): number {
  // A total below 1 gives 0, which also avoids dividing by zero.
  const ratio = totalDuration && totalDuration >= 1 ? (watchDuration ?? 0) / totalDuration : 0;
  // A positive stored progress wins over the durations; 0 or null falls back to them.
  return Math.min(1, Math.max(0, watchProgress && watchProgress > 0 ? watchProgress : ratio));
}

/** Which episode it was, and how far the user came. */
export function progressText(
  { watchDuration, totalDuration, episode, episodeName }: History,
  { season }: Pick<ScraperMediaEntity, 'season'>,
): string {
  const seasonText = season !== null && season >= 1 ? `第${season}季` : '';
  const hasDurations = watchDuration !== null && totalDuration !== null;
  // The percentage comes from the durations alone; `watchProgress` has no part in the text.
  const share = totalDuration && totalDuration >= 1 ? (watchDuration ?? 0) / totalDuration : 0;
  const seen = `已看${Math.trunc(share * 100)}%`;
  if (episode !== null && episode > 0 && hasDurations) {
    return `${seasonText}第${episode}集 ${episodeName ?? ''} ${seen}`;
  }
  if (hasDurations) return seen;
  return episode !== null && episodeName !== null
    ? `${seasonText}第${episode}集 ${episodeName}`
    : '';
}

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

export function ageText(watchedAt: number, now: number): string {
  // Ages are cut down, so 90 minutes read as one hour; a time in the future reads as just now.
  const age = now - watchedAt;
  if (age >= DAY) return `${Math.floor(age / DAY)}天前`;
  if (age >= HOUR) return `${Math.floor(age / HOUR)}小时前`;
  return age < MINUTE ? '刚刚' : `${Math.floor(age / MINUTE)}分钟前`;
}
