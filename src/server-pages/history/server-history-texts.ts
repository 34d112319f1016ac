/*
 * Builds the texts of a history row: an item's name, its title with the episode number, and its
 * age or watched share.
 */
import { ageText } from '../../library/history/history-texts';
import type { EmbyItem } from '../../media-servers/emby-item';
import { watchedShare } from '../server-items';

export function nameOf({ Name, OriginalTitle }: EmbyItem): string {
  return Name ?? OriginalTitle ?? '';
}

export function titleOf(item: EmbyItem): string {
  const episode = item.Type === 'Episode' && item.IndexNumber !== null;
  return nameOf(item) + (episode ? ` - 第${item.IndexNumber}集` : '');
}

/** When it was played last; else how much of it. */
export function timeText(item: EmbyItem, now: number): string {
  // A missing or unreadable date parses to NaN and falls through to the share, cut off rather than
  // rounded: 0.456 gives 45%.
  const playedAt = Date.parse(item.UserData?.LastPlayedDate ?? '');
  if (!Number.isNaN(playedAt)) return ageText(playedAt, now);
  return `已经播放 ${Math.trunc(watchedShare(item) * 100)}%`;
}
